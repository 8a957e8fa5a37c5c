/*
 * Walks the pages about people as a writer would, once for victims and once for witnesses, against
 * a test service with a store that can be queried. `open` lays out the pages for asking, finding
 * and looking over, and `openFinder` answers yes and goes on to the second of them, where `type`
 * fills in the form. Signing in before each test and reconnecting after it keeps one test's
 * account or lost network out of the next. The last test stands outside the pair, as it is about
 * victims alone.
 */
import { afterEach, beforeEach, describe, expect, test } from 'vitest'
import type { Id } from '@/core/ids'
import { mediaItem } from '@/shared/media/items'
import { readQueue } from '@/shared/device/outbox/queue'
import { fields } from '@/shared/questions/formFields'
import type { PersonKind } from '@/shared/registers/victimsWitnesses/person'
import { personCategories } from '@/shared/registers/victimsWitnesses/personForm'
import { notices } from '@/ui/notices'
import { agree } from '../../../../tests/support/answer'
import { field, openPages, shown } from '../../../../tests/support/report/openPages'
import { cutOff, reconnect, service, signIn } from '../../../../tests/support/service'
import type { FindPeopleStep } from './findPeople.step'
import type { InvolvedStep } from './involved.step'
import type { SelectedPeopleStep } from './selectedPeople.step'

/**
 * The page after those about people; arriving here shows that nothing held the writer up.
 */
const END = fields.start

/**
 * The records are ordered by id, so the same offset gives the same person while the store is
 * unchanged. No match fails the test at once on reading `id`.
 */
const idOf = (kind: PersonKind, offset = 0): Id =>
  service.store.one<{ id: number }>(
    `SELECT id FROM people WHERE org_id = 655 AND kind = ? ORDER BY id LIMIT 1 OFFSET ${offset}`,
    [kind],
  )!.id

beforeEach(() => signIn())
afterEach(() => reconnect())

// The fourth value is the module under which a queued photo must be filed, the fifth what the page
// of those selected says when it is empty.
describe.each([
  [
    'victim',
    [fields.victims, fields.findVictims, fields.selectedVictims],
    '4',
    'Please add/select a victim.',
  ],
  [
    'witness',
    [fields.witnesses, fields.findWitnesses, fields.selectedWitnesses],
    '5',
    'Please add/select a Witness.',
  ],
] as const)('a %s', (kind, [asked, found, selected], moduleId, none) => {
  // `people` and `ids` are functions because the report changes during a test; each call reads it
  // afresh.
  const open = async (more = {}) => {
    const opened = await openPages<InvolvedStep>([[asked], [found], [selected], [END]], more)
    const { named } = opened.step.involved
    const people = () => named.of(opened.report)
    return { ...opened, people, ids: () => people().map(({ id_usr }) => id_usr) }
  }
  async function openFinder(way: 'List' | 'Add' = 'List') {
    const opened = await open()
    opened.step.say('yes')
    opened.step.way = way
    await opened.form.next()
    const finder = shown<FindPeopleStep>(opened.form)
    async function type(entered: object) {
      // Refreshed before anything is assigned, and `fields` is read again afterwards, so the
      // values go into the fields as they are by then.
      await finder.editor!.record.refresh()
      Object.assign(finder.editor!.fields, entered)
    }
    return { ...opened, finder, type }
  }

  test('is asked for only where there was one', async () => {
    const { form, step, people } = await open()
    await form.next()
    expect([field(form), step.errors.answer]).toEqual([asked, 'Required'])
    step.say('yes')
    await form.next()
    // The answer is yes, but online and with nobody named `way` is still undefined, which is what
    // is missing here.
    expect(form.banner).toEqual(['Insufficient Information: Please Select the required fields.'])
    // Changing the answer must not lose anybody: `say` sets person 7 aside on no and puts them
    // back on the next yes.
    step.involved.named.put(form.report, [{ id_usr: 7 }])
    step.say('no')
    expect([step.answer, people()]).toEqual(['no', []])
    step.say('yes')
    expect(people()).toEqual([{ id_usr: 7 }])
    step.say('no')
    await form.next()
    expect(field(form)).toBe(END)
  })

  test('is found by category, looked at, chosen and taken out again', async () => {
    const { form, step, finder, ids } = await openFinder()
    await form.next()
    // This message is the finder's own, built from the kind; the one in `none` belongs to the page
    // after it.
    expect([field(form), form.banner]).toEqual([found, [`Please add/select a ${kind}.`]])
    await form.back()
    const [{ id_uct: customer }] = personCategories()
    // The category is set on the page before, and the finder's list has to follow it through
    // `nearby`.
    step.category = [customer]
    await form.next()
    await expect.poll(() => finder.list?.pages.value?.length).toBeGreaterThan(0)
    const categories = finder.list!.pages.value!.flatMap((row) => row.categories ?? [])
    // Comparing the sets shows both that rows were found and that they carry no other category.
    expect(new Set(categories.map(({ id_uct }) => id_uct))).toEqual(new Set([customer]))

    finder.show('record', idOf(kind))
    await finder.record!.refresh()
    // Looking at a record names nobody yet; only the `next` below puts them into the report.
    expect(ids()).toEqual([])
    await form.next()
    expect([field(form), ids()]).toEqual([selected, [idOf(kind)]])
    const page = shown<SelectedPeopleStep>(form)
    // Removal waits for a confirmation, which `agree` gives. The emptied page then holds the
    // writer back.
    await agree(page.remove(page.entries[0]))
    await form.next()
    expect([field(form), form.banner]).toEqual([selected, [none]])
  })

  test('who is new becomes a record, and stays named when that is corrected', async () => {
    const { form, people, finder, type } = await openFinder('Add')
    await type({ firstname_usr: 'Ines', category_usr: [12] })
    await form.next()
    const { id } = service.store.one<{ id: number }>(
      "SELECT id FROM people WHERE first_name = 'Ines' AND kind = ?",
      [kind],
    )!
    // One press stores the record, names the person and turns the form into the record. The
    // category typed as 12 comes back as an object, the work of `entryOfForm`.
    expect([finder.pane, people()]).toMatchObject([
      `record ${id}`,
      [{ id_usr: id, categories: [{ id_uct: 12 }] }],
    ])
    finder.show('form', id)
    await type({ lastname_usr: 'Dray & Sons' })
    await form.next()
    // Exactly one entry may match, so a correction that added the person a second time would fail
    // here.
    expect(people()).toMatchObject([{ id_usr: id, lastname_usr: 'Dray & Sons' }])
  })

  test('who is being written down belongs to the venue and category that the report has by then', async () => {
    const { form, report, step, finder, type, people } = await openFinder('Add')
    // Changes the venue and category of the report, returns to the finder and tells what its form
    // holds then, and whether somebody has begun to fill it in.
    const at = async (id: number, category: number) => {
      report.chooseVenue({ id })
      step.category = [category]
      form.show(found)
      // Only an idle record is refreshed, so later rounds show what the form takes over by itself.
      if (finder.editor!.record.state === 'idle') await finder.editor!.record.refresh()
      const { venues_usr, category_usr } = finder.editor!.fields
      return [venues_usr, category_usr, finder.editor!.begun]
    }
    expect(await at(1, 11)).toEqual([[1], [11], false])
    expect(await at(2, 12)).toEqual([[2], [12], false])
    await type({ firstname_usr: 'Ines', category_usr: [13] })
    // Once begun, the form keeps the category that was typed, 13, although 11 is sought now. The
    // venue was not touched and still follows the report, from 2 to 3.
    expect(await at(3, 11)).toEqual([[3], [13], true])
    cutOff()
    await form.next()
    // Venue 3 is the report's own, so `ownVenues` leaves nothing to write with the person.
    expect(people()).toMatchObject([{ firstname_usr: 'Ines', venues_usr: undefined }])
  })

  test('is written down on the page that asks for them', async () => {
    cutOff()
    // The three fields share one page here, so a single `next` has to satisfy them together and
    // leads straight to the end.
    const { form, step } = await openPages<InvolvedStep>([[asked, found, selected], [END]])
    // No way has to be chosen: without a network `mayFind` is false and `way` answers 'Add'.
    step.say('yes')
    const [, finder] = form.steps as [InvolvedStep, FindPeopleStep]
    await finder.editor!.record.refresh()
    await form.next()
    // An untouched form names nobody, so the writer is held back until a name is entered.
    expect(form.banner).toEqual([`Please add/select a ${kind}.`])
    finder.editor!.fields.firstname_usr = 'Ines'
    await form.next()
    expect([field(form), step.involved.named.of(form.report)]).toMatchObject([
      END,
      [{ firstname_usr: 'Ines' }],
    ])
  })

  test('is written down without a network, with a photo, and can be corrected there', async () => {
    cutOff()
    // The helper asks for 'List', but without a network `way` gives 'Add' all the same, so the
    // form opens.
    const { form, people, ids, finder, type } = await openFinder()
    await type({ firstname_usr: 'Jon', address_2usr: 'Mill Lane', category_usr: [11] })
    const face = await mediaItem(new File(['A face'], 'face.png', { type: 'image/png' }))
    finder.editor!.pictures!.profile = [face]
    await form.next()
    expect(field(form)).toBe(selected)
    const photo = (await readQueue()).createReportFiles.at(-1)!
    // The photo waits in the queue under the module of its kind. Its time stamp is the person's
    // file id as text, which ties the two together.
    expect([photo.moduleId, photo.timeStamp]).toEqual([moduleId, String(people()[0].fileid?.[0])])

    const page = shown<SelectedPeopleStep>(form)
    // Categories changed on the page of those selected must show up in the form when the person is
    // corrected, as checked below.
    page.categorize(people()[0], [11, 13])
    page.add()
    await type({ firstname_usr: 'Kim' })
    await form.next()
    page.correct(people()[0])
    await finder.editor!.record.refresh()
    expect(finder.editor!.fields).toMatchObject({ address_2usr: 'Mill Lane', category_usr: [11, 13] })
    await type({ lastname_usr: 'Dray' })
    await form.next()
    // The correction replaces the first entry in its place, keeps the photo and leaves the second
    // person alone.
    expect(people()).toMatchObject([{ lastname_usr: 'Dray', fileid: [face.id] }, { firstname_usr: 'Kim' }])
    // Nobody has an id from the server yet. The first gets 0 and the second -1, so they stay
    // apart, and 0 has to be treated as a real id.
    expect(ids()).toEqual([0, -1])
  })

  test('goes into the report with a photo that the server refuses for their record', async () => {
    const { form, people, finder, type } = await openFinder('Add')
    await type({ firstname_usr: 'Nia' })
    const face = await mediaItem(new File(['A face'], 'face.png', { type: 'image/png' }))
    finder.editor!.pictures!.profile = [face]
    // Only the upload of the picture is refused; the person's own record is still stored.
    service.refuseNext(kind === 'victim' ? 'UploadVictimFiles' : 'UploadWitnessFiles', 422, {
      error: 'This picture is too large.',
    })
    await form.next()
    expect(notices.at(-1)?.text).toMatch(/ is saved\. .*This picture is too large\.$/)
    // The refused picture does not hold the writer up: a second press goes on with the person
    // named and the photo attached to the entry.
    await form.next()
    const { id } = service.store.one<{ id: number }>('SELECT max(id) AS id FROM people')!
    expect([field(form), people()]).toMatchObject([
      selected,
      [{ id_usr: id, firstname_usr: 'Nia', fileid: [face.id] }],
    ])
    // The photo is queued with the report instead, under the id of the file.
    expect((await readQueue()).createReportFiles.at(-1)!.timeStamp).toBe(String(face.id))
  })

  test('who is refused is not told as saved with the report', async () => {
    const { form, people, finder, type } = await openFinder('Add')
    await type({ email_usr: 'no address' })
    await form.save()
    // Nothing may look finished: no delivery is shown, the form stays open with what was typed,
    // and nobody is named.
    expect([form.delivery, finder.view, people()]).toEqual([undefined, 'form', []])
    expect(form.banner[0]).toMatch(/^The report is saved, but not what you are entering/)
  })

  test('is saved with the report while their form is open', async () => {
    const { form, people, finder, type } = await openFinder('Add')
    await type({ firstname_usr: 'Bo' })
    await form.save()
    // With a network, saving the report also stores the person, and the form gives way to their
    // record.
    expect([finder.view, people()]).toMatchObject(['record', [{ firstname_usr: 'Bo' }]])
    cutOff()
    finder.show('form')
    await type({ firstname_usr: 'Cy' })
    await form.save()
    // `{}` matches the first person whatever they hold; the test is about the second, who was
    // entered offline and so has id 0.
    expect([field(form), people()]).toMatchObject([selected, [{}, { firstname_usr: 'Cy', id_usr: 0 }]])
    expect(form.isWritten).toBe(true)
  })

  test('can be seen and corrected by whoever may only add people', async () => {
    // This account replaces the one signed in before the test; it may add people but not look them
    // up.
    await signIn('tom.brandt@example.org')
    const { form, people, finder, type } = await openFinder('Add')
    await type({ firstname_usr: 'Olu' })
    finder.editor!.pictures!.profile = [await mediaItem(new File(['GIF89a'], 'face.gif'))]
    await form.next()
    expect([field(form), people()]).toMatchObject([selected, [{ firstname_usr: 'Olu', images: 1 }]])
    const page = shown<SelectedPeopleStep>(form)
    // The picture is loaded after the page is shown, so the test polls for it.
    await expect.poll(() => page.photoOf(people()[0])).toHaveLength(1)

    await form.back()
    await form.next()
    // Going back and on again must not ask for the person anew; the single entry matched below
    // shows that no second one came of it.
    expect(field(form)).toBe(selected)
    const { id_usr: id } = people()[0]
    page.correct(people()[0])
    expect(finder.editor!.title).toMatch(/Edit$/)
    await type({ lastname_usr: 'Adeyemi' })
    await form.next()
    expect([field(form), people()]).toMatchObject([
      selected,
      [{ id_usr: id, firstname_usr: 'Olu', lastname_usr: 'Adeyemi', images: 1 }],
    ])
    // Looks into the store as well, since the report alone would match even if the record had not
    // been changed.
    expect(service.store.one('SELECT last_name FROM people WHERE id = ?', [id!])).toEqual({
      last_name: 'Adeyemi',
    })
  })

  test('who was half written down as the page closed gets into nobody else, and goes when given up', async () => {
    cutOff()
    const { form, people, finder, type } = await openFinder()
    await type({ firstname_usr: 'Una', p_mob_usr: '07700 900123' })
    await form.next()
    const page = shown<SelectedPeopleStep>(form)
    // Two ways out of a half-filled form: correcting somebody already named, and opening a record.
    // What was typed must not follow along either way.
    for (const leave of [() => page.correct(people()[0]), () => void finder.begin('record', idOf(kind))]) {
      page.add()
      await type({ firstname_usr: 'Piet' })
      // Stands in for closing the page, the moment at which unfinished entries may be kept.
      dispatchEvent(new Event('pagehide'))
      form.show(selected)
      leave()
      // Leaving may ask whether to give up what was entered, so `agree` wraps the wait. A plain
      // 'form' is the pane of somebody new, and the wait ends when it is gone.
      await agree(expect.poll(() => finder.pane).not.toBe('form'))
      // Only the correction ends in a form; it must show the named person's own values, not those
      // just typed for another.
      if (finder.view === 'form') {
        await finder.editor!.record.refresh()
        expect(finder.editor!.fields).toMatchObject({ firstname_usr: 'Una', p_mob_usr: '07700 900123' })
      }
    }
    page.add()
    await finder.editor!.record.refresh()
    // What was given up must not return: the next new form starts out empty.
    expect(finder.editor!.fields.firstname_usr).toBe('')
  })

  test('who is taken out where nobody is held up leaves an answer that fits', async () => {
    const { form, step } = await open({ skip_validation: 1 })
    step.say('yes')
    // Jumps over the finder, so the page of those selected is reached with nobody named.
    form.show(selected)
    await form.next()
    // With the checks off, an empty page is let through. `emptyDenies` is true for victims, so
    // their answer turns to no, and false for witnesses, whose yes remains.
    expect([field(form), step.answer]).toEqual([END, kind === 'victim' ? 'no' : 'yes'])
  })
})

test('goes back as text what a server marks', async () => {
  const { form, report } = await openPages([[fields.selectedVictims], [END]])
  const person = { id_usr: 7, firstname_usr: 'Al &amp; Bo', email_usr: '<b>Not Entered</b>' }
  report.victim = { isvictimInvolved: 'yes', victimDetails: [person] }
  await form.next()
  // Going on turns the entity `&amp;` back into a plain `&`, and the marked-up 'Not Entered' into
  // an empty value. The id stays as it was.
  expect(report.victim.victimDetails).toEqual([{ id_usr: 7, firstname_usr: 'Al & Bo', email_usr: '' }])
})
