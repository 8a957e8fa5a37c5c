/*
 * Keeps what differs between the two organisations: modules, first page, switches, the form for
 * civil recovery and the call for help. Each has one complete object, and `settings` finds it by
 * the id of the organisation. The second takes over the server switches of the first and changes
 * one, so the first has to be defined before it. Categories, outcomes, types and levels are named
 * through their own tables, so a new number there carries over to here.
 */
import { homePages, modules } from '../../../src/core/modules'
import { PELLMOOR, TARNBROOK } from '../organisation'
import { categoryIds, outcomeIds, typeIds } from './classification'
import { levels } from './levels'

/** What an organisation chose for itself. */
export interface Settings {
  /** Modules that it doesn't have. */
  missing: number[]
  /** The page that opens first. */
  home: number
  /** What is listed in grids: incidents, or staff and venues. */
  grids: { incidents: boolean; directories: boolean }
  quickAdd: boolean
  locationComments: boolean
  /** Whether new tasks must be about an incident. */
  tasksNeedIncident: boolean
  /** Switches of the server, sent with the configuration. */
  flags: Record<string, boolean>
  /** Switches of the remote flag service that are on. */
  remoteFlags: string[]
  /**
   * Typed loosely because the organisations don't have the same keys. Code that reads it must
   * expect some to be absent: `defaultReductionValue`, for instance, is set for only one of them.
   */
  civilRecovery: Record<string, unknown>
  /**
   * The ids in here have to fit together as in the classification: the outcome must belong to the
   * category, and the type must be one that the outcome may end. The SOS report of the first
   * organisation has category 1, outcome 16 and type 103, and `notKnownYet` does list
   * `antiSocialBehaviour`.
   */
  sos: {
    sos_details: string
    sos_details_cot: Record<string, unknown>[]
    /** The reports that a call for help may become. */
    slider_sos_incident: {
      /**
       * Differs between the organisations as well, 1 for the first and 2 for the second.
       */
      sos_inc_id: number
      name: string
      catid: number
      outcomeId: number
      /**
       * Id of the incident type, from `typeIds`. In the lists of choices a field of this name is
       * the row's own number instead.
       */
      id_it: number
    }[]
  }
}

/**
 * An empty `missing` means that no module is left out. Switches that are off are still written as
 * false, so the configuration names them, and the second organisation inherits them. In the call
 * for help, 'Something else' has 0 as outcome and type, which no real one uses, and 'Somebody is
 * hurt' has no `options` at all, so readers can't rely on that field.
 */
const pellmoor: Settings = {
  missing: [],
  home: homePages.dashboard,
  grids: { incidents: true, directories: false },
  quickAdd: true,
  locationComments: true,
  tasksNeedIncident: false,
  flags: {
    'adaptive-search-filter-edit': true,
    'map-layer-toggles': false,
    'county-boundaries': true,
    'cross-match-dashboard': true,
  },
  remoteFlags: [
    'web-monitoring',
    'incident-detail-add-note',
    'map-infowindow-sitename',
    'poi-location-name',
    'enable-type-outcome-edit-mode',
    'allow-click-through-on-dashboard',
    'display-custom-comm-dropdown-on-incident-detail-page',
    'disable-restricted-venues-in-dropdown',
  ],
  civilRecovery: {
    advancedCivilRecoveryForm: false,
    civilRecoveryAllowedBasedOnAccessLevel: [],
    requiredDataForCivilRecoveryFormList: [],
  },
  sos: {
    sos_details:
      'Slide to send for help. The control room sees where you are. If a life is in danger, call 999 first.',
    sos_details_cot: [
      {
        catid: categoryIds.security,
        name: 'Security',
        options: [
          {
            catid: categoryIds.security,
            outcomeId: outcomeIds.notKnownYet,
            id_it: typeIds.antiSocialBehaviour,
            name: 'Somebody is threatening people',
          },
          {
            catid: categoryIds.security,
            outcomeId: outcomeIds.goodsNotRecovered,
            id_it: typeIds.theft,
            name: 'Theft in progress',
          },
          { catid: categoryIds.security, outcomeId: 0, id_it: 0, name: 'Something else' },
        ],
      },
      { catid: categoryIds.safety, name: 'Somebody is hurt' },
    ],
    slider_sos_incident: [
      {
        sos_inc_id: 1,
        name: 'SOS',
        catid: categoryIds.security,
        outcomeId: outcomeIds.notKnownYet,
        id_it: typeIds.antiSocialBehaviour,
      },
    ],
  },
}

/**
 * A server switch changed for the first organisation changes here too, except
 * 'cross-match-dashboard', which is set after the spread and so stays off. The remote flags aren't
 * inherited: the single one listed is the whole list. Of the two enforcement costs, 75 and 30,
 * only the first may be overridden; left as they are, they add up to 105.
 */
const tarnbrook: Settings = {
  missing: [
    modules.patients_,
    modules.vehicle,
    modules.appointment,
    modules.conferenceBridge,
    modules.Equipment,
    modules.videoGalleryManager,
  ],
  home: homePages.activityWall,
  grids: { incidents: false, directories: true },
  quickAdd: false,
  locationComments: false,
  tasksNeedIncident: true,
  flags: { ...pellmoor.flags, 'cross-match-dashboard': false },
  remoteFlags: ['display-only-venue-name-in-dropdown'],
  civilRecovery: {
    advancedCivilRecoveryForm: true,
    civilRecoveryAllowedBasedOnAccessLevel: [levels.administrator.id, levels.manager.id],
    requiredDataForCivilRecoveryFormList: ['offenderFirstName', 'offenderLastName', 'offenderAddress'],
    allowEarlyReductionForPayment: true,
    defaultReductionValue: 20,
    defaultReductionValueAllowOverride: true,
    civilEnforcementList: [
      { id: 1, label: 'Staff time', value: 75, allowOverride: true },
      { id: 2, label: 'Administration', value: 30, allowOverride: false },
    ],
  },
  sos: {
    sos_details: 'Slide to call the warden on duty.',
    sos_details_cot: [{ catid: categoryIds.estate, name: 'Estate log' }],
    slider_sos_incident: [
      {
        sos_inc_id: 2,
        name: 'SOS',
        catid: categoryIds.estate,
        outcomeId: outcomeIds.estateNotKnownYet,
        id_it: typeIds.disturbance,
      },
    ],
  },
}

/**
 * An id that is neither of these two gives undefined. A further organisation needs a complete
 * `Settings` object, since none of its top-level fields is optional and nothing fills in defaults
 * here.
 */
export const settings: Record<number, Settings> = { [PELLMOOR]: pellmoor, [TARNBROOK]: tarnbrook }
