/*
 * Drives the events step inside a two-page report, checking both the links it keeps and where Next
 * leads. Every test begins with open(), which answers yes and waits for the calendar, because days
 * is empty until the events have loaded. The next() helper gives the first field of the page
 * reached: events means the step held people back, title that it let them go on.
 */
import { beforeEach, expect, it } from 'vitest'
import { fields } from '@/shared/questions/formFields'
import { notices } from '@/ui/notices'
import { viewport } from '@/ui/viewport'
import { openPages } from '../../../../tests/support/report/openPages'
import { cutOff, reconnect, service, signIn } from '../../../../tests/support/service'
import type { EventsStep } from './events.step'

beforeEach(() => signIn())

async function open() {
  const opened = await openPages<EventsStep>([[fields.events], [fields.title]])
  const { step, report } = opened
  step.say('yes')
  await expect.poll(() => step.events.state).toBe('there')
  return { ...opened, event: step.days[0].events[0], report }
}

const next = async ({ form }: Awaited<ReturnType<typeof open>>) => {
  await form.next()
  return form.page?.fields[0]
}

it('whoever says that it belongs to an event links one, and may take it off again', async () => {
  const opened = await open()
  const { step, event, report } = opened
  expect(await next(opened)).toBe(fields.events)
  expect(opened.form.banner).toEqual(['You have some form errors. Please check below.'])
  // The first call marks the id as busy before it awaits anything, so the second returns without a
  // request.
  await Promise.all([step.activte_(event), step.activte_(event)])
  expect([report.linkedEvents, step.isLinked(event)]).toEqual([[event.id], true])
  // Taking off a link needs only the event's id, so it works while another month is shown.
  step.turn(1)
  await step.deactivte_(event)
  expect([await next(opened), report.linkedEvents]).toEqual([fields.events, []])
  step.say('no')
  expect(await next(opened)).toBe(fields.title)
})

it('a link that the server refuses is no link, and a calendar that can’t be had holds nobody up', async () => {
  const opened = await open()
  const { step, event, report } = opened
  service.refuseNext('Link_the_events', 404, { error: 'This event is no longer in the calendar.' })
  await step.activte_(event)
  expect([report.linkedEvents, notices.at(-1)?.text]).toEqual([
    [],
    'This event is no longer in the calendar.',
  ])
  cutOff()
  // Turning loads anew, which fails offline; missing() then asks for no link although the answer
  // is still yes.
  step.turn(1)
  await expect.poll(() => step.events.state).toBe('failed')
  expect([step.days, await next(opened)]).toEqual([[], fields.title])
  await reconnect()
})

it('the calendar opens at the day of the incident, and lists one day on request', async () => {
  const { step, form, report } = await open()
  service.store.run(`INSERT INTO events (org_id, venue_id, title, start, end) VALUES
    (655, 1, 'Fire drill', '2027-02-05 10:00', '2027-02-05 10:30'),
    (655, 1, 'Late opening', '2027-02-11 18:00', '2027-02-11 22:00')`)
  report.date = '05-02-2027 09 30'
  form.show(fields.events)
  expect([step.day, step.span]).toEqual(['2027-02-05', 'February 2027'])
  await expect.poll(() => step.events.state).toBe('there')
  step.chosenDay = step.days[1].day
  expect(step.days.map(({ day }) => day)).toEqual([step.chosenDay])
  step.turn(-1)
  expect([step.span, step.chosenDay]).toEqual(['January 2027', undefined])
  viewport.wide = false
  // Entering returns from January to the incident's day. The week runs up to 12 February, which is
  // excluded, so the span ends on the 11th.
  step.enter()
  expect(step.span).toBe('5 Feb – 11 Feb')
  viewport.wide = true
})
