import { listOf } from '../../../../src/core/compare'
import { FileUploadModuleId } from '../../../../src/core/requestTypes'
import { incidentStatus } from '../../../data/fixed/choices'
import { entriesOf, kinds } from '../../reports/named'
import { keyholdersOf } from '../../reports/handOut'
import { addressOf, filesOf, isPicture, maySeeFile } from '../../reports/files'
import type { DetailPart, OpenedIncident } from '../details'

/**
 * The files of the report itself, without those that somebody took out. Photos of people and vehicles belong to these;
 * they stand here only where they could not become pictures of a record. Those of answers stand with the answers.
 */
function attachedFiles({ store, user, incident, report }: OpenedIncident) {
  const answers = report.dynamicQues?.flatMap(({ answer = [] }) => answer)
  const described = listOf(report.linked_vehicle_incident)
  const named = [...kinds.flatMap((kind) => entriesOf(kind, report)), ...described]
  const photos = named.flatMap(({ fileid }) => listOf(fileid))
  const listed: Record<string, (number | string)[] | undefined> = {
    [FileUploadModuleId.FILE_UPLOAD]: report.fileid,
    [FileUploadModuleId.DYNAMIC_QUESTION]: answers?.flatMap((entry) => entry.fileid ?? []),
  }
  return filesOf(store, incident.id).filter((file) => {
    const { module, temporary_id } = file
    const isIn = (ids?: (number | string)[]) => ids?.map(String).includes(temporary_id)
    const isShown =
      module in listed
        ? (isIn(listed[module]) ?? true)
        : isIn(photos) && incident.status !== incidentStatus.draft
    return maySeeFile(user, file) && isShown
  })
}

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
