/*
 * Drives the application's forms against a test service and the device's own storage, and checks
 * that half-written work survives leaving, crashes, lost answers, refusals and a device that
 * fails. The usual path makes a form, awaits `show()`, writes, calls `leave()` and then makes
 * another form about the same thing to see what it resumes. The service's database, the device and
 * the session storage are shared by the tests and put in order before each of them. What a page
 * has claimed lives in module memory instead, where clearing the storage doesn't reach it, so the
 * tests also leave or close their forms.
 */
import { clear, keys as storedNames, set } from 'idb-keyval'
import { beforeEach, describe, expect, test, vi } from 'vitest'
import { StaffCalendar } from '@/calendar/staffCalendar'
import { HoursForm } from '@/calendar/hoursForm'
import { WeeksForm } from '@/calendar/weeksForm'
import { configuration } from '@/core/configuration'
import { keys } from '@/core/keys'
import { equipmentForm } from '@/equipment/equipmentForm'
import { MailForm } from '@/messages/writing/mailForm'
import { quickAddEntries } from '@/navigation/quickAdd'
import { QuickAddReport } from '@/quick-add/quickAddReport'
import { DefaultsRange } from '@/rota/defaultsRange'
import { DefaultShiftForm } from '@/rota/defaultShiftForm'
import { Rota } from '@/rota/rota'
import { ShiftForm } from '@/rota/shiftForm'
import type { QuickAdd } from '@/shared/application/navigation/additions'
import { RecordForm } from '@/shared/forms/recordForm/recordForm'
import { mediaItem } from '@/shared/media/items'
import { InjuryQuestionnaire } from '@/shared/questions/injuries/questionnaire'
import { subjectOf } from '@/shared/records/notes/note'
import { NoteForm } from '@/shared/records/notes/noteForm'
import { RecordNotes } from '@/shared/records/notes/recordNotes'
import { taskForm, type TaskFields } from '@/shared/records/tasks/taskForm'
import { IncidentReport } from '@/shared/registers/incidents/incidentReport'
import { ratingsOf, type Rating } from '@/shared/registers/incidents/rating'
import { StatusReason } from '@/shared/registers/incidents/statusReason'
import { TitleForm } from '@/shared/registers/titles/titleForm'
import { vehicleForm } from '@/shared/registers/vehicles/vehicleForm'
import { FilterTitle } from '@/shared/search/query/filterTitle'
import { incidentSearch } from '@/shared/search/query/kinds'
import { TimeOffForm } from '@/shared/time/timeOff/timeOffForm'
import { questions } from '@/ui/dialogs'
import { linkRecords } from '../../../../service/data/links'
import { cutOff, reconnect, service, signIn } from '../../../../tests/support/service'
import type { Entry } from './entry'

/**
 * The six bytes are the signature that a GIF begins with; there is no image behind them.
 */
const picture = (name: string) => mediaItem(new File(['GIF89a'], name))
const radios = () =>
  service.store.all<{ title: string }>("SELECT * FROM vehicles WHERE title LIKE 'Test%' ORDER BY id")
/** What the device keeps, files apart. */
const kept = async () => (await storedNames()).filter((name) => Array.isArray(name) && name.length === 4)

beforeEach(async () => {
  await clear()
  sessionStorage.clear()
  await signIn()
  // Titles that the tests store begin with "Test", so this takes them out and spares the other
  // vehicles. Working hours go altogether.
  service.store.execute("DELETE FROM working_hours; DELETE FROM vehicles WHERE title LIKE 'Test%'")
})

/**
 * With `usual` the calendar shows the default hours, which is what makes a form opened from it one
 * for default hours.
 */
async function calendar(usual = false) {
  const opened = new StaffCalendar()
  await opened.open()
  if (usual) await opened.showUsual(true)
  return opened
}
async function rota() {
  const opened = new Rota()
  await opened.weeks.init()
  return opened
}
const anna = { id_usr: 3, firstname_usr: 'Anna', lastname_usr: 'Bell' }
const status: Rating = {
  name: 'Status',
  incident: 600,
  options: [],
  url: '',
  parameters: () => ({}),
  requestType: '',
}

/**
 * A function, since the tables of cases below are built before `beforeEach` has signed in: the
 * configuration is looked up only when a case runs.
 */
const quickAdd = () => quickAddEntries(configuration.get('QuickAddSet')!, () => {})[0].passedValue as QuickAdd

type Made = Entry<object>
/**
 * Sets several fields in one expression. `Object.assign` assigns to the object itself, so setters
 * run and whatever watches the form notices.
 */
const texts = (form: object, changes: object) => Object.assign(form, changes)

// Each row has a name, a maker and a writer. The maker runs three times in a case and must give a
// new form about the same thing each time, or the later ones would look in another place. The
// parameter `never` lets writers for different forms stand in one table.
test.each<[string, () => Promise<Made> | Made, (form: never) => unknown]>([
  [
    'new equipment',
    () => new RecordForm(equipmentForm),
    ({ fields }: RecordForm<{ title: string }>) => (fields.title = 'Radio'),
  ],
  [
    'a vehicle that is there',
    () => new RecordForm(vehicleForm, 1),
    async ({ fields, pictures }: RecordForm<{ make_vtk: string }>) => {
      fields.make_vtk = 'Volvo'
      // A file beside the text: files are kept in rows of their own, so this case needs both kinds
      // of row to come back.
      pictures!.items = [await picture('front.gif')]
    },
  ],
  [
    'working hours',
    async () => new HoursForm(await calendar(), undefined, '2027-03-01 10:45'),
    ({ to }: HoursForm) => texts(to, { hour: '17', minute: '30' }),
  ],
  [
    'default hours',
    async () => new HoursForm(await calendar(true)),
    (form: HoursForm) => texts(form, { weekday: 'Tue', person: anna }),
  ],
  [
    'weeks to fill',
    async () => new WeeksForm(await calendar(), true),
    (form: WeeksForm) => texts(form, { range: 'multiweek', weeks: 3 }),
  ],
  [
    'a holiday',
    () => new TimeOffForm('holiday'),
    ({ content }: TimeOffForm) => texts(content, { from: '2027-03-01', details: 'Wedding' }),
  ],
  [
    'a shift',
    async () => new ShiftForm((await rota()).weeks),
    (form: ShiftForm) => texts(form, { staff: anna, start: '08:00', clickedDate: '2030-03-04' }),
  ],
  [
    'a default shift',
    async () => new DefaultShiftForm((await rota()).defaults),
    (form: DefaultShiftForm) => texts(form, { day: 'Tuesday', start: '08:00' }),
  ],
  [
    'days for default shifts',
    async () => new DefaultsRange(anna, (await rota()).weeks),
    (form: DefaultsRange) => texts(form, { first: '2030-03-04' }),
  ],
  [
    'a note',
    () => new NoteForm(subjectOf('incidentReport', 600)),
    async (form: NoteForm) => {
      form.content.text = 'The shutter is bent.'
      form.files = [await picture('shutter.gif')]
    },
  ],
  [
    'a task',
    () => new RecordForm(taskForm({ inc_id: 600, reference: 'IR-600' })),
    ({ fields }: RecordForm<TaskFields>) => texts(fields, { title_task: 'Mend the shutter' }),
  ],
  ['a reason', () => new StatusReason(status, 2), (form: StatusReason) => texts(form, { text: 'Mended' })],
  [
    'injuries',
    () => new InjuryQuestionnaire({ person: 0, incident: 600 }),
    ({ answers }: InjuryQuestionnaire) => texts(answers, { hospital_name: 'St Mary' }),
  ],
  [
    'the title of a search',
    () => new FilterTitle(incidentSearch),
    (form: FilterTitle) => texts(form, { title: 'Late thefts' }),
  ],
  [
    'a message',
    () => new MailForm((text) => text),
    ({ composeMail }: MailForm) => texts(composeMail, { emailSubject: 'Keys' }),
  ],
  [
    'a quick add',
    () => new QuickAddReport(quickAdd()),
    ({ pane }: QuickAddReport) => texts(pane.form, { comment: 'In front of the gate' }),
  ],
])('%s is there again, half-written as it was', async (_name, make, write) => {
  // Three forms in turn: the first is written and left, the second finds it and discards it, the
  // third must find nothing.
  const form = await make()
  await form.show()
  expect([form.begun, form.resumed]).toEqual([false, false])
  await write(form as never)
  // Taken before leaving, as the measure for the second form. JSON compares the content and not
  // the identity of the objects.
  const written = JSON.stringify(form.written)
  // Nothing is awaited here, so the form that opens next has to find even what was written a
  // moment ago.
  form.leave()

  const again = await make()
  await again.show()
  expect([again.resumed, JSON.stringify(again.written)]).toEqual([true, written])
  await again.discard()
  again.leave()
  const later = await make()
  await later.show()
  expect(later.resumed).toBe(false)
  later.leave()
  // The third form was only looked at, and that must not leave a row either.
  expect(await kept()).toEqual([])
})

/** Tabs of one browser: each has the application's modules for itself, and they share the device and its locks. */
async function tabs() {
  // The names of the locks that are held, shared by all tabs as in a real browser.
  const taken = new Set<string>()
  // Does what the browser's lock manager does for `ifAvailable`: a name that is taken gives null
  // at once. Otherwise the name stays taken until the promise of `work` settles, which in
  // claims.ts happens on `release`. The options are ignored, so a request that has patience isn't
  // kept waiting either.
  const request = async (name: string, _: object, work: (lock: unknown) => unknown) => {
    if (taken.has(name)) return work(null)
    taken.add(name)
    await work({ name })
    taken.delete(name)
  }
  // Has to be there before a tab loads its modules, because claims.ts reads `navigator.locks`
  // once, while it loads.
  vi.stubGlobal('navigator', { locks: { request }, onLine: true, userAgent: '' })
  return {
    async open(own?: [string, string]) {
      // Makes the imports below load anew, so each tab gets its own map of claims. With the
      // modules imported at the top, two tabs would share one map and look like a single page.
      vi.resetModules()
      // A browser gives each tab its own session storage, but here there is one for all. It is
      // emptied, and filled with what the tab had if it is one that is opened again.
      sessionStorage.clear()
      if (own) sessionStorage.setItem(...own)
      const { RecordForm } = await import('@/shared/forms/recordForm/recordForm')
      const { equipmentForm } = await import('@/equipment/equipmentForm')
      // Signing in must go through the new modules too, as those at the top keep a state of their
      // own.
      const device = await import('../../../../tests/support/signIn')
      await device.signIn()
      return async () => {
        const form = new RecordForm(equipmentForm)
        await form.show()
        return form
      }
    },
    /** What a tab finds again when it is opened anew. */
    memory: (): [string, string] => {
      // Takes the first entry of the session storage, so it has to be called before the next
      // `open()` empties that.
      const name = sessionStorage.key(0)!
      return [name, sessionStorage.getItem(name)!]
    },
    /** The browser ends them: nobody says goodbye. */
    crash: () => taken.clear(),
  }
}

// Three titles are written in two tabs. After the crash the reopened tab opens four forms: its own
// last title comes first, then the two others in either order, and the fourth is empty because
// nothing is left.
test('what a living page holds is offered nowhere else, and a page that is opened anew finds its own', async () => {
  const browser = await tabs()
  const first = await browser.open()
  const one = await first()
  one.fields.title = 'Test one'
  const two = await first()
  two.fields.title = 'Test two'
  // Writing to the device lags behind the typing, so the test waits for both rows before it goes
  // on.
  await expect.poll(kept).toHaveLength(2)
  const memory = browser.memory()
  const three = await (await browser.open())()
  expect([three.fields.title, three.resumed]).toEqual(['', false])
  three.fields.title = 'Test three'
  await expect.poll(kept).toHaveLength(3)

  // Frees the locks without any form having been left, so only the rows on the device and the
  // tab's memory remain.
  browser.crash()
  const reopened = await browser.open(memory)
  const found = [await reopened(), await reopened(), await reopened(), await reopened()]
  expect(found[0].fields.title).toBe('Test two')
  expect(found.map(({ fields }) => fields.title).sort()).toEqual(['', 'Test one', 'Test three', 'Test two'])
  // Gives the following tests the real `navigator` back.
  vi.unstubAllGlobals()
})

test('what is still being sent is offered to nobody; refused, it is there again', async () => {
  const make = async () => {
    const form = new RecordForm(equipmentForm)
    await form.show()
    return form
  }
  // Follows one radio through a refusal, which stores nothing, and a lost answer, which stores it
  // unnoticed. Both times `save()` gives undefined, and in the end there must be exactly one row.
  const form = await make()
  Object.assign(form.fields, { category: 1, title: 'Test radio' })
  service.refuseNext('Add_Equipments', 503)
  const saving = form.save()
  // Leaves while the request is still under way: until its outcome is known, the next form must
  // come up empty, or the same radio could be sent from two forms.
  form.leave()
  const next = await make()
  expect([next.resumed, next.fields.title]).toEqual([false, ''])
  next.leave()
  expect(await saving).toBeUndefined()

  const later = await make()
  expect([later.resumed, later.fields.title]).toEqual([true, 'Test radio'])
  // Now the service does store the radio, but the form can't know.
  service.loseNextAnswer('Add_Equipments')
  expect(await later.save()).toBeUndefined()
  later.close()
  const last = await make()
  // The members are evaluated from left to right, so the rows are counted after the save. Sending
  // again gives the id and no second row.
  expect([await last.save(), radios().length]).toEqual([expect.any(Number), 1])
  expect((await make()).resumed).toBe(false)
})

test('a photo is written once, however much is typed', async () => {
  const form = new RecordForm(vehicleForm)
  await form.show()
  // Set before the picture is chosen, so that its one write is counted as well.
  const put = vi.spyOn(IDBObjectStore.prototype, 'put')
  form.pictures!.items = [await picture('front.gif')]
  // Names of files have five parts, where those that `kept` counts have four.
  const filesThere = async () =>
    (await storedNames()).filter((name) => Array.isArray(name) && name.length === 5)
  await expect.poll(filesThere).toHaveLength(1)
  for (const word of ['a', 'ab', 'abc']) {
    form.fields.make_vtk = word
    // Waits for each word to reach the device. Otherwise the three might go out in one write, and
    // the count below would prove little.
    await expect.poll(() => JSON.stringify(put.mock.calls)).toContain(`"${word}"`)
  }
  expect(put.mock.calls.filter(([value]) => value instanceof Blob)).toHaveLength(1)
  await form.discard()
  form.leave()
})

test('a complaint goes once its field is right, and one of the server when it says something else', async () => {
  const form = new RecordForm(equipmentForm)
  await form.show()
  // An empty form is refused for its missing category, with a complaint at the field and one for
  // the whole form.
  expect([await form.save(), Object.keys(form.wrong), form.failure]).toEqual([
    undefined,
    ['category'],
    expect.stringContaining('Insufficient'),
  ])
  // Read straight after the change, without a wait or another save: both complaints have to go
  // with the field that caused them.
  form.fields.category = 1
  expect([form.wrong, form.failure]).toEqual([{}, ''])
  // A 422 names its complaints by field, and they appear in `wrong` just as the form's own do.
  service.refuseNext('Add_Equipments', 422, { error: { title: 'This is taken.' } })
  form.fields.title = 'Test radio'
  await form.save()
  expect([form.wrong, form.failure]).toEqual([{ title: 'This is taken.' }, 'Please correct what is marked.'])
  form.fields.title = 'Test set'
  expect([form.wrong, form.failure]).toEqual([{}, ''])
  await form.discard()
  form.leave()
})

test('what was stored earlier holds nobody up who doesn’t touch it', async () => {
  // From here on the stored record has an empty plate, and the check below objects to any make
  // that isn't empty. Changing the model alone must still pass; only a change of the make brings
  // the objection up.
  service.store.run("UPDATE vehicles SET plate = '' WHERE id = 1")
  const form = new RecordForm(
    { ...vehicleForm, check: ({ make_vtk }) => ({ make_vtk: make_vtk && 'No.' }) },
    1,
  )
  await form.show()
  form.fields.model_vtk = 'Other'
  expect(form.check()).toBe(true)
  form.fields.make_vtk = 'Another'
  expect(form.check()).toBe(false)
})

test('a device that can no longer write makes nobody send twice, nor keeps them from writing', async () => {
  const form = new RecordForm(equipmentForm)
  await form.show()
  Object.assign(form.fields, { category: 1, title: 'Test radio' })
  // The row must be on the device before deleting is made to fail, or there would be nothing that
  // could stay behind.
  await expect.poll(async () => String(await kept())).toContain(form.about)
  const broken = () => {
    throw new DOMException('The device is full.', 'QuotaExceededError')
  }
  // The service accepts the radio, but the row that belongs to it can't be removed. `save()` must
  // give the id all the same.
  const remove = vi.spyOn(IDBObjectStore.prototype, 'delete').mockImplementation(broken)
  expect(await form.save()).toEqual(expect.any(Number))
  form.leave()
  remove.mockRestore()
  const again = new RecordForm(equipmentForm)
  await again.show()
  // Whatever this form found of the row left behind, saving it must not make a second radio.
  await again.save()
  expect(radios()).toHaveLength(1)
  again.leave()

  // Now the device can't even list its rows. The form has to become usable without them.
  const read = vi.spyOn(IDBObjectStore.prototype, 'getAllKeys').mockImplementation(broken)
  const other = new RecordForm(equipmentForm)
  await other.show()
  expect(other.record.state).toBe('there')
  read.mockRestore()
  other.leave()
})

test('what fails in an unexpected way after its form was left is there again', async () => {
  const kind = {
    ...equipmentForm,
    insert: async () => {
      // The pause lets `leave()` come first, so the failure meets a form that is already gone.
      await new Promise((resolve) => setTimeout(resolve, 20))
      throw new TypeError('Nobody expected this.')
    },
  }
  const form = new RecordForm(kind)
  await form.show()
  Object.assign(form.fields, { category: 1, title: 'Test radio' })
  const saving = form.save()
  form.leave()
  // An error that isn't a refused request reaches the caller instead of turning into undefined,
  // and the entry must be kept nevertheless.
  await expect(saving).rejects.toThrow('Nobody expected')
  const again = new RecordForm(equipmentForm)
  await again.show()
  expect([again.resumed, again.fields.title]).toEqual([true, 'Test radio'])
  await again.discard()
  again.leave()
})

// Each row gives the middle of the old name, a maker, the content as it was kept then, and where
// to read the text now. The spaces at the ends belong to the old names: "form equipment " makes
// "interrupted form equipment  of 5", and `leftInEarlierBuild` treats any run of spaces as one. A
// quick add was kept without its kind, which is why its content carries `chosen`.
test.each<[string, () => Promise<Made> | Made, () => object, (form: never) => unknown]>([
  [
    'form equipment ',
    () => new RecordForm(equipmentForm),
    () => ({ fields: { title: 'Radio' }, key: '17' }),
    ({ fields }: RecordForm<{ title: string }>) => fields.title,
  ],
  [
    'note 213 600 ',
    () => new NoteForm(subjectOf('incidentReport', 600)),
    () => ({ content: { text: 'Radio' }, files: [], key: '17' }),
    ({ content }: NoteForm) => content.text,
  ],
  [
    'message  ',
    () => new MailForm((text) => text),
    () => ({ composeMail: { emailSubject: 'Radio' }, attachments: [], sent: false, key: '17' }),
    ({ composeMail }: MailForm) => composeMail.emailSubject,
  ],
  [
    'quick add',
    () => new QuickAddReport(quickAdd()),
    () => ({ chosen: quickAdd(), reported: 1, pane: { comment: 'Radio' }, key: '17' }),
    ({ pane }: QuickAddReport) => pane.form.comment,
  ],
])('what a build until 2.0 kept as "interrupted %s" is there again', async (name, make, left, text) => {
  await set(`interrupted ${name} of ${keys.get('userId')}`, left())
  const form = await make()
  await form.show()
  // The key has to come over with the text, as the entry is still the same one.
  expect([form.resumed, form.key, text(form as never)]).toEqual([true, '17', 'Radio'])
  form.leave()
  const again = await make()
  await again.show()
  expect([again.resumed, text(again as never)]).toEqual([true, 'Radio'])
  await again.discard()
  again.leave()
  // Once taken over, the old row must be gone, or it would be offered again. Newer names are
  // arrays, which `stringContaining` doesn't match.
  expect(await storedNames()).not.toContainEqual(expect.stringContaining('interrupted'))
})

test('whoever writes before a slow device has found what was left loses neither', async () => {
  const first = new StatusReason(status, 2)
  await first.show()
  first.text = 'Mended yesterday'
  first.leave()
  const second = new StatusReason(status, 2)
  // Not awaited on purpose: the text on the next line is there before the device has answered. The
  // form then keeps "New" and leaves the older entry alone, so discarding "New" doesn't touch it
  // and the third form finds it.
  const shown = second.show()
  second.text = 'New'
  await shown
  expect([second.text, second.resumed, second.begun]).toEqual(['New', false, true])
  await second.discard()
  second.leave()
  const third = new StatusReason(status, 2)
  await third.show()
  expect(third.text).toBe('Mended yesterday')
  await third.discard()
  third.leave()
})

describe('what was sent without an answer', () => {
  const subject = subjectOf('incidentReport', 600)
  const notes = () =>
    service.store
      .all("SELECT text FROM comms_notes WHERE text LIKE 'Test%'")
      .map((note) => (note as { text: string }).text)
  // Runs after the outer hook, which doesn't clear notes.
  beforeEach(() => service.store.run("DELETE FROM comms_notes WHERE text LIKE 'Test%'"))

  const open = async () => {
    const form = new NoteForm(subject)
    await form.show()
    return form
  }
  /** A note whose answer got lost, and whose page was closed. */
  async function leave(write: (form: NoteForm) => unknown = () => {}) {
    const form = await open()
    form.content.text = 'Test gate'
    await write(form)
    // Lost only after `write` has finished, so the next insert is the one from this form.
    service.loseNextAnswer('insertComms')
    await form.save()
    form.leave()
  }

  test('is taken out of the form once the service says that it is there', async () => {
    await leave()
    const next = await open()
    expect(next.content.text).toBe('Test gate')
    // The text is shown at first and goes when the service confirms it, hence the waiting.
    await expect.poll(() => [next.content.text, next.arrived]).toEqual(['', expect.stringContaining('saved')])
    next.content.text = 'Test dock'
    await next.save()
    expect(notes()).toEqual(['Test gate', 'Test dock'])
    next.leave()
  })

  test('stays what it is when somebody writes over it', async () => {
    await leave()
    // The form can't learn whether its note arrived. New text must then go out as a note of its
    // own and not take the place of the first.
    service.refuseNext('receivedForm', 503)
    const next = await open()
    next.content.text = 'Test dock'
    await next.save()
    expect(notes()).toEqual(['Test gate', 'Test dock'])
    next.leave()
  })

  test('goes once more if it did not arrive', async () => {
    const form = await open()
    form.content.text = 'Test gate'
    // Unlike a lost answer, this keeps the request from reaching the service at all, so sending
    // again must add the one note.
    cutOff()
    await form.save()
    form.leave()
    await reconnect()
    const next = await open()
    await expect.poll(() => next.resumed).toBe(true)
    await next.save()
    expect(notes()).toEqual(['Test gate'])
    next.leave()
  })

  test('gets its files, if these alone are missing', async () => {
    await leave(async (form) => (form.files = [await picture('gate.gif')]))
    const next = await open()
    await expect.poll(() => next.arrived).toContain('saved')
    expect([next.content.text, next.files]).toEqual(['', []])
    // Looks at the newest note only. The file has to follow without another press of save, so the
    // count is polled.
    const files = () => service.store.count('comms_files WHERE note_id = (SELECT max(id) FROM comms_notes)')
    await expect.poll(files).toBe(1)
    next.leave()
  })

  test.each<[string, lose: () => void, text: string]>([
    ['may have arrived', () => service.loseNextAnswer('insertComms'), 'it may have arrived or not'],
    ['never left a device without a network', cutOff, 'has not been saved'],
  ])('%s, and is given up by whoever discards it and kept by whoever keeps it', async (_what, lose, text) => {
    const notesOf = new RecordNotes(subject)
    await notesOf.add()
    notesOf.writing!.content.text = 'Test gate'
    lose()
    await notesOf.save()
    await reconnect()
    // The first round keeps the note, so the second starts with it resumed and can discard it. The
    // answer `true` means discard.
    for (const [given, isThere] of [
      ['keep', true],
      [true, false],
    ] as const) {
      // Not awaited yet, because `close()` goes on only when its question has been answered below.
      const closing = notesOf.close()
      await expect.poll(() => questions[0]?.text).toContain(text)
      questions[0].answer(given)
      await closing
      await notesOf.add()
      expect(notesOf.writing!.resumed).toBe(isThere)
    }
    notesOf.writing!.leave()
  })
})

// The link to 598 is there from the start, the writer adds 599, and somebody else adds 600
// meanwhile. In the terms of `merged`, before is [598], the change [598, 599] and known now [598,
// 600]; taking the change as it stands would lose 600.
test('whoever goes on with a change leaves what others did to the same list meanwhile', async () => {
  const task = service.store.one<{ id: number }>('SELECT id FROM tasks WHERE org_id = 655 AND status = 1')!.id
  const link = (incident: number) => linkRecords(service.store, [204, task], [213, incident])
  const open = async () => {
    const form = new RecordForm(taskForm(), task)
    await form.show()
    return form
  }
  link(598)
  const left = await open()
  left.fields.incident_link.push({ inc_id: 599, reference: '' })
  // Leaving too early would test nothing, so the addition must be on the device first.
  await expect.poll(kept).toHaveLength(1)
  left.leave()
  link(600)
  const { fields } = await open()
  expect(fields.incident_link.map(({ inc_id }) => inc_id)).toEqual(expect.arrayContaining([598, 599, 600]))
})

test('what somebody takes back after its answer got lost is taken back at the server', async () => {
  const stored = () => service.store.one<{ make: string }>('SELECT make FROM vehicles WHERE id = 1')!.make
  const before = stored()
  const form = new RecordForm(vehicleForm, 1)
  await form.show()
  service.loseNextAnswer('updatevehicle')
  form.fields.make_vtk = 'Volvo'
  expect(await form.save()).toBeUndefined()
  expect(stored()).toBe('Volvo')
  // The field now equals what the form was opened with. Compared with that alone nothing has
  // changed, yet the service holds the other make, so it has to be sent.
  form.fields.make_vtk = before
  expect(await form.save()).toBe(1)
  expect(stored()).toBe(before)
})

describe('where only the first of two steps has arrived', () => {
  const about = 600
  const titles = () => service.store.count('incident_titles WHERE incident_id = ?', [about])
  const statusNow = () =>
    service.store.one<{ status: number }>('SELECT status FROM incidents WHERE id = ?', [about])!.status

  // Each row gives a maker, the path of the second step and the message for when that is missing.
  // The maker also returns a reader for what the second step changes.
  test.each<[string, () => Promise<[Made & { save(): Promise<boolean> }, () => unknown]>, string, string]>([
    [
      'a note without its status',
      async () => {
        // Runs at each of the three makes, so that the rating starts from status 1 every time.
        service.store.run('UPDATE incidents SET status = 1 WHERE id = ?', [about])
        const [rating] = ratingsOf(await IncidentReport.getIncidentReportDetail(about))
        return [new StatusReason(rating, 3), statusNow]
      },
      'IncidentReportStatusUpdate',
      'Your note is there, the incident is still open.',
    ],
    [
      'a title without its link',
      async () => [new TitleForm({ incident: about, renew: () => {} }), titles],
      'incident/web-wendle-tags',
      'The title is there, but not linked with the incident.',
    ],
  ])('%s is named and waits for a press', async (_what, make, path, missing) => {
    const [first, stored] = await make()
    await first.show()
    // One body serves both forms: these are the title's fields, and `text` on the next line is the
    // reason's.
    Object.assign(first.written, { searchTerm: 'Test', type: 16 })
    Object.assign(first, { text: 'Test' })
    const before = stored()
    // Only the path of the second step is refused, so the first one goes through.
    service.refuseNext(path, 503)
    expect(await first.save()).toBe(false)
    expect(first.refusal).toContain(missing)
    first.leave()

    const [again] = await make()
    await again.show()
    await expect.poll(() => again.arrived).toBe(missing)
    // The form knows what is missing but hasn't sent it by itself; that waits for `save()`.
    expect(stored()).toEqual(before)
    service.loseNextAnswer(path)
    // With the answer lost and the question about it refused, the form can't tell whether the step
    // arrived, so it must not claim that it is missing.
    service.refuseNext('receivedForm', 503)
    await again.save()
    expect(stored()).not.toEqual(before)
    expect(again.refusal).not.toContain(missing)
    again.leave()

    const [last] = await make()
    await last.show()
    await expect.poll(() => last.arrived).toBe('What you entered here earlier has been saved.')
    expect(last.begun).toBe(false)
    last.leave()
  })

  test('nobody hears that a step is missing whose answer alone got lost', async () => {
    service.store.run('UPDATE incidents SET status = 1 WHERE id = ?', [about])
    const [rating] = ratingsOf(await IncidentReport.getIncidentReportDetail(about))
    const form = new StatusReason(rating, 3)
    await form.show()
    form.text = 'Test'
    // Here `receivedForm` isn't refused as it was above, so a single `save()` can find out that
    // the step arrived and reports success.
    service.loseNextAnswer('IncidentReportStatusUpdate')
    expect([await form.save(), form.refusal, statusNow()]).toEqual([true, '', 3])
    form.leave()
  })
})
