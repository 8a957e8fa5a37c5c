/*
 * Runs the incident routes as two signed-in people and checks what Mara is handed, and what her
 * own reports change, as her rights vary. People are entered through the insert routes, named in a
 * report by send, and read back either as Mara is told of them or straight from the store. The
 * table of kinds puts four lists through the same two tests; the tests after it take up cases that
 * cross between lists, photos, goods and injuries. They all share one store and one counter, so
 * rights are put back after each test and new temporary ids come from the counter.
 */
import { afterEach, describe, expect, test } from 'vitest'
import { modules } from '../../../src/core/modules'
import { FileUploadModuleId } from '../../../src/core/requestTypes'
import { everybodySignedIn } from '../../../tests/support/everybody'

const RAVI = 'ravi.imlay@example.org'
const MARA = 'mara.osei@example.org'

const { store, ask } = await everybodySignedIn()

/**
 * As the expectations below show, 1 tells Mara of everybody, 6 lets her add people but tells her
 * only of her own, and 4 does neither.
 */
const [FULL, ADD_ONLY, NO_ACCESS] = [1, 6, 4]
const registers = [modules.offender, modules.victimWitness, modules.vehicle]
/**
 * Changes Mara's rights alone; Ravi keeps his. Both are signed in already, so the tests count on a
 * change taking effect within an open session.
 */
const permit = (code: number, ...of: number[]) => {
  for (const module of of) {
    const sql = 'UPDATE users SET permissions = json_set(permissions, ?, ?) WHERE email = ?'
    // The quotes make the module number an object key in the JSON path.
    store.run(sql, [`$."${module}"`, code, MARA])
  }
}
afterEach(() => permit(FULL, ...registers))

type Entry = Record<string, unknown>
/* eslint-disable @typescript-eslint/no-explicit-any -- reports as devices read them */
interface Kind {
  what: string
  module: number
  insert: string
  id: string
  name: string
  part: (entries: Entry[] | '') => object
  /** What the service has, and what it hands out. */
  sent: (report: any) => Entry[] | '' | undefined
  handed: (report: any) => Entry[] | '' | undefined
}
/* eslint-enable */

const person = { id: 'id_usr', name: 'firstname_usr' }
/**
 * An array is truthy even without entries, so an empty list still answers 'yes'.
 */
const yes = (entries: Entry[] | '') => (entries ? 'yes' : 'no')
const kinds: Kind[] = [
  {
    ...person,
    what: 'offenders',
    module: modules.offender,
    insert: 'insertoffender',
    part: (offenderDetails) => ({ offender: { isOffenderInvolved: yes(offenderDetails), offenderDetails } }),
    sent: ({ offender }) => offender?.offenderDetails,
    handed: ({ offender }) => offender?.offenderDetails,
  },
  {
    ...person,
    what: 'victims',
    module: modules.victimWitness,
    insert: 'insertvictims',
    part: (victimDetails) => ({ victim: { isvictimInvolved: yes(victimDetails), victimDetails } }),
    sent: ({ victim }) => victim?.victimDetails,
    handed: ({ victim }) => victim?.victimDetails,
  },
  {
    ...person,
    what: 'witnesses',
    module: modules.victimWitness,
    insert: 'insertwitness',
    part: (witnesses) => ({ Witness: { isWitnessInvolves: yes(witnesses), witnesses } }),
    sent: ({ Witness }) => Witness?.witnesses,
    // Witnesses may be handed out under another spelling of the key than the one they are sent
    // under, so both are tried.
    handed: ({ witness, Witness }) => (witness ?? Witness)?.witnesses,
  },
  {
    what: 'vehicles',
    module: modules.vehicle,
    insert: 'insertvehicle',
    id: 'id_vtk',
    name: 'licence_plate_vtk',
    // Vehicles have no yes/no member beside them: they are sent as a bare array and handed out
    // inside vehicleList.
    part: (entries) => ({ vehicle: entries || [] }),
    sent: ({ vehicle }) => vehicle,
    handed: ({ vehicle }) => vehicle?.vehicleList,
  },
]

/**
 * Raised for each new temporary id and form key, so that tests on the same store don't meet each
 * other's. Negated, it serves as the id of a person without a record.
 */
let last = 1_810_000_000_000
const theft = { categoryID: 1, outcomeID: 12, typeId: 101, insertType: 'submit' }
/**
 * The report is spread last and so overrides the defaults: with its own incidentId it changes that
 * incident instead of making one, and insertType 'save' keeps it a draft.
 */
async function send(email: string, report: object): Promise<number> {
  const data = [{ ...theft, incidentId: -1, incidentTempId: ++last, ...report }]
  return (await ask(email, 'insertincident', { data })).data[0].inc_id
}
/**
 * Reads the report as it is kept, whatever anybody's rights are.
 */
const stored = (id: number) =>
  JSON.parse(store.one<{ sent: string }>('SELECT sent FROM incidents WHERE id = ?', [id])!.sent)
const edited = async (email: string, id: number) => {
  const { data } = await ask(email, `editIncidentDetails/${id}`)
  // Emptied after each reading, so that nothing which opening the incident leaves there carries
  // over to the next step.
  store.run('DELETE FROM open_incidents')
  return data
}

// The functions sent and handed stay together in `of`, because the second table below uses the
// name sent for what Mara's device sends.
describe.each(kinds)('$what of a submitted incident', ({ module, insert, id, name, part, ...of }) => {
  // A missing list stays undefined, which keeps "not told" apart from "nobody".
  const namesIn = (entries: Entry[] | '' | undefined) => entries && entries.map((entry) => entry[name])

  async function added(email: string, called: string): Promise<Entry> {
    const answer = await ask(email, insert, { [name]: called, form_key: `${insert} ${++last}` })
    // The insert routes answer in different shapes: insertoffender with data.newOffenderId,
    // insertvictims with the id itself.
    const made = Number(answer.data?.newOffenderId ?? answer.data ?? answer)
    return { [id]: made, [name]: called, p_mob_usr: '07700 900111' }
  }

  /** An incident that names somebody whom its reporter wrote down, and somebody whom Mara did. */
  async function incident() {
    // The order counts: the expected names list THEIRS first, and entries[0] is compared with it.
    const [theirs, own] = [await added(RAVI, 'THEIRS'), await added(MARA, 'OWN')]
    return { incidentId: await send(RAVI, part([theirs, own])), theirs, own }
  }

  test.each([
    [FULL, ['THEIRS', 'OWN']],
    [ADD_ONLY, ['OWN']],
    [NO_ACCESS, undefined],
  ])('are handed out by rights: %i', async (code, expected) => {
    const { incidentId } = await incident()
    // Rights narrow only once the incident exists, so Mara enters OWN while she still has full
    // rights.
    permit(code, module)
    expect(namesIn(of.handed(await edited(MARA, incidentId)))).toEqual(expected)
  })

  type People = Awaited<ReturnType<typeof incident>>
  // Each row has what Mara sends and the names that should be left per code. In the first row
  // WRONG carries the id of THEIRS. With 1 it replaces that name; with 6 it is dropped while NEW
  // is added; with 4 NEW is dropped too.
  const answers: [what: string, sent: (people: People) => object, kept: [code: number, names: string[]][]][] =
    [
      [
        'all of them, overwritten',
        ({ theirs, own }) =>
          part([
            { [id]: theirs[id], [name]: 'WRONG' },
            { ...own, note: 1 },
            { [id]: -last, [name]: 'NEW' },
          ]),
        [
          [FULL, ['WRONG', 'OWN', 'NEW']],
          [ADD_ONLY, ['THEIRS', 'OWN', 'NEW']],
          [NO_ACCESS, ['THEIRS', 'OWN']],
        ],
      ],
      [
        'nobody',
        () => part(''),
        [
          [FULL, []],
          [ADD_ONLY, ['THEIRS']],
          [NO_ACCESS, ['THEIRS', 'OWN']],
        ],
      ],
    ]
  test.each(answers)('are changed by rights: %s', async (_what, sent, kept) => {
    for (const [code, expected] of kept) {
      // One test goes through several codes, and afterEach runs only at its end, so each round has
      // to restore full rights itself.
      permit(FULL, module)
      const people = await incident()
      const { incidentId, theirs } = people
      permit(code, module)
      // The new title shows that the report was taken in, so unchanged people can't come from a
      // submission that failed as a whole.
      await send(MARA, { incidentId, report_title: 'Corrected', ...sent(people) })
      const report = stored(incidentId)
      const entries = of.sent(report) || []
      expect([report.report_title, namesIn(entries)]).toEqual(['Corrected', expected])
      // Compares the whole entry, phone number included, and not just its name. With full rights
      // the entry was overwritten or taken out.
      if (code !== FULL) expect(entries[0]).toEqual(theirs)
    }
  })
})

test('people whom a report alone names become no records of somebody who is not told of them', async () => {
  const { module, part, sent } = kinds[0]
  const incidentId = await send(RAVI, {})
  const theirs = [{ id_usr: -5, firstname_usr: 'Al' }]
  // Written straight into the stored report, so Al has no record in the register. Mara then sends
  // nothing about offenders, and his id must still be -5 afterwards.
  store.update('incidents', incidentId, { sent: part(theirs) })
  permit(ADD_ONLY, module)
  await send(MARA, { incidentId })
  expect(sent(stored(incidentId))).toEqual(theirs)
})

const victims = (...victimDetails: Entry[]) => ({ victim: { isvictimInvolved: 'yes', victimDetails } })
const namesOf = (id: number) =>
  stored(id).victim.victimDetails.map(({ firstname_usr }: Entry) => firstname_usr) as string[]

test('whoever is not told of people changes nothing about them by any other name or answer', async () => {
  // The counter is raised twice, so the person and the photo differ in more than their sign.
  const [una, photo] = [-++last, ++last]
  const id = await send(RAVI, victims({ id_usr: una, firstname_usr: 'Una' }))
  store.insert('incident_files', {
    ...{ incident_id: id, temporary_id: photo, module: FileUploadModuleId.VICTIM },
    ...{ name: 'una.png', media_type: 'image/png', content: 'una' },
  })
  permit(ADD_ONLY, modules.victimWitness)
  // Three ways to lose Una: a part without a list, an empty value in place of the part, and a list
  // that renames her.
  for (const victim of [{}, '', victims({ id_usr: una, firstname_usr: 'WRONG' }).victim]) {
    await send(MARA, { incidentId: id, victim })
    expect(namesOf(id)).toEqual(['Una'])
  }
  expect(await ask(MARA, 'addinjury', { offendar_id: una, incdent_id: id })).toMatchObject({ refused: 403 })

  const [question] = store.all<{ id: number }>('SELECT id FROM questions')
  const answer = [{ question_id: question.id, answer: 'x', fileid: [photo] }]
  const dynamicQues = [{ parentQuestioId: question.id, answer }]
  // Mara claims the victim's photo in three places: on the report, on a linked vehicle and in an
  // answer to a question. Neither way of reading the incident may then show it to her.
  await send(MARA, {
    incidentId: id,
    fileid: [photo],
    linked_vehicle_incident: [{ fileid: [photo] }],
    dynamicQues,
  })
  const told = [await edited(MARA, id), await ask(MARA, `getIncidentDetails/${id}`)]
  expect(JSON.stringify(told)).not.toContain('key=una')
})

// With 6 and 'yes', Al is Ravi's entry and claims are made, so withheldFrom adds both goods and
// claims. With 'no' it adds neither, although Al himself is withheld. With 4 both go regardless,
// after 'offender', and that order is compared.
test.each([
  [FULL, 'yes', []],
  [ADD_ONLY, 'yes', ['product', 'civilRecovery']],
  // Without claims the goods have nothing to do with others.
  [ADD_ONLY, 'no', []],
  [NO_ACCESS, 'no', ['offender', 'product', 'civilRecovery']],
])('goods and claims go with the offenders: %i, %s', async (code, hasCivilRec, withheld) => {
  const goods = (incident_name: string) => ({ product: { allProduct: [{ id: 1, incident_name }] } })
  const { newOffenderId: id_usr } = (await ask(RAVI, 'insertoffender', { firstname_usr: 'Al' })).data
  const incidentId = await send(RAVI, {
    ...goods('Coat'),
    offender: { isOffenderInvolved: 'yes', offenderDetails: [{ id_usr, recovery: '100' }] },
    civilRecovery: { hasCivilRec, civilRecOffender: [id_usr] },
  })
  permit(code, modules.offender)
  const handed = await edited(MARA, incidentId)
  // The second half collects withheld members that were handed out all the same, and has to be
  // empty.
  expect([handed.withheld, withheld.filter((name) => name in handed)]).toEqual([withheld, []])

  await send(MARA, { incidentId, ...goods('Hat') })
  const listed = store.all('SELECT name FROM incident_products WHERE incident_id = ?', [incidentId])
  const name = withheld.includes('product') ? 'Coat' : 'Hat'
  // Goods are kept twice, as rows and in the stored report, and the two have to agree.
  expect([listed, stored(incidentId)]).toMatchObject([[{ name }], goods(name)])
})

test.each([ADD_ONLY, NO_ACCESS])(
  'whoever goes on with their own report corrects all that they wrote in it, and nothing else: %i',
  async (code) => {
    permit(code, modules.victimWitness)
    const at = (second: number) => ({ timeOfIncidentCreatae: `2027-01-31 09:05:0${second}` })
    const own = { incidentTempId: ++last, form_key: 'abc' }
    // Una gets -1 and Wes -2, ids that a device gives before there are records.
    const [una, wes] = ['Una', 'Wes'].map((firstname_usr, place) => ({ id_usr: -1 - place, firstname_usr }))
    const draft = { ...own, ...victims(una, wes), ...at(1), insertType: 'save' }
    const id = await send(MARA, draft)
    // withheldFrom holds nothing back from a draft, so both come back even with code 4.
    expect((await edited(MARA, id)).victim.victimDetails).toMatchObject([una, wes])

    // Continued on another device, which hears no answer either.
    const there = { incidentTempId: ++last, form_key: 'def', incidentId: id }
    await send(MARA, { ...there, ...victims(una, wes), ...at(2) })
    const may = { ...una, firstname_usr: 'May' }
    const incidentTempId = ++last
    const theirs = [...stored(id).victim.victimDetails, { id_usr: -incidentTempId, firstname_usr: 'Theirs' }]
    await send(RAVI, { incidentId: id, incidentTempId, ...victims(...theirs) })
    // Read back from the store, since the id under which Ravi sent this person may have been
    // replaced.
    const [, , { id_usr }] = stored(id).victim.victimDetails
    // Mara renames Una, leaves out Wes and tries to rename Ravi's entry. The first two are hers to
    // change, so May and Theirs remain.
    await send(MARA, { ...there, ...victims(may, { id_usr, firstname_usr: 'WRONG' }), ...at(3) })
    expect(namesOf(id)).toEqual(['May', 'Theirs'])
    const hurt = { offendar_id: una.id_usr, incdent_id: there.incidentTempId }
    expect(await ask(MARA, 'addinjury', hurt)).toEqual({ data: true })

    // A device lays what it has over what it is handed out by then.
    const laid_over = victims({ ...may, firstname_usr: 'June' })
    // The list in the report proper is empty and June stands only in laid_over, yet May becomes
    // June: here laid_over is what counts.
    await send(MARA, { ...there, ...victims(), ...at(4), laid_over })
    expect(namesOf(id)).toEqual(['June', 'Theirs'])
  },
)

test('how people were hurt is for those who are told of them', async () => {
  const made = (email: string) => ask(email, 'insertvictims', { firstname_usr: 'Una' })
  const [theirs, own] = [await made(RAVI), await made(MARA)]
  const incident = await send(RAVI, victims({ id_usr: theirs }, { id_usr: own }))
  // The teller's address goes into the description, so the last check can see whose details were
  // kept.
  const tell = (email: string, person: unknown, incdent_id = incident) =>
    ask(email, 'addinjury', { offendar_id: person, incdent_id, option4: 1, option_des4: email })
  const details = (person: unknown) =>
    ask(MARA, 'get_injury_details', { type_id: person, incdent_id: incident })
  for (const person of [theirs, own]) await tell(RAVI, person)
  // Gives the refusals of reading and of writing, in that order; undefined means that it was
  // allowed.
  const outcome = async (person: unknown) => {
    const answers = [await details(person), await tell(MARA, person)]
    return answers.map(({ refused }) => refused)
  }
  const refused = [403, 403]
  permit(ADD_ONLY, modules.victimWitness)
  // The id with ".0" behind it is the same number written differently, and must be refused like
  // the plain one.
  expect([await outcome(theirs), await outcome(`${theirs}.0`), await outcome(own)]).toEqual([
    refused,
    refused,
    [undefined, undefined],
  ])
  permit(NO_ACCESS, modules.victimWitness)
  expect(await outcome(own)).toEqual(refused)

  // Nor with what the incident doesn't know yet.
  const incidentTempId = ++last
  // Told under a temporary id that belongs to no incident yet. The next report ties that id to the
  // incident, and Ravi's details must survive it.
  await tell(MARA, theirs, incidentTempId)
  await send(MARA, { incidentId: incident, incidentTempId })
  permit(FULL, modules.victimWitness)
  expect((await details(theirs)).data).toMatchObject([{ details_4: RAVI }])
})
