import { watch } from 'vue'
import { listOf, same } from '@/core/compare'
import type { Id } from '@/core/ids'
import { keys } from '@/core/keys'
import { Latest } from '@/core/latest'
import { Loaded } from '@/core/loaded'
import { isInstalled, moduleName } from '@/core/menus'
import type { ModuleRole } from '@/core/modules'
import { network } from '@/core/network'
import { can } from '@/core/rights'
import { Screen } from '@/core/screen'
import type { CalendarEntry } from '@/shared/time/calendar/CalendarView.vue'
import {
  addDays,
  addMonths,
  dayText,
  isDay,
  periodText,
  secondsOf,
  today,
  windowOf,
  type View,
  type Window,
} from '@/shared/time/calendar/days'
import { staffUtilService } from '@/shared/directory/staff'
import { incidentConfiguration } from '@/shared/device/lists/lists'
import { ownPerson, StaffByLevel, type Person } from '@/shared/directory/pickers/staffByLevel'
import { isOwn, mayOpen } from '@/shared/time/timeOff/rights'
import { tellFailure } from '@/ui/notices'
import { viewport } from '@/ui/viewport'
import type { Mode } from './addition'
import { coloured, moduleOf, shown, type CalendarEvent } from './entries'
import { calendarService, type Feed, type Venue } from './requests'

/** What a calendar shows, by the names of the switches that the server takes. */
const categories = {
  wh: { role: 'work', count: 'count_workinghours' },
  ho: { role: 'holiday', count: 'count_holidays' },
  ab: { role: 'absence', count: 'count_absence1' },
  inci: { role: 'incidentReport', count: 'inci' },
  noti: { role: 'alertNotification', count: 'count_notification' },
} as const satisfies Record<string, { role: ModuleRole; count: string }>

export type Category = keyof typeof categories

const all = Object.keys(categories) as Category[]
const optional: Mode[] = ['work', 'holiday', 'absence']

/** Whether the user reads a module; those who only add to it, or have limited access, don't. */
const reads = (role: ModuleRole) =>
  // Alerts come with the application, not as a module that an organisation may lack.
  (role === 'alertNotification' || isInstalled(role)) && can(role, 'open') && can(role, 'view')

interface Address {
  staff?: string
  view?: View
  day?: string
}

/** Somebody's calendar: when they work and are away, what they reported and what they were told. */
export class StaffCalendar extends Screen {
  view: View = usualView()
  day = today()
  /** It shows the week that is the same every time, not a certain one. */
  usual = false
  /** The categories that are to be seen. */
  shown = [...all]
  person = ownPerson()
  readonly staff = new StaffByLevel()
  readonly places = new Loaded<Venue[]>(async (signal) =>
    coloured(await calendarService.venues(this.person.id_usr, signal)),
  )
  /** The venues that somebody marked, for new working hours. */
  chosenVenues: Venue[] = []
  readonly feed = new Loaded<Feed>((signal) => this.load(signal))
  /** Of what the calendar itself showed last: the default week has none. */
  private counts: Feed['count']
  private readonly people = new Latest()
  /** Whom somebody picked by their number, until their name is there. */
  finding?: Id
  /** Where the days end that the server is asked for. */
  private end = ''

  /** Begins with the user's own calendar, or with what an address says. */
  async open({ staff, view, day = '' }: Address = {}): Promise<void> {
    if (view && ['day', 'week', 'month'].includes(view)) this.view = view
    if (isDay(day)) this.day = day
    // The form for incidents wants it; the calendar goes on without.
    incidentConfiguration.get().catch(() => {})
    this.until(
      watch(
        () => network.online,
        (online) => online && void this.tryAgain(),
      ),
    )
    const opening = this.staff.open()
    const named = staff && (await this.find(staff).catch(tellFailure))
    if (named) this.person = named
    keys.set('selected_staff', this.person.id_usr)
    await Promise.all([opening, this.draw()])
  }

  /** What the address says of the calendar, so that a reload finds it as it is. */
  get address(): Address {
    const { person, view, day, usual } = this
    return {
      staff: isOwn(person.id_usr) ? undefined : String(person.id_usr),
      view: usual || view === usualView() ? undefined : view,
      day: usual || day === today() ? undefined : day,
    }
  }

  /** Where the person on show works. */
  get venues(): Venue[] {
    return (this.places.state !== 'failed' && this.places.value) || []
  }

  get window(): Window {
    return windowOf(this.usual ? 'week' : this.view, this.day)
  }

  get title(): string {
    const { first, after } = this.window
    if (this.view === 'month') return dayText(this.day, 'MMMM YYYY')
    if (this.view === 'day') return dayText(this.day, 'ddd D MMMM YYYY')
    return periodText(first, addDays(after, -1))
  }

  get entries(): CalendarEntry<CalendarEvent>[] {
    if (this.feed.state === 'failed') return []
    return listOf(this.feed.value?.data).map((event) => shown(event, this.venues, this.opens(event)))
  }

  /** The categories that somebody may switch, with how much there is in each. */
  get tabs() {
    const count = this.feed.state === 'failed' ? undefined : this.counts
    const tabs = all
      .filter((name) => reads(categories[name].role))
      .map((name) => ({
        name,
        label: moduleName(categories[name].role),
        count: count?.[categories[name].count],
      }))
    return { count: count?.count_All, tabs }
  }

  get showsAll(): boolean {
    return this.shown.length === all.length
  }

  /** Whether there is anything that the user could add to a calendar, be it only their own. */
  get mayAdd(): boolean {
    return optional.some((role) => can(role, 'edit')) && optional.some(isInstalled)
  }

  /** What the user may add to the calendar on show. */
  get additions(): Mode[] {
    return optional
      .filter((role) => role === 'work' || !this.usual)
      .filter((role) => isInstalled(role) && mayOpen(role, this.person.id_usr))
  }

  /** Where there is no such module at all, the form says so. */
  get mayAddHere(): boolean {
    const mayAny = optional.some((role) => mayOpen(role, this.person.id_usr))
    return this.additions.length > 0 || (mayAny && !optional.some(isInstalled))
  }

  get mayPlanWeeks(): boolean {
    return can('work', 'edit') && isInstalled('work') && this.shown.includes('wh')
  }

  opens({ typ, user_id }: CalendarEvent): boolean {
    const role = moduleOf[typ]
    return !!role && mayOpen(role, user_id)
  }

  /** Switches a category, or with none shows all. It ends the look at the default week. */
  async toggle(category?: Category): Promise<void> {
    if (!category) this.shown = [...all]
    else if (this.shown.includes(category)) this.shown = this.shown.filter((name) => name !== category)
    else this.shown = [...this.shown, category]
    if (this.usual) await this.showUsual(false)
    else await this.refresh()
  }

  async showUsual(usual: boolean): Promise<void> {
    this.usual = usual
    this.view = usual ? 'week' : usualView()
    this.day = today()
    this.feed.value = undefined
    await this.draw()
  }

  async show(view: View, day = this.day): Promise<void> {
    Object.assign(this, { view, day })
    await this.draw()
  }

  async turn(steps: 1 | -1): Promise<void> {
    if (this.view === 'month') this.day = addMonths(`${this.day.slice(0, 8)}01`, steps)
    else this.day = addDays(this.day, this.view === 'week' ? 7 * steps : steps)
    await this.draw()
  }

  /** Shows the calendar of whoever was chosen in a form. */
  async showPerson(id: Id): Promise<void> {
    if (same(id, this.person.id_usr)) return this.stopFinding()
    this.finding = id
    const person = await this.find(id).finally(() => (this.finding = undefined))
    if (person) await this.choosePerson(person)
  }

  private stopFinding(): void {
    this.people.stop()
    this.finding = undefined
  }

  private async find(id: Id): Promise<Person | undefined> {
    return (await this.people.run(() => staffUtilService.getStaffsById([id])))[0]
  }

  async choosePerson(person: Person): Promise<void> {
    this.stopFinding()
    this.person = person
    keys.set('selected_staff', person.id_usr)
    this.chosenVenues = []
    this.feed.value = this.places.value = this.counts = undefined
    await Promise.all([this.places.refresh(), this.refresh()])
  }

  /** Shows somebody's calendar, if it isn't on show. */
  async turnTo(person: Person): Promise<void> {
    if (!same(person.id_usr, this.person.id_usr)) await this.choosePerson(person)
  }

  /** Asks for everything that the days on show want. */
  async draw(): Promise<void> {
    const { first, after } = this.window
    // The server takes a day that ends as it begins for the whole of it.
    await Promise.all([this.places.refresh(), this.refresh(this.view === 'day' ? first : after)])
  }

  /** What could not be had without a network comes with it. */
  private async tryAgain(): Promise<void> {
    if ([this.feed, this.places].some(({ state }) => state === 'failed')) await this.draw()
  }

  /** Asks anew for what is on show. */
  async refresh(end = this.window.after): Promise<void> {
    this.end = end
    await this.feed.refresh()
  }

  private async load(signal: AbortSignal): Promise<Feed> {
    const staff = this.person.id_usr
    if (this.usual) return calendarService.defaultWeek(staff, this.window, signal)
    const wishes = {
      userid: staff,
      starttime: secondsOf(this.window.first),
      endtime: secondsOf(this.end),
      working_hour: Number(reads('work')),
      holidays: Number(reads('holiday')),
      absence: Number(reads('absence')),
      notification: 1,
      incident_report: Number(reads('incidentReport')),
      ...Object.fromEntries(all.map((name) => [name, Number(this.shown.includes(name))])),
      venues: '',
      venueColourList: this.places.value ?? '',
    }
    const feed = await calendarService.entries(wishes, signal)
    this.counts = feed.count
    return feed
  }
}

/** A phone has no room for seven days side by side. */
const usualView = (): View => (viewport.wide ? 'week' : 'day')
