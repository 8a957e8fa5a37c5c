import type { ModuleRole } from '@/core/modules'
import { menuAdditions } from '@/shared/application/navigation/additions'
import type { OpenScreen, OpenSection } from '@/shared/application/navigation/screens'
import type { Tone } from '@/ui/tones'
import { counts } from './counts'

/** What people look into most, the first of them on their home page. */
const wanted: ModuleRole[] = [
  'incidentReport',
  'offender',
  'vehicle',
  'inMail',
  'working_hours',
  'newsManager',
  'documentsLibrary',
  'staff',
  'faqManager',
  'profile',
  'holiday',
  'absence',
]

/** Tells modules apart at a glance, by what they are about: trouble, people, news, time and things. */
const tones: Partial<Record<ModuleRole, Tone>> = {
  incidentReport: 'danger',
  offender: 'danger',
  alertNotification: 'danger',
  absence: 'danger',
  victimWitness: 'success',
  staff: 'success',
  profile: 'success',
  holiday: 'success',
  taskCheckLists: 'success',
  vehicle: 'info',
  inMail: 'info',
  working_hours: 'info',
  documentsLibrary: 'info',
  venuesManager: 'info',
  rota_management: 'accent',
  comms: 'accent',
  newsManager: 'accent',
  keyholder: 'accent',
  Equipment: 'warning',
  faqManager: 'warning',
  linksManager: 'warning',
}

export const toneOf = (role: ModuleRole): Tone => tones[role] ?? 'neutral'

export function mostWanted(sections: readonly OpenSection[]): OpenScreen[] {
  const screens = sections.flatMap(({ screens }) => screens)
  return wanted.flatMap((role) => screens.find((screen) => screen.role === role) ?? []).slice(0, 4)
}

/** What a tile says about a module, where there is more to say than what it is for. */
interface Figures {
  count?: number
  /** What the number counts. */
  note?: string
  /** Where that is listed, if it isn't all that the module has. */
  to?: string
}

export function figuresOf(role: ModuleRole): Figures {
  const { my_incidents_count, draftCount, offenders, vehicles } = counts
  const fresh = menuAdditions.counts[role]
  const total = { offender: offenders, vehicle: vehicles }[role as string]
  if (role === 'incidentReport') {
    if (my_incidents_count === undefined) return {}
    const note = draftCount ? `by you, and ${draftCount} in draft` : 'by you'
    const figures = { count: my_incidents_count, note }
    // Whoever has none of their own comes to read those of others.
    return my_incidents_count ? { ...figures, to: '/incidentView?type=myincident' } : figures
  }
  if (total !== undefined)
    return fresh ? { count: total, note: `${fresh.toLocaleString('en-GB')} new` } : { count: total }
  return fresh ? { count: fresh, note: 'new' } : {}
}
