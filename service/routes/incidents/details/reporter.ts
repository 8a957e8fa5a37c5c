/*
 * Tells who reported an incident, with the contact details added by permission.
 */
import { modules } from '../../../../src/core/modules'
import type { DetailPart } from '../details'

interface Reporter {
  name: string
  level_name: string
  reference: string
  home_number: string
  work_mobile: string
  email: string
}

/** Who reported it. How to reach them is for those who may look people up. */
const reporter: DetailPart = ({ store, user, incident }) => {
  const person = store.one<Reporter>(
    `SELECT first_name || ' ' || last_name AS name, level_name, reference, home_number, work_mobile, email
     FROM users WHERE id = ?`,
    [incident.reporter_id],
  )
  // Spreading false adds nothing, so without the permission the four keys are absent rather than
  // empty. A reporter who isn't found leaves name and level as '', while the id is still handed
  // out.
  const incident_details = {
    reporter: incident.reporter_id,
    reported_by: person?.name ?? '',
    reported_level: person?.level_name ?? '',
    ...(user.may(modules.staff, 'view') && {
      reported_pin: person?.reference,
      reported_telephone: person?.home_number,
      reported_mobile: person?.work_mobile,
      reported_email: person?.email,
    }),
  }
  return { incident_details }
}
export default reporter
