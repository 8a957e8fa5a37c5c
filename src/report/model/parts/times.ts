import dayjs from 'dayjs'
import { present } from '@/core/clock'
import { readMoment } from '@/core/dates'
import { KEPT_TIME } from '../../rules/times'
import { definePart } from '../reportPart'

declare module '../reportPart' {
  interface ReportState {
    /** Start and finish as DD-MM-YYYY HH mm; without a start the present time counts. */
    date: string
    finish_date: string
    /** Where the device was while the report was written, for types that ask for it. */
    location_details?: { latitude: number; longitude: number }[]
  }
  interface StoredReport {
    /** DD-MM-YYYY HH:mm */
    date?: string
    /** ISO 8601 */
    finish_date?: string | null
    location_details?: ReportState['location_details']
  }
}

/** ISO 8601; a text that is no time stays as it is. */
const inUTC = (text: string) => readMoment(text)?.toISOString() ?? (text || undefined)

const kept = (text: string) => readMoment(text)?.format(KEPT_TIME)

export default definePart({
  together: true,
  start: () => ({ date: '', finish_date: '', location_details: undefined }),
  send: ({ date, finish_date, location_details, editing }) => ({
    date: inUTC(date || (editing ? '' : dayjs(present()).format(KEPT_TIME))),
    finish_date: inUTC(finish_date),
    location_details,
  }),
  restore: {
    date(text, report) {
      const time = kept(text)
      if (!time) return false
      report.date = time
    },
    finish_date(text, report) {
      const time = kept(text)
      if (!time) return false
      report.finish_date = time
    },
    location_details: (way, report) => void (report.location_details = way),
  },
  sentAs: { location_details: [] },
})
