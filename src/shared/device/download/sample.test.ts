/*
 * Signs in with getMock on and checks which requests the sample replaces and which still go to the
 * service.
 */
import { expect, test } from 'vitest'
import { configuration } from '@/core/configuration'
import { dataBaseObj } from '@/core/tables'
import { service, signIn } from '../../../../tests/support/service'

test('a demonstration takes menus, form and questions from the sample, and the rest from the service', async () => {
  APP_CONFIG.feature = { getMock: true }
  // With no questions in the service, any row in dynamicQuestion must come from the sample.
  service.store.run('DELETE FROM questions')
  service.refuseNext('GetAllConfig', 500)
  // This request is made even in a demonstration. Its one failure is used up by the first attempt,
  // and the repeated one fills QuickAddSet.
  service.refuseNext('quick-add', 500)
  await signIn('lena.marsh@example.org')

  expect(configuration.get('QuickAddSet')).toBeDefined()
  expect(configuration.get('appMenuConfig')?.module_menue).toHaveProperty('213')
  expect(await dataBaseObj.countNoOfRow('dynamicQuestion')).toBeGreaterThan(0)
  // The refusal still waits for somebody who asks.
  await expect(fetch(`${service.url}api/v1/GetAllConfig`)).resolves.toHaveProperty('status', 500)
})
