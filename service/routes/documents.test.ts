/*
 * Has the service make documents of stored incidents and checks what was printed by watching the
 * text and image methods of PDFKit. One incident is filled with answers that are easy to print
 * wrongly, and the first test looks for their words. The second test makes a document as somebody
 * with fewer rights and looks it up in the list. The store is set up once for both, so what one
 * test changes stays for the next.
 */
import PDFDocument from 'pdfkit'
import { expect, test, vi } from 'vitest'
import { modules } from '../../src/core/modules'
import { everybodySignedIn } from '../../tests/support/everybody'

const DANA = 'dana.whitlow@example.org'
const { store, ask } = await everybodySignedIn()

const SIGNATURE =
  'data:image/png;base64,iVBORw0KGgoAAAANSUhEUgAAAAEAAAABCAYAAAAfFcSJAAAADUlEQVR42mNk+M9QDwADhgGAWjR9awAAAABJRU5ErkJggg=='

/** An incident in which somebody was hurt, with the answers that a device sent. */
function hurtful(): number {
  const { id } = store.one<{ id: number }>(
    `SELECT incidents.id FROM incidents JOIN incident_injuries ON incident_id = incidents.id
     WHERE org_id = 655 AND status = 1 ORDER BY incidents.id LIMIT 1`,
  )!
  // The question about require_resec has the value 0 but is also named in unanswered, and the test
  // expects 'Not answered' for it. The name in Chinese letters needs a font beyond the standard
  // ones of PDF.
  const injury = {
    ...{ option_3: 1, options_3: [2, 5], details_3: 'Grazed on a step', eye_injury: 1, eye_injury_los: 1 },
    ...{ first_aid: 1, first_aid_administered: '王小明', first_aid_details: 'Rinsed and bandaged' },
    ...{
      scene_taken: 2,
      scene_taken_hosp: 'Perhaps St Mary',
      require_resec: 0,
      unanswered: ['require_resec'],
    },
  }
  store.run('UPDATE incident_injuries SET answers = ? WHERE incident_id = ?', [JSON.stringify(injury), id])
  // A row with one cell of text and one whose stored value is '0'. That bare value must not reach
  // the paper, which the test checks at its end.
  const grid = {
    columns: [{ template_column_name: 'Step' }, { template_column_name: 'Is it dry?' }],
    questions: [
      { template_column_option: 0, template_column_value: 'Third' },
      { template_column_option: 3, template_column_value: '0', template_dropdown_value: [] },
    ],
  }
  // One answer each of a different kind: text with escaped angle brackets, which must be printed
  // as < and >, a drawing as a data address, and a grid, whose answer itself is empty.
  const answer = [
    { question_id: 5421, answer: 'https://example.org/what-they-said by Una &lt;una@example.org&gt;' },
    { question_id: 5422, answer: SIGNATURE },
    { question_id: 5521, answer: '', grid },
  ]
  // Both files are stored with the incident, but what the device sent names just the first in
  // fileid. The second must therefore stay out of the document.
  for (const name of ['Statement.pdf', 'Taken out.pdf']) {
    const file = { incident_id: id, temporary_id: name, name, module: 1 }
    store.insert('incident_files', { ...file, media_type: 'application/pdf', content: name })
  }
  // The second offender has clothing but no name, and must be told all the same. The sentence of
  // the first, year 2 and month 3, is expected as '2 years 3 months'.
  const sent = {
    fileid: ['Statement.pdf'],
    dynamicQues: [{ parentQuestioId: 5421, answer }],
    linked_equipment_incident: [{ equipment_assetNumber: 'RADIO-7', equipment_quantity: 2, subTotal: 30 }],
    offender: {
      offenderDetails: [
        { id_usr: -1, firstname_usr: 'Jo', lastname_usr: 'Fenn', sentenced: 1, year: 2, month: 3 },
        { id_usr: -2, clothing_usr: 'Green parka' },
      ],
    },
  }
  const details = {
    ...{ digital_signature: SIGNATURE, is_digital_signature: 1, signed_by: 'Tom Brandt' },
    ...{ signature_time: '05/07/2026 12:01', responding_police_force: 'Northmoor Police' },
  }
  store.update('incidents', id, { sent, details })
  store.insert('incident_trail', { incident_id: id, user_id: 1, kind: 'report', value: -1 })
  return id
}

test('a report on paper says what its page says', async () => {
  const id = hurtful()
  // A spy without an implementation of its own still calls the real method, so the file is really
  // made. Both spies must stand before the request, or they would record nothing.
  const print = vi.spyOn(PDFDocument.prototype, 'text')
  const draw = vi.spyOn(PDFDocument.prototype, 'image')
  expect(await ask(DANA, `generatePDF/213/${id}?doc_id=2`)).toEqual({ data: true })
  const lines = print.mock.calls.map(([text]) => text)
  // Letters of one word may come from several fonts.
  const all = lines.join('')
  const told = [
    ...['Right arm', 'Elbow, Hand', 'Grazed on a step', 'Loss of sight', '王小明', 'Rinsed and bandaged'],
    ...['Not sure', 'Perhaps St Mary', 'Not answered', 'Green parka', 'Northmoor Police'],
    ...['https://example.org/what-they-said by Una <una@example.org>', 'Third', 'Asset number RADIO-7'],
    ...['2 years 3 months'],
    ...['Signature of the person who was hurt', 'Statement.pdf'],
    ...['Tom Brandt, 05-07-2026 12:01', 'Changed since by Dana Whitlow, '],
  ]
  // Keeps the words that are missing, so that a failure names them.
  expect(told.filter((words) => !all.includes(words))).toEqual([])
  // Checks single calls rather than the joined text, where a 0 occurs in dates and numbers anyway.
  expect(lines).not.toContain('0')
  expect(all).not.toContain('Taken out')
  expect(draw).toHaveBeenCalled()
})

test('whoever may not look up colleagues finds their own report with keyholders in the list', async () => {
  const LENA = 'lena.marsh@example.org'
  // json_set changes the permission for staff alone and leaves the others in the column as they
  // were.
  store.run(`UPDATE users SET permissions = json_set(permissions, '$.${modules.staff}', 4) WHERE email = ?`, [
    LENA,
  ])
  const incidents = store.all<{ id: number }>(
    `SELECT id FROM incidents WHERE org_id = 655 AND status = 1
     AND json_array_length(sent, '$.keyholder') > 0 ORDER BY id LIMIT 20`,
  )
  for (const { id } of incidents) {
    // Incidents that this person is refused are passed over. The first document that can be made
    // must be the only one listed for its incident. If all are refused, the loop ends and the test
    // fails instead of passing unchecked.
    if ((await ask(LENA, `generatePDF/213/${id}?doc_id=1`)).refused) continue
    expect((await ask(LENA, `getAllPDFDocument/213/${id}`)).pdfFileList).toHaveLength(1)
    return
  }
  expect.unreachable()
})
