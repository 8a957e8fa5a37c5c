/*
 * Lists the keyholders and the files of an incident that the person may see, leaving out a draft's
 * files for which registerOf finds something.
 */
import { incidentStatus } from '../../../data/fixed/choices'
import { addressOf, isPicture, maySeeFile, registerOf } from '../../reports/files'
import { keyholdersOf } from '../../reports/handOut'
import { heldFiles } from '../../reports/heldFiles'
import type { DetailPart, OpenedIncident } from '../details'

/** The photos of a draft's people and vehicles may still become pictures of their records. */
const attachedFiles = ({ store, user, incident }: OpenedIncident) =>
  heldFiles(store, incident).filter(
    (file) => maySeeFile(user, file) && !(incident.status === incidentStatus.draft && registerOf(file)),
  )

/**
 * The type is the first half of the media type, so 'image/png' gives 'image'; `icon` is present
 * for pictures alone.
 */
const files: DetailPart = (opened) => ({
  keyholder: keyholdersOf(opened.report) ?? [],
  incident_files: attachedFiles(opened).map((file) => ({
    incident_file_id: file.id,
    type: file.media_type.split('/')[0],
    file_name: file.name,
    url: addressOf(file, opened.origin),
    ...(isPicture(file) && { icon: addressOf(file, opened.origin) }),
  })),
})
export default files
