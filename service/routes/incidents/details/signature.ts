import { changedSince } from '../../incidentChanges/signature'
import type { DetailPart } from '../details'

/** Whether it still says what was signed. */
const signature: DetailPart = ({ store, incident }) => ({
  incident_details: { changed_since: changedSince(store, incident.id) },
})
export default signature
