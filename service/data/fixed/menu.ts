/*
 * Supplies the words of the menus and decides who may open the home pages. The names are keyed by
 * the numbers of sections, modules and home pages, which come from the application itself, so both
 * sides agree on them. A menu is put together from a section's name and the modules listed under
 * the same number. Rights to home pages aren't stored with a level but derived from its code for
 * incident reports.
 */
import { homePages, modules, sections } from '../../../src/core/modules'
import { allows } from '../../../src/core/permissions'
import { NO_ACCESS } from './levels'
import { GUIDES } from './sectionPages'

/**
 * `GUIDES` shares this object with the sections of the application, so its number must differ from
 * all of theirs, or one name would replace the other. It has no entry in `moduleNames`, and
 * neither do 'Home' and 'Reporting', so a lookup there gives undefined for them.
 */
export const sectionNames = {
  [sections.dashboard]: 'Home',
  [sections.reporting]: 'Reporting',
  [sections.employment]: 'Employment',
  [sections.resources]: 'Resources',
  [sections.commsTask]: 'Comms & tasks',
  [sections.security]: 'Security',
  [GUIDES]: 'Site guides',
}

/** The modules of each section with their hints. */
export const moduleNames: Record<number, Record<number, [name: string, hint: string]>> = {
  [sections.security]: {
    [modules.incidentReport]: ['Incident reports', 'Write and read reports of what happened.'],
    [modules.offender]: ['Offenders', 'People who are banned, known or wanted.'],
    [modules.vehicle]: ['Vehicles', 'Number plates that were seen, and who they belong to.'],
    [modules.victimWitness]: ['Victims & witnesses', 'People who were affected, and people who saw it.'],
  },
  [sections.commsTask]: {
    [modules.inMail]: ['In-mail', 'Messages between members of staff.'],
    [modules.alertNotification]: ['Alerts', 'What everybody on site should know now.'],
    [modules.taskCheckLists]: ['Tasks & checklists', 'What has to be done, by whom and by when.'],
    [modules.comms]: ['Comms notes', 'Calls, visits and letters about a record.'],
    [modules.conferenceBridge]: ['Conference bridge', 'Calls with many people at once.'],
    [modules.messages]: ['Messages', 'All messages in one place.'],
  },
  [sections.employment]: {
    [modules.profile]: ['My profile', 'Your own details and settings.'],
    [modules.staff]: ['Staff', 'Who works here and how to reach them.'],
    [modules.venuesManager]: ['Venues', 'All sites with their addresses.'],
    [modules.keyholder]: ['Keyholders', 'Who to call when a door has to be opened.'],
    [modules.working_hours]: ['Calendar', 'When you work, and when you are away.'],
    [modules.work]: ['Working hours', 'When you are on duty.'],
    [modules.rota_management]: ['Rota', 'Who works when.'],
    [modules.holiday]: ['Holidays & Leave', 'Days off, and what became of each request.'],
    [modules.absence]: ['Absence / Sickness', 'Days on which you were ill or away.'],
    [modules.appointment]: ['Appointments', 'Visits to the first-aid room.'],
    [modules.patients_]: ['Patients', 'People who were looked after in the first-aid room.'],
    [modules.Equipment]: ['Equipment', 'Radios, cameras and keys.'],
  },
  [sections.resources]: {
    [modules.documentsLibrary]: ['Documents', 'Instructions and forms.'],
    [modules.newsManager]: ['News', 'What is new in the group.'],
    [modules.faqManager]: ['FAQs', 'Questions that come up again and again.'],
    [modules.linksManager]: ['Links', 'Useful pages elsewhere.'],
    [modules.videoGalleryManager]: ['Videos', 'Short films for training.'],
  },
}

/**
 * A name here doesn't open a page: 'Activity by location' and 'Activity calendar' are listed, yet
 * `homePageRights` gives nobody access to them.
 */
export const homePageNames: Record<number, string> = {
  [homePages.locationTracking]: 'Location tracking',
  [homePages.widgets]: 'Dashboards',
  [homePages.myActivityWall]: 'My activity',
  [homePages.locationActivity]: 'Activity by location',
  [homePages.activityCalendar]: 'Activity calendar',
  [homePages.activityWall]: 'Activity wall',
  [homePages.dashboard]: 'Overview',
}

/** Home pages are open to whoever may look at what they tell of, which are the incidents. */
export function homePageRights(permissions: Record<string, number>): Record<number, number> {
  // The code for the module as a whole. A separate code for one part, such as the officer's for
  // part 3, isn't looked at, so it changes nothing about the home pages.
  const reports = permissions[modules.incidentReport]
  // Hands on the code itself instead of a plain yes, so a home page carries the same right as the
  // reports. With a code of 3 that allows viewing but not editing, `widgets` gets 3, while
  // `locationTracking`, which also asks for editing, gets `NO_ACCESS`, 4. `dashboard` doesn't
  // depend on this and stays at 1.
  const reader = allows(reports, 'view') ? reports : NO_ACCESS
  return {
    [homePages.locationTracking]: allows(reports, 'edit') ? reader : NO_ACCESS,
    [homePages.widgets]: reader,
    [homePages.myActivityWall]: reader,
    [homePages.locationActivity]: NO_ACCESS,
    [homePages.activityCalendar]: NO_ACCESS,
    [homePages.activityWall]: reader,
    [homePages.dashboard]: 1,
  }
}
