import type { Id } from '@/core/ids'
import { definePart } from '../reportPart'
import type { YesNo } from './people'

declare module '../reportPart' {
  interface ReportState {
    linked_incident_id: Id
    /** Whether the incident belongs to something in the calendar. */
    hasEvents?: YesNo
    /** The events that the server has linked, which it does at once and by the report's temporary id. */
    linkedEvents: Id[]
  }
  interface StoredReport {
    linkedEvents?: Id[]
  }
}

export default definePart({
  lists: [
    {
      of: ({ linkedEvents }) => linkedEvents,
      put: (report, events) => void (report.linkedEvents = events),
      namesOf: (id) => [id],
    },
  ],
  start: () => ({ linked_incident_id: -1, hasEvents: undefined, linkedEvents: [] }),
  send: ({ linked_incident_id }) => ({ linked_incident_id }),
  restore: {
    linkedEvents(events, report) {
      report.linkedEvents = events
      if (events.length) report.hasEvents = 'yes'
    },
  },
  sentAs: { linkedEvents: [] },
})
