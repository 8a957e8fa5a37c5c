/*
 * Writes down two victims and a witness without a network, restarts the device in between, and
 * submits once it is online. The store then has to hold each person once, with injuries and photo
 * tied to the right one. Saving again without a change must leave the people as they were, and a
 * replaced photo must take the place of the old one.
 */
import { expect } from 'vitest'
import { journey } from '../../../tests/support/journey'
import { FormPage } from '../../../tests/support/report/formPage'

journey('people written down without a network are part of the incident, and stay so', async (walk) => {
  const { page, signIn, service, device } = walk
  const form = new FormPage(page)
  const firstName = page.getByRole('textbox', { name: /^First name/ })
  const isNamed = (name: string) => page.getByRole('heading', { name }).waitFor()
  // The wait is set up before the sign-in, because a response that arrives during it would
  // otherwise be missed. It is awaited before the network goes, so the list of colleagues has been
  // answered by then.
  const colleagues = page.waitForResponse(/ListStaffMembers/)
  await signIn({ route: '/createIncident' })
  await colleagues
  await page.waitForFunction('navigator.serviceWorker.controller')
  await device.offline()

  await form.classify('First aid given', 'Injury', 'Health and safety')
  await form.chooseVenue()
  await form.answer('Which part of it?', 'Entrance')
  await form.next()
  await form.write('Title', 'A fall on the stairs')
  await form.next()
  await form.next()
  await form.answer('Was there a victim?', 'Yes')
  await form.next()
  await firstName.fill('Una')
  await form.next()
  await isNamed('Una')
  // The first photo is replaced before anything could be sent. One photo in the store at the end
  // shows that the first did not arrive as well.
  for (const button of ['Add photo', 'Replace']) {
    await form.pickPhoto(button)
    await form.press('Save')
  }
  await form.press('Add New Victim')
  await firstName.fill('Piet')
  // Piet's name is typed but not confirmed with Next, so the restart tests whether an unfinished
  // person is kept.
  await device.restart()

  expect(await firstName.inputValue()).toBe('Piet')
  await form.next()
  await isNamed('Una')
  await form.next()
  await form.answer('Did anybody see it?', 'Yes')
  await form.next()
  await firstName.fill('Wes')
  await form.next()
  await isNamed('Wes')
  await device.online()
  await form.openPart('Victims')
  await form.next()
  await form.next()
  await form.answer('Was Una injured?', 'Yes')
  const injuries = page.getByRole('dialog', { name: 'Injuries: Una' })
  await injuries.getByText('Yes').first().click()
  // The dialog has five steps to pass before its Save button; left runs from 5 down to 1.
  for (let left = 5; left; left--) await injuries.getByRole('button', { name: 'Next' }).click()
  await injuries.getByRole('button', { name: 'Save' }).click()
  await injuries.waitFor({ state: 'detached' })
  await form.next()
  await form.next()
  await form.next()
  await isNamed('Wes')
  await form.next()

  await form.answer('Who was hurt?', 'Customer')
  await form.next()
  await form.answer('Where are they hurt?', 'Head')
  await form.answer('Was an ambulance called?', 'No')
  await form.next()
  await form.next()
  await form.answer('Was another member of staff involved?', 'No')
  await form.next()
  await form.next()
  await form.sign()
  await form.press('Submit')
  await page.getByText('Thank you').waitFor()

  // Reads the newest incident afresh at each call, so the state before and after a later save can
  // be compared.
  const incident = () => {
    const { id, sent } = service.store.one<{ id: number; sent: string }>(
      'SELECT id, sent FROM incidents ORDER BY id DESC LIMIT 1',
    )!
    const { victim, Witness: witness } = JSON.parse(sent)
    return { id, victim, witness }
  }
  const before = incident()
  const [una] = before.victim.victimDetails
  // toMatchObject allows further fields in each person but no further entries in the arrays, so
  // there are exactly two victims and one witness.
  expect(before).toMatchObject({
    victim: {
      isvictimInvolved: 'yes',
      victimDetails: [{ firstname_usr: 'Una', is_injury: 1 }, { firstname_usr: 'Piet' }],
    },
    witness: { isWitnessInvolves: 'yes', witnesses: [{ firstname_usr: 'Wes' }] },
  })
  // The injuries were entered for Una, so the one row has to carry her id and none may belong to
  // Piet.
  expect(
    service.store.all('SELECT person_id FROM incident_injuries WHERE incident_id = ?', [before.id]),
  ).toEqual([{ person_id: una.id_usr }])
  const photos = () =>
    service.store.all("SELECT id FROM record_pictures WHERE kind = 'Victims' AND record_id = ?", [una.id_usr])
  // Photos may arrive after the report itself, so this asks until there is one.
  await expect.poll(photos).toHaveLength(1)

  await page.goto(`dashboard.html#/incident/${before.id}/edit`)
  await form.openPart('Details')
  await form.next()
  await isNamed('Piet')
  await page.getByRole('button', { name: 'Replace' }).waitFor()
  await form.next()
  await form.save('Saved', 'Save changes')
  // The comparison includes the ids of the people. If saving wrote them down anew, the names would
  // match but the ids would not.
  expect(incident()).toEqual(before)

  const [photo] = photos()
  await form.openPart('Victims')
  await form.next()
  await form.pickPhoto('Replace')
  await form.press('Save')
  await page.getByText('The photo is saved.').waitFor()
  // There is still exactly one photo, and it is not the row that was read before replacing. The
  // message awaited above makes asking repeatedly unnecessary.
  expect(photos()).toEqual([expect.not.objectContaining(photo)])
})
