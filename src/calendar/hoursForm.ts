import { same } from '@/core/compare'
import { shownDate } from '@/core/dates'
import type { Id } from '@/core/ids'
import { dayText, weekdayOf } from '@/shared/time/calendar/days'
import { Entry, type Sent } from '@/shared/forms/entries/entry'
import { nameOf, type Person } from '@/shared/directory/pickers/staffByLevel'
import type { SavedForm } from '@/ui/SavingDialog.vue'
import type { CalendarEvent } from './entries'
import { calendarService, type Venue } from './requests'
import type { StaffCalendar } from './staffCalendar'

interface Time {
  /** "2027-01-31" */
  day: string
  hour: string
  minute: string
}

export const hours = Array.from({ length: 25 }, (_, hour) => String(hour).padStart(2, '0'))
export const minutes = ['00', '15', '30', '45']

const none = (): Time => ({ day: '', hour: '', minute: '' })

function timeOf(text: string): Time {
  const [hour, minute] = text.slice(11, 16).split(':')
  return { day: text.slice(0, 10), hour, minute }
}

/** A quarter of an hour later; the last one of a day ends with it. */
function quarterAfter({ day, hour, minute }: Time): Time {
  const next = minutes[minutes.indexOf(minute) + 1]
  return next ? { day, hour, minute: next } : { day, hour: hours[Number(hour) + 1], minute: '00' }
}

/** Hours in which somebody works: on certain days, or in their default week. */
interface Written {
  person: Person
  from: Time
  to: Time
  weekday: string
  venue: Id
}

export class HoursForm extends Entry<Written> implements SavedForm {
  readonly title = 'Edit Working Hours session'
  readonly success = 'The working hours are saved.'
  readonly unsaved = 'The working hours were not saved.'
  readonly farewell = 'The working hours are deleted.'
  from = none()
  to = none()
  /** Who works; on show behind the form. */
  person: Person
  /** "Mon" to "Sun"; for the default week. */
  weekday = ''
  venue: Id = ''
  /** Somebody touched a field. */
  touched = false
  protected override readonly inseparable: (keyof Written)[][] = [['from', 'to']]
  readonly about: string

  constructor(
    readonly calendar: StaffCalendar,
    /** The hours to change. */
    readonly entry?: CalendarEvent,
    /** The free time that somebody pressed, to begin with. */
    free?: string,
  ) {
    super()
    if (free) {
      this.from = timeOf(free)
      this.to = quarterAfter(this.from)
    } else if (entry) {
      this.from = timeOf(entry.start)
      // There is no 23:59 to choose: it means that the day is over.
      this.to = timeOf((entry.end ?? entry.start).replace('23:59', '24:00'))
    }
    if (this.from.day) this.weekday = weekdayOf(this.from.day)
    const [marked, another] = calendar.chosenVenues
    this.venue = entry?.venue_id ?? (another ? '' : (marked?.id ?? ''))
    this.person = calendar.person
    // The default week has other dates each week.
    const begun = free && (this.usual ? `${this.weekday} ${free.slice(11)}` : free)
    this.about = `hours ${calendar.person.id_usr} ${this.usual} ${entry?.id ?? begun ?? 'new'}`
  }

  /** The hours belong to the default week. */
  get usual(): boolean {
    return this.entry ? this.entry.classname === 'default' : this.calendar.usual
  }

  /** Where somebody works. Whoever is chosen instead may not work at the same venue. */
  get place(): Venue | undefined {
    const { calendar, entry, venue } = this
    const known = calendar.venues.find(({ id }) => same(id, venue))
    return known ?? (entry && { id: venue, name: entry.title })
  }

  get changes(): boolean {
    return !!this.entry
  }

  get removed(): string | undefined {
    if (!this.entry) return undefined
    const { start, end = start } = this.entry
    const day = this.usual ? `every ${weekdayOf(start.slice(0, 10))}` : `on ${shownDate(start)}`
    return `the working hours of ${nameOf(this.person)} ${day} from ${start.slice(11, 16)} to ${end.slice(11, 16)}`
  }

  get ready(): boolean {
    return !this.entry || this.touched || this.begun
  }

  get written(): Written {
    const { person, from, to, weekday, venue } = this
    return { person, from, to, weekday, venue }
  }
  set written(written: Written) {
    Object.assign(this, written)
    void this.calendar.turnTo(written.person)
  }

  override show(): Promise<void> {
    return this.open(!!this.entry)
  }

  choosePerson(person: Person): Promise<void> {
    this.person = person
    return this.calendar.turnTo(person)
  }

  /** New hours are for whoever is on show, which is nothing that somebody wrote here. What is on its way stays as it is. */
  follow(person: Person): void {
    if (this.busy) return
    this.person = person
    if (this.known && !this.mayHaveArrived) this.accept({ ...this.known, person })
  }

  protected override renew(): unknown {
    return this.calendar.feed.renew()
  }

  protected override readonly incomplete = 'Please answer all fields'

  protected override get problems() {
    const { from, to, usual, weekday, place } = this
    const days = usual ? [weekday] : [from.day, to.day]
    const isWhole = [place, ...days, from.hour, from.minute, to.hour, to.minute].every(Boolean)
    return { Question: isWhole ? undefined : this.incomplete }
  }

  async save(): Promise<boolean> {
    if (this.busy || !this.check()) return false
    const { usual, weekday, entry, place } = this
    const hoursOf = ({ person, from, to }: Written) => ({
      staff: person.id_usr,
      start: this.sent(from),
      end: this.sent(to),
    })
    const send = (sent: Sent) => {
      if (entry) {
        const changed = this.asChanged(hoursOf, [['start', 'end']])
        if (usual) return calendarService.changeDefault(entry.id, changed, sent)
        return calendarService.change(entry.wrk_id!, changed, sent)
      }
      const hours = hoursOf(this.written)
      if (usual) return calendarService.createDefault(hours, place!.id, weekday, sent)
      return calendarService.create(hours, place!.id, sent)
    }
    return this.finish(send)
  }

  async remove(): Promise<boolean> {
    const { id, wrk_id, user_id } = this.entry!
    return this.finish(() =>
      this.usual ? calendarService.removeDefault(id) : calendarService.remove(wrk_id!, user_id!),
    )
  }

  private async finish(work: (sent: Sent) => Promise<unknown>): Promise<boolean> {
    if (this.busy) return false
    await this.submit(work)
    // The form comes back to somebody who went on to another calendar.
    if (this.refusal) await this.calendar.turnTo(this.person)
    return !this.refusal
  }

  /** The server takes days as they were given, or as a date picker writes them. */
  private sent({ day, hour, minute }: Time): string {
    if (this.usual) return `${hour}:${minute}:00`
    const isGiven = JSON.stringify(this.known ?? this.written).includes(`"${day}"`)
    return `${isGiven ? day : dayText(day, 'DD-MM-YYYY')} ${hour}:${minute}`
  }
}
