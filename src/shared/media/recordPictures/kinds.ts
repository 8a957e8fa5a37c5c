import { address, constanObject } from '@/core/addresses'
import type { Id } from '@/core/ids'
import { forgetPictures } from '@/shared/media/pictures/pictures'
import { FileUploadModuleId, VEHICLE_IMAGE_KEY } from '@/core/requestTypes'

/** What the pictures of a kind of record need to travel. */
export interface PictureKind {
  /** Where they are read; the record's id and the picture's number follow. */
  images: string
  upload: string
  /** The name under which the server expects the file. */
  fileKey: string
  /** What the outbox calls them. */
  moduleId: string
  /** None of them stands for the record, and nobody deletes those that the server has. */
  alike?: boolean
  /** Only the first stands for the record, and nothing where none was chosen for that: others begin with 2. */
  chosenProfile?: boolean
}

const PERSON_IMAGE_KEY = 'image_users'
const VENUE_IMAGE_KEY = 'image_venue'

export const pictureKinds = {
  offender: {
    images: constanObject.offenderImageBaseUrl,
    upload: constanObject.UPLOAD_OFFENDER_FILE_URL,
    fileKey: PERSON_IMAGE_KEY,
    moduleId: FileUploadModuleId.OFFENDER,
  },
  victim: {
    images: constanObject.VICTIME_IMAGE,
    upload: constanObject.VICTIME_IMAGE_UPLOAD,
    fileKey: PERSON_IMAGE_KEY,
    moduleId: FileUploadModuleId.VICTIM,
  },
  witness: {
    images: constanObject.WITNESS_IMAGE,
    upload: constanObject.UPLOAD_WITNESS_FILES,
    fileKey: PERSON_IMAGE_KEY,
    moduleId: FileUploadModuleId.WITNESS,
  },
  vehicle: {
    images: constanObject.getVechileImages,
    upload: constanObject.UploadVechileFile,
    fileKey: VEHICLE_IMAGE_KEY,
    moduleId: FileUploadModuleId.VECHILE,
  },
  staff: {
    images: constanObject.GET_STAFF_IMAGE,
    upload: constanObject.UPLOAD_STAFF_IMAGE,
    fileKey: PERSON_IMAGE_KEY,
    moduleId: FileUploadModuleId.STAFF,
    chosenProfile: true,
  },
  venue: {
    images: constanObject.GET_VENUE_IMAGE,
    upload: constanObject.UPLOAD_VENUE_IMAGE,
    fileKey: VENUE_IMAGE_KEY,
    moduleId: FileUploadModuleId.VENUE,
    alike: true,
  },
} satisfies Record<string, PictureKind>

/** For whoever has just heard from the server of a record: behind the same addresses may be other pictures by now. */
export const forgetPicturesOf = ({ images }: PictureKind, record: Id) =>
  forgetPictures(address(images, record) + '/')

/** Where the server has a record's picture, for ServedPicture and ServedAvatar: the profile picture or one by number. */
export const pictureAddress = (
  kind: keyof typeof pictureKinds,
  record: Id,
  picture: number | 'profile_pic' = 'profile_pic',
) => address(pictureKinds[kind].images, record, picture)
