/*
 * Checks that signing out ends the session only when nothing stands in its way: unsent files, a
 * lost answer or an open report. Opening the sign-in page is replaced by a spy, whose calls tell
 * whether it came to that.
 */
import { clear } from 'idb-keyval'
import { expect, test, vi } from 'vitest'
import { getUniqueId } from '@/core/ids'
import { pages } from '@/core/pages'
import { outbox } from '@/shared/device/outbox/outbox'
import { router } from '@/shared/application/navigation/router'
import { questions } from '@/ui/dialogs'
import { service, signIn } from '../../tests/support/service'
import { logOut } from './account'

const opened = vi.spyOn(pages, 'open').mockReturnValue()

test('whoever signs out leaves no report and no file behind, unless they want to', async () => {
  await clear()
  await signIn()
  const [id, photo] = [getUniqueId(), getUniqueId()]
  const content = new Blob(['A picture'], { type: 'image/jpeg' })
  await outbox.addFile({ id: photo, reportId: id, moduleId: '1', content })
  const kind = { categoryID: 1, outcomeID: 12, typeId: 101 }
  await outbox.enqueue({ incidentTempId: id, incidentId: -1, insertType: 'submit', ...kind }, [photo])
  // The report gets through but its photo is refused, so the question speaks of a file. Answering
  // no keeps the user signed in.
  service.refuseNext('UploadAll', 422)
  const leaving = logOut()
  await expect.poll(() => questions[0]?.title).toBe('1 file has not been sent')
  questions[0].answer(false)
  await leaving
  expect(opened).not.toHaveBeenCalled()

  // Nobody can tell whether the server ended the session when its answer is lost, so the user is
  // told that they are still signed in.
  service.loseNextAnswer('logout')
  const unheard = logOut()
  await expect.poll(() => questions[0]?.title).toBe('You are still signed in')
  questions[0].answer(true)
  await unheard
  expect(opened).not.toHaveBeenCalled()

  await logOut()
  expect([outbox.state.reports, outbox.state.files]).toEqual([0, 0])
  expect(opened).toHaveBeenCalledExactlyOnceWith('signIn')
})

test('whoever is in the middle of a report stays signed in until they have left it', async () => {
  opened.mockClear()
  await signIn()
  router.addRoute({ path: '/:screen(.*)*', component: { render: () => null } })
  await router.push('/createIncident')
  // This guard refuses every navigation, as a form does whose user decides to stay. Removing it
  // lets the same call reach the home screen and then sign out.
  const stays = router.beforeEach(() => false)
  await logOut()
  expect(opened).not.toHaveBeenCalled()
  stays()
  await logOut()
  expect([opened.mock.calls, router.currentRoute.value.path]).toEqual([[['signIn']], '/dashboard/1'])
})
