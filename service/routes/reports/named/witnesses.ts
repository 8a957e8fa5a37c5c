/*
 * Does the same for witnesses, whose member reports spell with a capital: `Witness`.
 */
import { FileUploadModuleId } from '../../../../src/core/requestTypes'
import { involved } from '../involved'

export default involved('witness', {
  member: 'Witness',
  answer: 'isWitnessInvolves',
  list: 'witnesses',
  pictures: 'Witness',
  fileModule: FileUploadModuleId.WITNESS,
})
