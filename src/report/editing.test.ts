import { clear } from 'idb-keyval'
import { afterEach, beforeAll, describe, expect, it } from 'vitest'
import { address, constanObject } from '@/core/addresses'
import { webRequestObject } from '@/core/requests'
import { service, signIn } from '../../tests/support/service'
import type { Report } from './model/report'
import type { Preset, ReportForm } from './model/reportForm'
import { ReportWizard } from './wizard'

/** The clocks that devices go by; the service has its own. */
const zones = ['Europe/London', 'UTC', 'America/New_York', 'Australia/Sydney']

const { TZ } = process.env
afterEach(() => void (process.env.TZ = TZ))
beforeAll(async () => {
  await clear()
  await signIn()
})

async function inForm(wanted: Preset & { incident?: number }, work: (form: ReportForm) => unknown) {
  const wizard = new ReportWizard(wanted)
  await wizard.opening.refresh()
  const form = wizard.form!
  await work(form)
  await form.save()
  expect(form.delivery).toEqual({ of: 'save', result: 'saved' })
  wizard.leave()
}

/** Presses Next as far as it goes. */
async function pageThrough(form: ReportForm) {
  for (let left; left !== form.page && !form.isLast;) {
    left = form.page
    await form.next()
  }
  expect(form.isWritten).toBe(true)
}

/** What the service has of an incident, except when and how it was sent last. */
function stored(id: number) {
  const { updated, sent, ...row } = service.store.one('SELECT * FROM incidents WHERE id = ?', [id])!
  const { incidentTempId, incidentId, insertType, timeOfIncidentCreatae, userID, ...report } = JSON.parse(
    String(sent ?? '{}'),
  )
  const answers =
    'SELECT question_id, answer FROM incident_answers WHERE incident_id = ? ORDER BY question_id'
  return { ...row, report: sent && report, answers: service.store.all(answers, [id]) }
}

/** The same document as a server writes it that knows no types. */
function loosened(value: unknown): unknown {
  if (typeof value === 'number') return String(value)
  if (typeof value === 'string' && /^[1-9]\d*$/.test(value)) return Number(value)
  if (typeof value !== 'object' || !value) return value
  const members = Object.entries(value).map(([name, member]) => [name, loosened(member)])
  return members.length ? Object.fromEntries(members) : ''
}

const newest = () => service.store.one<{ id: number }>('SELECT max(id) AS id FROM incidents')!.id

describe('an incident that somebody pages through and saves stays as it is', () => {
  const kinds: [what: string, preset: Preset, fill: (report: Report) => void][] = [
    [
      'with copies, a timetable and a signature',
      { category: 1, outcome: 14, type: 103 },
      (report) => {
        const ask = (id: number) => report.answers.ask(id)!
        ask(5201).chooseOnly([0, 2])
        ask(5211).write('2')
        ask(5211).addCopy()
        ask(5211).copies[0][0].write('Grey hood')
        ask(5221).choose(0)
        ask(5221).children[0].setDay(1, { startH: '09' })
        ask(5311).choose(1)
        report.signature = { image: 'data:image/png;base64,AAAA', date: '05/07/2026 13:50' }
        report.finish_date = '05-07-2026 23 50'
      },
    ],
    [
      'with a time in an answer, at several venues',
      { category: 2, outcome: 24, type: 203 },
      (report) => {
        report.answers.ask(5501)!.setDate({ dt: '05-07-2026', hrSelect: '13', minSelect: '40' })
        report.locationType = '4'
        report.location = { venueData: [1, 2] }
      },
    ],
    [
      'whose times nobody entered, at a place in words',
      { category: 3, outcome: 31, type: 301 },
      (report) => {
        report.answers.ask(5601)!.write('AQ12 XYZ')
        report.locationType = '5'
        report.location = { notes: 'Behind the mill' }
      },
    ],
    ['of which only the type is known', { category: 4, outcome: 41, type: 402 }, () => {}],
  ]

  it.each(kinds)('%s', async (_what, preset, fill) => {
    for (const date of ['05-07-2026 13 45', '05-12-2026 23 45']) {
      for (const zone of zones) {
        process.env.TZ = zone
        await inForm(preset, ({ report }) => {
          Object.assign(report, { report_title: 'At the gate', date })
          fill(report)
        })
        const id = newest()
        const before = stored(id)
        await inForm({ incident: id }, (form) => {
          expect(form.report.date).toBe(date)
          return pageThrough(form)
        })
        expect(stored(id)).toEqual(before)
      }
    }
  })

  it('also where the server mixes up numbers with texts, and lists with records or nothing', async () => {
    const [[, preset, fill]] = kinds
    await inForm(preset, ({ report }) => {
      report.report_title = '4711'
      fill(report)
    })
    const id = newest()
    const { report, ...before } = stored(id)
    const { dynamicQues, report_title, date } = report
    const url = address(constanObject.GET_EDIT_DETAIL, id)
    const { data } = await webRequestObject.postRequest<{ data: object }>('GET', url)
    service.refuseNext('editIncidentDetails', 200, { data: loosened(data) })
    await inForm({ incident: id }, pageThrough)
    expect(stored(id)).toMatchObject({ ...before, report: { dynamicQues, report_title, date } })
  })

  it('as the organisation had it from the beginning', async () => {
    const incidents = service.store.all<{ id: number }>(
      `SELECT max(id) AS id FROM incidents WHERE org_id = 655 AND status <> 4 AND sent IS NULL
       GROUP BY type_id, strftime('%m', date) BETWEEN '04' AND '09'`,
    )
    for (const [index, { id }] of incidents.entries()) {
      process.env.TZ = zones[index % zones.length]
      const { report, ...before } = stored(id)
      await inForm({ incident: id }, pageThrough)
      expect(stored(id)).toMatchObject(before)
    }
  })
})
