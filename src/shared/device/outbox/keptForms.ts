import type { Id } from '@/core/ids'
import { keys } from '@/core/keys'
import type { ReportRow } from './types'

/** These begin the names under which the device keeps what somebody writes; a page that has it open claims the name. */
export const newReports = (user: Id = keys.get('userId')) => `unfinished report of ${user} `
export const changesOf = (incident: Id, user: Id = keys.get('userId')) =>
  `unfinished changes of ${user} ${incident}`

/** Where the device keeps the form of something that waits to be sent. */
export const formOf = ({ changes, temp_id, userId, json_data }: ReportRow) =>
  changes ? changesOf(json_data.incidentId, userId) : newReports(userId) + temp_id
