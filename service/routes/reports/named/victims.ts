/*
 * Binds a report's `victim` part, its yes-or-no answer and its list to victims' files.
 */
import { FileUploadModuleId } from '../../../../src/core/requestTypes'
import { involved } from '../involved'

export default involved('victim', {
  member: 'victim',
  answer: 'isvictimInvolved',
  list: 'victimDetails',
  pictures: 'Victims',
  fileModule: FileUploadModuleId.VICTIM,
})
