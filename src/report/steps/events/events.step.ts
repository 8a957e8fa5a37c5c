import { address, constanObject } from '@/core/addresses'
import { listOf, same } from '@/core/compare'
import { readMoment } from '@/core/dates'
import type { Id } from '@/core/ids'
import { Loaded } from '@/core/loaded'
import { network } from '@/core/network'
import { webRequestObject } from '@/core/requests'
import { WebRequestType } from '@/core/requestTypes'
import { Sent } from '@/shared/forms/entries/entry'
import { fields } from '@/shared/questions/formFields'
import { addDays, addMonths, dayText, today, windowOf } from '@/shared/time/calendar/days'
import { tellFailure } from '@/ui/notices'
import { viewport } from '@/ui/viewport'
import type { YesNo } from '../../model/parts/people'
import { defineStep, ReportStep, type Missing } from '../contract'

export interface CalendarEvent {
  id: Id
  /** By the clock of the place, the day first: "2027-01-31 18:00". */
  startdate_cal: string
  title_cal?: string
  venue_name?: string
}

/** The events in the calendar to which the incident belongs. The server links them at once, each by itself. */
export class EventsStep extends ReportStep {
  readonly title = this.label('Does it belong to something in the calendar?')
  /** The calendar shows what is around this day. */
  day = today()
  /** Whose events alone are listed, if somebody chose a day. */
  chosenDay?: string
  readonly events = new Loaded((signal) => this.fetch(signal))
  /** Events about which the server has still to answer. */
  private busy: Id[] = []

  /** People look first for what was going on at the time. */
  override enter() {
    this.day = this.incidentDay
    this.chosenDay = undefined
    if (this.answer === 'yes') void this.events.refresh()
  }

  get incidentDay(): string {
    return readMoment(this.form.report.date)?.format('YYYY-MM-DD') ?? today()
  }

  get answer(): YesNo | undefined {
    return this.form.report.hasEvents
  }

  /** No leaves the links that were made. */
  say(answer: YesNo): void {
    this.form.report.hasEvents = answer
    this.form.banner = []
    if (answer === 'yes') void this.events.refresh()
  }

  /** A phone has no room for the days of a month. */
  get view() {
    return viewport.wide ? 'month' : 'week'
  }

  /** A phone's week begins with the day itself, so that the day of the incident comes first. */
  private get window() {
    return this.view === 'month'
      ? windowOf('month', this.day)
      : { first: this.day, after: addDays(this.day, 7) }
  }

  get span(): string {
    if (this.view === 'month') return dayText(this.day, 'MMMM YYYY')
    const { first, after } = this.window
    return `${dayText(first, 'D MMM')} – ${dayText(addDays(after, -1), 'D MMM')}`
  }

  turn(direction: 1 | -1): void {
    this.day = this.view === 'month' ? addMonths(this.day, direction) : addDays(this.day, 7 * direction)
    this.chosenDay = undefined
    void this.events.refresh()
  }

  private async fetch(signal: AbortSignal): Promise<CalendarEvent[]> {
    const { first, after } = this.window
    const url = address(constanObject.getevents, first, after)
    const options = { signal }
    const { data } = await webRequestObject.postRequest<{ data: CalendarEvent[] }>(
      'POST',
      url,
      null,
      WebRequestType.getevents,
      options,
    )
    return listOf(data).filter((event) => this.day_(event) !== after)
  }

  /** The day of an event. */
  day_({ startdate_cal }: CalendarEvent): string {
    return startdate_cal.split(' ')[0]
  }

  /** What is listed, by its days. */
  get days(): { day: string; events: CalendarEvent[] }[] {
    const events = this.events.state === 'failed' ? [] : (this.events.value ?? [])
    const days = [...new Set(events.map((event) => this.day_(event)))]
    return days
      .filter((day) => !this.chosenDay || day === this.chosenDay)
      .map((day) => ({ day, events: events.filter((event) => this.day_(event) === day) }))
  }

  get linked(): Id[] {
    return this.form.report.linkedEvents
  }

  isLinked = ({ id }: CalendarEvent) => this.linked.some((one) => same(one, id))
  isBusy = ({ id }: CalendarEvent) => this.busy.includes(id)

  activte_(event: CalendarEvent): Promise<void> {
    return this.change(event, constanObject.Link_the_events, WebRequestType.Link_the_events, [event.id])
  }

  deactivte_(event: CalendarEvent): Promise<void> {
    return this.change(event, constanObject.unLink_the_events, WebRequestType.unLink_the_events, [])
  }

  /** The report arrives later and joins them by its own id. */
  private async change(event: CalendarEvent, url: string, requestType: number, now: Id[]): Promise<void> {
    const { id } = event
    if (this.isBusy(event)) return
    this.busy.push(id)
    const { report } = this.form
    try {
      await webRequestObject.postRequest(
        'POST',
        address(url, report.incidentTempId, id),
        Sent.once(),
        requestType,
      )
      report.linkedEvents = [...report.linkedEvents.filter((one) => !same(one, id)), ...now]
      this.form.banner = []
    } catch (failure) {
      tellFailure(failure)
    } finally {
      this.busy = this.busy.filter((one) => one !== id)
    }
  }

  /** Nobody waits for a calendar that can't be had. */
  override missing(): Missing {
    const canLink = network.online && this.events.state !== 'failed'
    if (this.answer !== 'yes' || this.linked.length || !canLink) return {}
    return {
      events: 'Please link an event, or answer No.',
      banner: 'You have some form errors. Please check below.',
    }
  }
}

export default defineStep({
  field: fields.events,
  step: EventsStep,
  view: () => import('./EventsStep.vue'),
})
