import { same } from '@/core/compare'
import type { Id } from '@/core/ids'
import { Latest } from '@/core/latest'
import { venueList, type StoredVenue } from '@/shared/device/lists/lists'
import type { JobRole, RotaArea, RotaShift, RotaStaff } from '@/shared/time/rota/records'
import { exchanged } from '@/shared/forms/aside'
import { Entry, type Sent } from '@/shared/forms/entries/entry'
import type { Problems } from '@/shared/forms/form'
import { tellFailure } from '@/ui/notices'
import type { GridShift } from './grid'
import { moments, rotaService } from './requests'

/** What somebody enters besides the times. */
type Details = Pick<
  RotaShift,
  | 'shift_break_time_ssi'
  | 'shift_notes_ssi'
  | 'shift_location_ssi'
  | 'shift_venue_area_ssi'
  | 'shift_job_role_ssi'
>

type Dependent = 'shift_job_role_ssi' | 'shift_venue_area_ssi'

type DutyFields = Details &
  Pick<RotaShift, 'shift_staff_id'> &
  ReturnType<typeof moments> & {
    /** Of a default shift. */
    shift_week_day?: string
  }

/** Somebody else's start with one's own end would be nobody's shift, and a cell of the grid is one place. */
const together: (keyof DutyFields)[][] = [
  ['shift_start_time_ssi', 'shift_end_time_ssi'],
  ['shift_location_ssi', 'shift_venue_area_ssi'],
  ['shift_staff_id', 'day', 'shift_week_day'],
]

/** Another member may not have the role that a colleague chose meanwhile. A role alone says nothing of who works. */
const withMember: typeof together = [...together, ['shift_staff_id', 'shift_job_role_ssi']]

interface Written {
  staff?: RotaStaff
  day?: string
  start: string
  end: string
  event: Details
}

/** When, where and as what somebody works: what the forms of a shift and of a default shift have in common. */
export abstract class DutyForm<Shift extends GridShift = GridShift> extends Entry<Written> {
  protected override readonly inseparable: (keyof Written)[][] = [
    ['start', 'end'],
    ['staff', 'day'],
  ]
  abstract readonly title: string
  abstract readonly button: string
  /** Whether the member and the day are to be chosen here. */
  abstract readonly showHiddenFields: boolean
  /** HH:MM */
  start: string
  /** The end of the day is 24:00. */
  end: string
  event: Details
  venues: StoredVenue[] = []
  areas: RotaArea[] = []
  /** The roles that the member can have. */
  jobRole: JobRole[] = []
  private wholeJobRole: JobRole[] = []
  /** What is about to follow another member or venue. */
  private readonly settling: Partial<Record<Dependent, Promise<void>>> = {}
  private readonly areaLoads = new Latest()
  private readonly roleLoads = new Latest()

  constructor(
    public staff?: RotaStaff,
    readonly changed?: Shift,
  ) {
    super()
    // Clock texts are cut, never converted.
    const time = (text = '') => text.split(' ').at(-1)!.slice(0, 5)
    this.start = time(changed?.shift_start_date_time_ssi)
    this.end = time(changed?.shift_end_date_time_ssi).replace('00:00', '24:00')
    this.event = {
      shift_break_time_ssi: changed?.shift_break_time_ssi ?? '',
      shift_notes_ssi: changed?.shift_notes_ssi ?? '',
      shift_location_ssi: changed?.shift_location_ssi || undefined,
      shift_venue_area_ssi: changed?.shift_venue_area_ssi || undefined,
      shift_job_role_ssi: changed?.shift_job_role_ssi || undefined,
    }
  }

  get written(): Written {
    const { staff, chosenDay: day, start, end, event } = this
    return { staff, day, start, end, event }
  }
  set written({ day, ...written }: Written) {
    Object.assign(this, written, { chosenDay: day })
  }

  /** Gets what can be chosen, too. */
  override async show(): Promise<void> {
    await this.open(!!this.changed)
    const { shift_location_ssi: venue, shift_job_role_ssi: role } = this.event
    await Promise.all([
      this.told(async () => (this.venues = byName(await venueList.get()))),
      role && this.told(async () => (this.wholeJobRole = await rotaService.roles(undefined, this.signal))),
      // Somebody may have chosen before the device answered: another load would end the one that saving waits for.
      venue && (this.settling.shift_venue_area_ssi ?? this.loadAreas(venue)),
      this.staff && (this.settling.shift_job_role_ssi ?? this.loadRoles(this.staff)),
    ])
  }

  /** The date or weekday, as somebody chose it. */
  protected abstract chosenDay?: string

  get location(): StoredVenue | undefined {
    return this.venues.find(({ id }) => same(id, this.event.shift_location_ssi))
  }
  get SWASArea(): RotaArea | undefined {
    return this.areas.find(({ id_vna }) => same(id_vna, this.event.shift_venue_area_ssi))
  }
  get role(): JobRole | undefined {
    const isChosen = ({ id_rlp }: JobRole) => same(id_rlp, this.event.shift_job_role_ssi)
    return this.jobRole.find(isChosen) ?? this.wholeJobRole.find(isChosen)
  }

  /** Somebody else may not have the role that was chosen. */
  staffChange(staff?: RotaStaff): Promise<void> {
    const answers = [this.staff?.id_usr, staff?.id_usr] as const
    this.staff = staff
    this.jobRole = []
    return this.exchange('shift_job_role_ssi', answers, async () => {
      if (staff) await this.loadRoles(staff)
      return same(this.staff?.id_usr, staff?.id_usr) && this.jobRole.map(({ id_rlp }) => id_rlp)
    })
  }

  /** Another venue may have other areas. */
  locationChange(venue?: StoredVenue): Promise<void> {
    const answers = [this.event.shift_location_ssi, venue?.id] as const
    this.event.shift_location_ssi = venue?.id
    this.areas = []
    return this.exchange('shift_venue_area_ssi', answers, async () => {
      if (venue) await this.loadAreas(venue.id)
      return same(this.event.shift_location_ssi, venue?.id) && this.areas.map(({ id_vna }) => id_vna)
    })
  }

  /** What was chosen there comes back; otherwise what is still on offer stays chosen, as soon as that is known. */
  private exchange(
    name: Dependent,
    answers: readonly [before: unknown, now: unknown],
    offered: () => Promise<Id[] | false>,
  ): Promise<void> {
    const { event } = this
    const { [name]: chosen } = event
    const earlier = exchanged(this.aside, name, answers, { chosen })?.chosen
    event[name] = earlier
    const settle = async () => {
      const ids = await offered()
      if (ids && !earlier && !event[name] && ids.some((id) => same(id, chosen))) event[name] = chosen
    }
    return (this.settling[name] = settle())
  }

  private loadAreas(venue: Id): Promise<void> {
    return this.told(async () => {
      this.areas = await this.areaLoads.run((signal) => rotaService.areas(venue, signal))
    })
  }
  private loadRoles({ id_usr }: RotaStaff): Promise<void> {
    return this.told(async () => {
      this.jobRole = await this.roleLoads.run((signal) => rotaService.roles(id_usr, signal))
    })
  }
  private async told(work: () => Promise<unknown>): Promise<void> {
    await work().catch(tellFailure)
  }

  /** Whether it was saved; if not, the form says why. */
  async save(): Promise<boolean> {
    if (!this.check() || this.busy) return false
    await this.submit(async (sent) => {
      await Promise.all(Object.values(this.settling))
      this.keepAsSent()
      await this.store(sent)
    })
    return !this.refusal
  }

  protected override get problems(): Problems {
    return {
      staff: this.staff ? undefined : 'Choose who works.',
      start: this.start ? undefined : 'Enter when the shift starts.',
      end: this.end ? undefined : 'Enter when the shift ends.',
    }
  }
  protected abstract store(sent: Sent): Promise<void>

  /** What is sent of it; of a duty that is there already also what was changed. */
  protected get fields(): object {
    const fieldsOf = (written: Written) => this.fieldsOf(written)
    if (!this.changed) return fieldsOf(this.written)
    const isGiven = !same(this.staff!.id_usr, this.changed.shift_staff_id)
    return this.asChanged(fieldsOf, isGiven ? withMember : together)
  }

  /** What somebody didn't choose is left out; what they took away from a duty is sent empty. */
  protected fieldsOf({ staff, start, end, event }: Written): DutyFields {
    const given = Object.entries(event).filter(([, value]) => this.changed || value !== undefined)
    return {
      ...(Object.fromEntries(given) as Details),
      shift_staff_id: staff!.id_usr,
      // Clocks know no 24:00.
      ...moments(this.date, `${start}:00`, `${end.replace('24:00', '00:00')}:00`),
    }
  }

  /** The day of its moments, as it is sent. */
  protected abstract get date(): string
}

const byName = (venues: StoredVenue[]) =>
  [...venues].sort((one, other) => one.venue_name.localeCompare(other.venue_name))
