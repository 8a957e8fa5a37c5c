/*
 * Checks what becomes of something new when the service stored it but its answer was lost, the
 * writer corrected it, and the page then closed. Each entry of `cases` supplies a form, a way to
 * fill it and a query; the shared tests run the same steps on each of them. `left` plays the loss
 * and returns a newly opened form with what the first one kept, and `rows` reads what the service
 * really has. Sending that as it stands must correct the one row; writing something else over it
 * must add a second.
 */
import { clear } from 'idb-keyval'
import { beforeEach, describe, expect, test } from 'vitest'
import { rotaService } from '@/rota/requests'
import { Rota } from '@/rota/rota'
import { ShiftForm } from '@/rota/shiftForm'
import { RecordForm } from '@/shared/forms/recordForm/recordForm'
import { mediaItem } from '@/shared/media/items'
import { subjectOf } from '@/shared/records/notes/note'
import { NoteForm } from '@/shared/records/notes/noteForm'
import { TitleForm } from '@/shared/registers/titles/titleForm'
import { vehicleForm } from '@/shared/registers/vehicles/vehicleForm'
import { TimeOffForm } from '@/shared/time/timeOff/timeOffForm'
import { service, signIn } from '../../../../tests/support/service'
import type { Entry } from './entry'

type Made = Entry<object> & { save(): Promise<unknown> }

interface Case {
  make: () => Made | Promise<Made>
  /** What somebody writes at first; of that they only correct the text. */
  begin: (form: never) => unknown
  /**
   * The parameter is `never` so that each case can name its own form type; that is why `left` and
   * the tests cast with `as never`. The text has to begin with "Test", or neither the queries nor
   * the cleaning up would find its row.
   */
  write: (form: never, text: string) => unknown
  path: string
  /** What the service has of them: the text, the rest, and how many files or links. */
  stored: string
  /** What else it has when it is corrected, or else when another was written over it, and what that has. */
  rest: [corrected: string, first: string, other: string]
}

type Moment = [name: string, wait: (form: Made) => unknown, isRefused?: boolean]

const incident = 600
const picture = () => mediaItem(new File(['GIF89a'], 'gate.gif'))
/** A text for each day. */
const dayOf = (text: string) => `2031-03-${{ 'Test one': '03', 'Test two': '05' }[text] ?? '07'}`

const cases: Record<string, Case> = {
  'a vehicle with a photo': {
    make: () => new RecordForm(vehicleForm),
    async begin({ fields, pictures }: RecordForm<{ colour_vtk: string }>) {
      fields.colour_vtk = 'Red'
      pictures!.items = [await picture()]
    },
    // The photo counts in `rest`: written over, "Test one" keeps its photo (`Red,1`) and "Test
    // three" is stored without one (`Red,0`).
    write: ({ fields }: RecordForm<{ make_vtk: string }>, text) => (fields.make_vtk = text),
    path: 'insertvehicle',
    stored: `SELECT make, colour, (SELECT count(*) FROM record_pictures WHERE kind = 'Vehicle' AND record_id = vehicles.id)
      FROM vehicles WHERE make LIKE 'Test%' ORDER BY id`,
    rest: ['Red,1', 'Red,1', 'Red,0'],
  },
  'a note with a file': {
    make: () => new NoteForm(subjectOf('incidentReport', incident)),
    begin: async (form: NoteForm) => (form.files = [await picture()]),
    write: ({ content }: NoteForm, text) => (content.text = text),
    path: 'insertComms',
    stored: `SELECT text, (SELECT count(*) FROM comms_files WHERE note_id = comms_notes.id)
      FROM comms_notes WHERE text LIKE 'Test%' ORDER BY id`,
    rest: ['1', '1', '1'],
  },
  'a holiday': {
    make: () => new TimeOffForm('holiday'),
    begin: ({ content }: TimeOffForm) => (content.type = 1),
    write: ({ content }: TimeOffForm, text) => Object.assign(content, { details: text, from: dayOf(text) }),
    path: 'create_holiday',
    stored: "SELECT details, type_id FROM time_off WHERE details LIKE 'Test%' ORDER BY id",
    rest: ['1', '1', '1'],
  },
  'a shift': {
    async make() {
      const rota = new Rota()
      await rota.weeks.init()
      return new ShiftForm(rota.weeks)
    },
    async begin(form: ShiftForm) {
      const [staff] = await rotaService.staff()
      Object.assign(form, { staff, start: '08:00', end: '16:00', clickedDate: '2031-03-04' })
    },
    write: ({ event }: ShiftForm, text) => (event.shift_notes_ssi = text),
    path: 'setShiftInfo',
    stored: "SELECT notes, day FROM shifts WHERE notes LIKE 'Test%' ORDER BY id",
    rest: ['2031-03-04', '2031-03-04', '2031-03-04'],
  },
  'a title with its link': {
    make: () => new TitleForm({ incident, renew: () => {} }),
    begin: ({ written }: TitleForm) => Object.assign(written, { type: 16, keyTerms: 'gate' }),
    write: ({ written }: TitleForm, text) => (written.searchTerm = text),
    path: 'monitoring/create',
    stored: `SELECT term, record ->> 'keyTerms', (SELECT count(*) FROM incident_titles WHERE title_id = id)
      FROM monitored_titles WHERE term LIKE 'Test%' ORDER BY id`,
    rest: ['gate,1', 'gate,0', 'gate,1'],
  },
}

beforeEach(async () => {
  // Forms take up what an earlier one left, so anything that stayed here would reach the next
  // test.
  await clear()
  sessionStorage.clear()
  await signIn()
  // Pictures go before vehicles, because their rows are found through the vehicles that are still
  // there.
  service.store.execute(`
    DELETE FROM record_pictures WHERE record_id IN (SELECT id FROM vehicles WHERE make LIKE 'Test%');
    DELETE FROM vehicles WHERE make LIKE 'Test%'; DELETE FROM comms_notes WHERE text LIKE 'Test%';
    DELETE FROM time_off WHERE details LIKE 'Test%'; DELETE FROM shifts WHERE notes LIKE 'Test%';
    DELETE FROM monitored_titles WHERE term LIKE 'Test%'`)
})

describe.each(Object.entries(cases))(
  '%s whose answer got lost, and that was corrected before its page closed,',
  (_what, { make, begin, write, path, stored, rest: [corrected, first, other] }) => {
    // Joins the columns in the order of the query, such as `Test two,Red,1`. It is a function so
    // that `expect.poll` reads the service anew on each try.
    const rows = () => service.store.all<object>(stored).map((row) => Object.values(row).join())

    async function open() {
      const form = await make()
      await form.show()
      return form
    }

    async function left(isRefused = true) {
      const form = await open()
      await begin(form as never)
      write(form as never, 'Test one')
      // The service stores "Test one" all the same, which the later tests rely on. `save` has to
      // resolve without an answer, or `left` would end here.
      service.loseNextAnswer(path)
      await form.save()
      write(form as never, 'Test two')
      if (isRefused) {
        // With the 503 the correction has been tried but not stored; without this step it exists
        // only on the device.
        service.refuseNext(path, 503)
        await form.save()
      }
      // One form alone holds a piece of writing until it leaves, so this comes before the next
      // `open`.
      form.leave()
      return open()
    }

    const told = (form: Made) => expect.poll(() => form.arrived).toContain('without your last changes')
    // Saving at once covers a writer who is quicker than the service's news.
    const moments: Moment[] = [
      ['at once', () => {}],
      ['once the service has told of it', told],
    ]

    // The third moment passes `false`, so "Test two" is first sent by the form that was opened
    // anew.
    test.each<Moment>([...moments, ['though that was never tried before', told, false]])(
      'is corrected by whoever sends it as it stands %s',
      async (_when, wait, isRefused = true) => {
        const form = await left(isRefused)
        await wait(form)
        await form.save()
        await expect.poll(rows).toEqual([`Test two,${corrected}`])
        form.leave()
      },
    )

    test.each(moments)('stays beside what somebody writes over it %s', async (_when, wait) => {
      const form = await left()
      await wait(form)
      write(form as never, 'Test three')
      await form.save()
      // "Test two" shows up in no row: it never got through before "Test three" took its place.
      await expect.poll(rows).toEqual([`Test one,${first}`, `Test three,${other}`])
      form.leave()
    })

    test('stays beside what somebody had written over it when the page closed again', async () => {
      const form = await left()
      write(form as never, 'Test three')
      // Leaves without saving, so "Test three" reaches the service only through the next form,
      // which must still keep it apart from "Test one".
      form.leave()
      const again = await open()
      await again.save()
      await expect.poll(rows).toEqual([`Test one,${first}`, `Test three,${other}`])
      again.leave()
    })
  },
)
