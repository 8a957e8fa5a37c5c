import { isOn, same } from '@/core/compare'
import type { Id } from '@/core/ids'
import { network } from '@/core/network'
import type { ModuleRole } from '@/core/modules'
import { can } from '@/core/rights'
import { outbox } from '@/shared/device/outbox/outbox'
import { Sent } from '@/shared/forms/entries/sent'
import { isHeldHere, type MediaItem } from '@/shared/media/items'
import { roleOf } from '@/shared/application/navigation/modules'
import { pictureAddress, pictureKinds } from '@/shared/media/recordPictures/kinds'
import { loadPicture, pictureItem, RecordPictures } from '@/shared/media/recordPictures/recordPictures'
import { leadsToLinked, openLinked } from '@/shared/records/linked'
import type { LinkedRecord } from '@/shared/records/record'
import { confirm } from '@/ui/dialogs'
import { tell } from '@/ui/notices'
import type { FieldId } from '../../model/configuration'
import { entryOf, takeOut, type NamedRecords } from '../../model/namedRecords'
import { ReportStep } from '../contract'
import { heldFile, keepFile } from '../keepFile'
import { keepSeen, seenPhoto } from './seenPhotos'

/** The page that finds or describes them, as far as this one needs it. */
interface Finder {
  begin: (view: 'list' | 'form', id?: Id) => unknown
  /** Ends the correction of somebody who was taken out. */
  giveUp: (id: Id) => void
}

/** Whoever may only add records completes their own by sending the form again. */
export const isOwnOnly = ({ form_key, is_own = 1 }: WrittenDown, role: ModuleRole) =>
  !!form_key && isOn(is_own) && can(role, 'add') && !can(role, 'edit')

interface WrittenDown {
  /** The form that somebody was written down with. */
  form_key?: unknown
  /** Whether that was a form of this person; missing where it was this report's. */
  is_own?: unknown
}

interface Pictured extends WrittenDown {
  /** How many photos the server has. */
  images?: Id
  /** The temporary ids of photos that go out with the report. */
  fileid?: Id[]
  /** The keys of the uploads of photos that this report chose for them, each in place of the one before. */
  photo_keys?: string[]
  /** Of what only the report describes: where the server has its photo, or the name of one that is on its way. */
  img?: string
}

/** The id of the photo that the report chose last for somebody; until 2.0 the first that goes out was the chosen one. */
const chosenPhoto = ({ photo_keys: keys, fileid }: Pictured): Id | undefined =>
  keys?.at(-1)?.split(' ').at(-1) ?? fileid?.[0]

/** Those whom a report names, behind the page that finds them: each can be looked at, corrected and taken out. */
export abstract class SelectedStep<Entry extends Pictured> extends ReportStep {
  abstract readonly named: NamedRecords<Entry>
  protected abstract readonly pictures: keyof typeof pictureKinds
  /** The page that finds them. */
  protected abstract readonly finding: FieldId
  /** What people are asked before one goes. */
  protected abstract readonly removal: string
  /** By the ids of the entries. */
  private readonly photos: Record<string, MediaItem | undefined> = {}
  /** Ends once all photos that were added so far are sent or kept: each may take the place of the one before. */
  private adding: Promise<unknown> = Promise.resolve()

  get entries(): readonly Entry[] {
    return this.named.of(this.form.report)
  }

  get mayFind(): boolean {
    return network.online && can(roleOf(this.named.module)!)
  }

  idOf(entry: Entry): Id {
    return this.named.idOf(entry)!
  }

  /** In a sentence nobody is called Unknown. */
  nameOf(entry: Entry): string {
    const name = this.named.titleOf(entry)
    return name === 'Unknown' ? 'this person' : name
  }

  async remove(entry: Entry): Promise<void> {
    const title = this.named.titleOf(entry)
    if (!(await confirm({ title, text: this.removal, yes: 'Remove', no: 'Cancel', danger: true }))) return
    const id = this.idOf(entry)
    takeOut(this.named, this.form.report, id)
    if (this.mayCorrect(entry)) this.finder?.giveUp(id)
  }

  /** By a report nobody adds to a register who may not add to it otherwise. */
  becomesRecord(entry: Entry): boolean {
    return this.named.isNew(entry) && can(roleOf(this.named.module)!, 'add')
  }

  private linkOf(entry: Entry): LinkedRecord {
    return { module: this.named.module, id: this.idOf(entry), title: this.named.titleOf(entry) }
  }

  mayLook(entry: Entry): boolean {
    return !this.named.isNew(entry) && leadsToLinked(this.linkOf(entry))
  }

  look(entry: Entry): void {
    const onLoaded = (detail: unknown) => this.renew(detail)
    void openLinked(this.linkOf(entry), { from: 'the report', onLoaded, stays: true })
  }

  /** Takes over what the server knows by now of one that was looked at. */
  protected renew(_detail: unknown): void {}

  private get finder() {
    return this.form.stepOf<ReportStep & Finder>(this.finding)
  }

  find(): void {
    void this.finder?.begin('list')
  }

  add(): void {
    void this.finder?.begin('form')
  }

  /** Those whom the server has are corrected in their own record, where somebody may change that. */
  mayCorrect(entry: Entry): boolean {
    return this.named.isNew(entry) || isOwnOnly(entry, roleOf(this.named.module)!)
  }

  correct(entry: Entry): void {
    void this.finder?.begin('form', this.idOf(entry))
  }

  override enter(): void {
    for (const entry of this.entries) void this.showPhoto(entry)
  }

  private async showPhoto(entry: Entry): Promise<void> {
    const chosen = chosenPhoto(entry)
    const title = this.named.titleOf(entry)
    const id = this.idOf(entry)
    const before = this.photos[String(id)]
    const held = chosen === undefined ? undefined : await heldFile(chosen, title)
    if (held) this.photos[String(id)] = held
    const imageurl = held ? undefined : this.storedPhoto(entry)
    if (!imageurl) return
    const stored = pictureItem({ imagename: title, imageurl })
    const { report } = this.form
    const name = this.seenName(id)
    const loaded = await loadPicture(stored).catch(() => undefined)
    if (loaded) void keepSeen(report, name, loaded)
    const dSrc = loaded ?? (await seenPhoto(report, name))
    // Somebody may have chosen another meanwhile.
    if (dSrc && this.photos[String(id)] === before) this.photos[String(id)] = { ...stored, dSrc }
  }

  private seenName(id: Id): string {
    return `${this.pictures} ${id}`
  }

  /** Those that were written down got their photos when the report was submitted. */
  protected storedPhoto(entry: Entry): string | undefined {
    const hasOne = !this.named.isNew(entry) && (Number(entry.images) || entry.fileid?.length)
    return hasOne ? pictureAddress(this.pictures, this.idOf(entry)) : undefined
  }

  photoOf(entry: Entry): MediaItem[] {
    return [this.photos[String(this.idOf(entry))] ?? []].flat()
  }

  /**
   * A record gets its photo at once; where that can't be done, the photo goes out with the report. It takes the place of
   * one that this report added; one that the register had stays there.
   */
  addPhoto(entry: Entry, photo: MediaItem, replaced: MediaItem[] = []): Promise<void> {
    this.photos[String(this.idOf(entry))] = photo
    const adding = this.adding.then(() => this.storePhoto(entry, photo, replaced))
    this.adding = adding.catch(() => {})
    return adding
  }

  private async storePhoto(entry: Entry, photo: MediaItem, replaced: MediaItem[]): Promise<void> {
    const id = this.idOf(entry)
    const { report } = this.form
    const kind = pictureKinds[this.pictures]
    // Whoever goes on meanwhile may have renewed the entry.
    const present = () => entryOf(this.named, report, id) ?? entry
    const earlier = replaced.length ? (present().photo_keys ?? []) : []
    const sent = Sent.once()
    let isSent = false
    if (!this.named.isNew(entry) && network.online) {
      const pictures = new RecordPictures(kind, id)
      pictures.replaced = earlier
      pictures.profile = [photo]
      isSent = !(await pictures.send(id, sent)).length
    }
    if (!isSent && !(await keepFile(report, photo, { moduleId: kind.moduleId }))) {
      this.photos[String(id)] = replaced[0]
      return
    }
    const one = present()
    const isReplaced = (file: Id) =>
      replaced.some((other) => same(other.id, file)) || earlier.some((key) => key.endsWith(` ${file}`))
    const files = one.fileid ?? []
    one.fileid = [...(isSent ? [] : [photo.id]), ...files.filter((file) => !isReplaced(file))]
    one.photo_keys = [...earlier, sent.part(photo.id).form_key]
    if (one.img) one.img = photo.title
    for (const file of files.filter(isReplaced)) await outbox.removeFile(file)
    if (!isSent) return
    one.images = Math.max(1, Number(one.images) || 0)
    if (isHeldHere(photo)) void keepSeen(report, this.seenName(id), photo.src)
    tell('The photo is saved.', 'success')
  }
}
