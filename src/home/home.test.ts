import { beforeEach, expect, test, vi } from 'vitest'
import { keys } from '@/core/keys'
import { pages } from '@/core/pages'
import { router } from '@/shared/navigation/router'
import { service, signIn } from '../../tests/support/service'
import { Home } from './home'

vi.spyOn(pages, 'open').mockReturnValue()
router.addRoute({ path: '/:anything(.*)*', component: { render: () => null } })
const record = { modid: '213', id: '55' }

beforeEach(async () => {
  await signIn()
  await router.push('/dashboard/213/55')
})

test('a link from outside leads on to its record', async () => {
  await new Home().open({ record })
  expect(router.currentRoute.value.path).toBe('/incident/55/detail')
  expect(keys.get('pushItemId')).toBe('55')
})

test('a link stays at the home page when the session can not be confirmed', async () => {
  service.refuseNext('validateToken', 500, { error: 'Closed for a moment.' })
  await expect(new Home().open({ record })).rejects.toThrow('Closed for a moment.')
  expect(router.currentRoute.value.path).toBe('/dashboard/213/55')
})
