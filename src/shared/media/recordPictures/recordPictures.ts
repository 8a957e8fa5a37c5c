import { reactive } from 'vue'
import { address, constanObject } from '@/core/addresses'
import { same } from '@/core/compare'
import type { Id } from '@/core/ids'
import { failureText } from '@/core/failure'
import { FailedRequest, isGone, webRequestObject } from '@/core/requests'
import { WebRequestType } from '@/core/requestTypes'
import { Sent } from '@/shared/forms/entries/entry'
import { refusalOf, sendFile, type FileToSend } from '@/shared/forms/entries/files'
import { isHeldHere, type MediaItem, type MediaState } from '@/shared/media/items'
import { servedPicture } from '@/shared/media/pictures/pictures'
import { confirm } from '@/ui/dialogs'
import { tellFailure } from '@/ui/notices'
import { forgetPicturesOf, type PictureKind } from './kinds'

/** A stored picture as the details of a record list it. */
export interface LinkedImage {
  imagename: string
  imageurl: string
}

/** What somebody picked and the server doesn't have yet. */
export interface PickedPictures {
  profile?: MediaItem
  others: MediaItem[]
}

interface RecordPicture extends MediaItem {
  /** Where the server has it. */
  linked?: LinkedImage
  sending?: 'now' | 'done' | 'failed'
  /** Why the server will never take it. */
  refusal?: string
  /** Under which it was sent. */
  key?: string
}

const states: Record<NonNullable<RecordPicture['sending']>, MediaState> = {
  now: { text: 'sending…', tone: 'info', fixed: true },
  done: { text: 'saved', tone: 'success', fixed: true },
  failed: { text: 'not sent', tone: 'danger' },
}

/**
 * The pictures of one record while its form is open: those that the server has, and those that were picked and go when
 * the record is saved. Stored ones are deleted at once.
 */
export class RecordPictures {
  /** Stored ones first. */
  items: RecordPicture[]
  /** The picture that is to become the profile picture, or else the one that is. */
  private chosen?: RecordPicture
  private stored?: RecordPicture
  /** The keys of those that were sent and that another profile picture takes the place of. */
  replaced: string[] = []
  /** Why the server didn't take one. */
  refusal = ''
  /** Those that go again after a lost answer are the same. */
  private readonly sent = Sent.once()

  constructor(
    readonly kind: PictureKind,
    /** The record's id, once the server has it. */
    private record?: Id,
    linked: LinkedImage[] = [],
  ) {
    this.items = linked.map(pictureItem)
    const self = reactive(this) as this
    for (const item of self.items) void show(item)
    self.showProfile()
    return self
  }

  /** Of most records the first picture stands for them where none was chosen for that. */
  private showProfile(): void {
    const { chosenProfile } = this.kind
    this.stored = this.items.some(
      ({ linked }) => linked && (!chosenProfile || partsOf(linked.imageurl).at(-1) === '1'),
    )
      ? pictureItem({
          imagename: 'Profile picture',
          imageurl: address(this.kind.images, this.record!, 'profile_pic'),
        })
      : undefined
    if (this.stored) void show(this.stored)
  }

  /** As a list of one or none. */
  get profile(): MediaItem[] {
    return [this.chosen ?? this.stored ?? []].flat()
  }
  set profile([picture]: MediaItem[]) {
    if (this.chosen?.key) this.replaced.push(this.chosen.key)
    this.chosen = picture
  }

  /** Of those that were picked the one that stands for the record. */
  get face(): MediaItem | undefined {
    return this.chosen ?? (this.stored ? undefined : this.items[0])
  }

  /** What still has to be sent, the profile picture first. */
  get waiting(): (RecordPicture & { src: File })[] {
    return [this.chosen ?? [], this.items]
      .flat()
      .filter(({ sending }) => sending !== 'done')
      .filter(isHeldHere)
  }

  get picked(): PickedPictures {
    const others = this.waiting.filter((picture) => picture !== this.chosen)
    return { profile: this.chosen, others }
  }
  set picked({ profile, others }: PickedPictures) {
    const before = this.waiting
    this.chosen = profile
    this.items = [...this.items.filter((item) => !before.some(({ id }) => id === item.id)), ...others]
  }

  stateOf(item: RecordPicture): MediaState | undefined {
    if (item === this.stored || (this.kind.alike && item.linked))
      return { text: '', tone: 'neutral', fixed: true }
    return item.sending && states[item.sending]
  }

  /** Whether a picture may leave the field; one that the server has is deleted there first. */
  async mayRemove({ id, title, linked }: RecordPicture): Promise<boolean> {
    if (!linked) return true
    const text = `${title} will be deleted at once, whether you save the rest or not.`
    if (!(await confirm({ title: 'Delete this picture?', text, yes: 'Delete', no: 'Keep', danger: true }))) {
      return false
    }
    try {
      await deletePicture(linked)
    } catch (failure) {
      tellFailure(failure)
      return false
    }
    forgetPicturesOf(this.kind, this.record!)
    this.items = this.items.filter((item) => item.id !== id)
    this.showProfile()
    return true
  }

  /** Sends what was picked for a record that the server has, one by one. Answers the names of those that failed. */
  async send(record: Id, sent = this.sent): Promise<string[]> {
    this.record = record
    const failed: string[] = []
    for (const picture of this.waiting) {
      const isProfile = picture === this.chosen
      Object.assign(picture, { sending: 'now', key: sent.part(picture.id).form_key })
      try {
        await sendFile(
          fileToSend(this.kind, record, picture, isProfile, isProfile ? this.replaced : undefined),
          sent,
        )
        picture.sending = 'done'
      } catch (failure) {
        picture.sending = 'failed'
        if (!(failure instanceof FailedRequest)) throw failure
        failed.push(picture.title)
        this.refusal = failureText(failure)
        picture.refusal = isGone(failure) ? undefined : refusalOf(picture.title, failure)
      }
    }
    forgetPicturesOf(this.kind, record)
    return failed
  }

  /** Takes out those that the server will never take, and answers why. */
  dropRefused(): string[] {
    const refused = this.waiting.filter(({ refusal }) => refusal)
    this.drop(refused.map(({ id }) => id))
    return refused.map(({ refusal }) => refusal!)
  }

  /** Takes out some of those that were picked. */
  drop(ids: readonly Id[]): void {
    const { profile, others } = this.picked
    const isLeft = (picture?: MediaItem) => !!picture && !ids.some((id) => same(id, picture.id))
    this.picked = { profile: isLeft(profile) ? profile : undefined, others: others.filter(isLeft) }
  }
}

/** How a picture that was picked gets to its record. */
export const fileToSend = (
  kind: PictureKind,
  record: Id,
  { id, title, src }: MediaItem,
  isProfileImage: boolean,
  /** The keys of those whose place it takes. */
  replaced: string[] = [],
): FileToSend => ({
  ...{ id, title, content: src as File, url: address(kind.upload, record), key: kind.fileKey },
  fields: {
    ...{ name: title, url: title, id, isProfileImage },
    ...(replaced.length && { taken_out: JSON.stringify(replaced) }),
  },
  requestType: WebRequestType.FILE_UPLOAD,
})

/** A stored picture as fields and viewers take it, with `loadPicture` to fetch it. */
export const pictureItem = (linked: LinkedImage): RecordPicture => ({
  id: linked.imageurl,
  title: linked.imagename,
  kind: 'picture',
  linked,
})

async function show(item: RecordPicture): Promise<void> {
  item.dSrc = await sourceOf(item)
}

/** The content itself: addresses change with every picture that is deleted. */
async function sourceOf({ linked }: RecordPicture): Promise<Blob | string | undefined> {
  const source = await servedPicture(linked!.imageurl)
  return source?.startsWith('blob:') ? (await fetch(source)).blob() : source
}

/** Fetches a stored picture for the large view. */
export async function loadPicture(item: RecordPicture): Promise<Blob> {
  const source = item.dSrc ?? (await sourceOf(item))
  if (!source) throw new Error('This picture could not be loaded.')
  return source instanceof Blob ? source : (await fetch(source)).blob()
}

const partsOf = (imageurl: string) =>
  new URL(imageurl, APP_CONFIG.apiURL).pathname.split('/').filter(Boolean).slice(-3)

/**
 * The address of a picture, ".../getVehicleImage/42/3?of=7", says what is deleted: "Vehicle", 42 and 3, which is 7 for a
 * server that knows its pictures by more than their places.
 */
async function deletePicture({ imagename, imageurl }: LinkedImage): Promise<void> {
  const [word, record, picture] = partsOf(imageurl)
  const kind = word.replace('get', '').replace('Image', '')
  const of = new URL(imageurl, APP_CONFIG.apiURL).searchParams.get('of')
  await webRequestObject.postRequest(
    'GET',
    address(constanObject.Images_And_Media_Delete_Image, kind, record, picture),
    { Imagename: imagename, ...(of && { of }) },
    WebRequestType.IMAGES_AND_MEDIA_DELETE_IMAGE,
    { progress: true },
  )
}
