import { isOn, listOf, same } from '@/core/compare'
import { shownDate } from '@/core/dates'
import type { Id } from '@/core/ids'
import { network } from '@/core/network'
import { can } from '@/core/rights'
import { ReportInjuries } from '@/shared/injuries/reported'
import type { MediaItem } from '@/shared/media/items'
import type { Choice } from '@/shared/recordForm/fields'
import { pictureAddress, pictureKinds } from '@/shared/recordPictures/kinds'
import { loadPicture, pictureItem, RecordPictures } from '@/shared/recordPictures/recordPictures'
import { confirm } from '@/ui/dialogs'
import { tell } from '@/ui/notices'
import { takeOut } from '../../model/namedRecords'
import { namedOffenders, type Offender } from '../../model/parts/offenders'
import { withoutFillers } from '../../model/parts/people'
import { fields } from '../../rules/fields'
import { defineStep, ReportStep, type Missing, type Press } from '../contract'
import { heldFile, keepFile } from '../keepFile'
import type { FindOffendersStep } from './findOffenders.step'

/** A ban under this key has no beginning. */
const NO_BAN = 0
const NO_ACTION = { value: 0, name: 'No Action' }

interface Ban {
  id: Id
  val: string
}
interface Sanction {
  value: Id
  name: string
}

/** Those who did it, each with what became of them. */
export class SelectedOffendersStep extends ReportStep {
  readonly injuries = new ReportInjuries(this.form.report)
  /** By the ids of the offenders. */
  private readonly photos: Record<string, MediaItem | undefined> = {}

  get offenders(): readonly Offender[] {
    return this.form.report.offenders
  }

  get mayFind(): boolean {
    return network.online && can('offender')
  }

  /** In a sentence nobody is called Unknown. */
  nameOf(offender: Offender, unnamed?: string): string {
    const name = namedOffenders.titleOf(offender)
    return unnamed && name === 'Unknown' ? unnamed : name
  }

  /** Nobody but this report knows them yet. */
  isNew(offender: Offender): boolean {
    return namedOffenders.isNew(offender)
  }

  private get statusEntries() {
    return listOf(this.form.configuration.incident.offender_status)
  }

  get statuses(): Choice[] {
    return this.statusEntries.map(({ id_it, name_it }) => ({ id: id_it, label: name_it }))
  }

  get bans(): Choice[] {
    const { offender_ban_list: bans = {} } = this.form.configuration.incident
    const isOffered = isOn(this.form.link?.offender_fields?.ban)
    return isOffered ? Object.entries(bans).map(([id, label]) => ({ id, label })) : []
  }

  private get sanctionEntries(): Sanction[] {
    const isOffered = isOn(this.form.link?.offender_fields?.sanctioned)
    return isOffered ? listOf(this.form.configuration.incident.sanctioned_list as Sanction[]) : []
  }

  get sanctions(): Choice[] {
    return this.sanctionEntries.map(({ value, name }) => ({ id: value, label: name }))
  }

  chooseStatus(offender: Offender, id: Id): void {
    const chosen = this.statusEntries.find(({ id_it }) => same(id_it, id))
    offender.offenderStatus = chosen?.id_it ?? null
    offender.civil_recovery_it = chosen?.civil_recovery_it ?? null
    offender.selectedOffenderStatus = chosen ?? null
    this.form.banner = []
  }

  chooseBan(offender: Offender, id: Id): void {
    const chosen = this.bans.find((ban) => same(ban.id, id))
    offender.ban_for = chosen ? ({ id: chosen.id, val: chosen.label } satisfies Ban) : ''
    offender.ban_from = shownDate(new Date())
  }

  hasBanDate({ ban_for: ban }: Offender): boolean {
    return !!ban && !same(ban.id, NO_BAN)
  }

  chooseSanction(offender: Offender, id: Id): void {
    offender.sanction = this.sanctionEntries.find(({ value }) => same(value, id)) ?? ''
  }

  sanctionOf({ sanction = NO_ACTION }: Offender): Id | undefined {
    return sanction ? sanction.value : undefined
  }

  explainsSanction({ sanction, description_san: text }: Offender): boolean {
    return !!text || (!!sanction && !same(sanction.value, NO_ACTION.value))
  }

  async remove(offender: Offender): Promise<void> {
    const text = 'Are you sure you want to remove this offender?'
    if (!(await confirm({ text, yes: 'Remove', no: 'Cancel', danger: true }))) return
    takeOut(namedOffenders, this.form.report, offender.id_usr)
  }

  private get finder(): FindOffendersStep | undefined {
    return this.other<FindOffendersStep>(fields.findOffenders)
  }

  find(): void {
    void this.finder?.begin('list')
  }

  add(): void {
    void this.finder?.begin('form')
  }

  /** Those whom the server has are corrected in their own record. */
  correct({ id_usr }: Offender): void {
    void this.finder?.begin('form', id_usr)
  }

  override enter(): void {
    void this.injuries.enter()
    for (const offender of this.offenders) void this.showPhoto(offender)
  }

  override leave(): void {
    this.injuries.leave()
    super.leave()
  }

  private async showPhoto(offender: Offender): Promise<void> {
    const { id_usr: id, fileid = [], images } = offender
    const held = fileid.length ? await heldFile(fileid[0], this.nameOf(offender)) : undefined
    if (held) this.photos[String(id)] = held
    if (held || !Number(images) || this.isNew(offender)) return
    const stored = pictureItem({
      imagename: this.nameOf(offender),
      imageurl: pictureAddress('offender', id!),
    })
    const dSrc = await loadPicture(stored).catch(() => undefined)
    if (dSrc) this.photos[String(id)] = { ...stored, dSrc }
  }

  photoOf({ id_usr }: Offender): MediaItem[] {
    return [this.photos[String(id_usr)] ?? []].flat()
  }

  /** A record gets its photo at once; where that can't be done, the photo goes out with the report. */
  async addPhoto(offender: Offender, photo: MediaItem): Promise<void> {
    const { id_usr: id, fileid = [] } = offender
    const before = this.photos[String(id)]
    this.photos[String(id)] = photo
    if (!this.isNew(offender) && network.online) {
      const pictures = new RecordPictures(pictureKinds.offender, id)
      pictures.profile = [photo]
      const failed = await pictures.send(id!)
      if (!failed.length) {
        offender.images = Math.max(1, Number(offender.images) || 0)
        return tell('The photo is saved.', 'success')
      }
    }
    const isKept = await keepFile(this.form.report, photo, { moduleId: pictureKinds.offender.moduleId })
    if (isKept) offender.fileid = [photo.id, ...fileid]
    else this.photos[String(id)] = before
  }

  override missing(press: Press): Missing {
    const { incident } = this.form.configuration
    if ((press === 'next' && !isOn(incident.offendersStatusCheck)) || !this.statuses.length) return {}
    const rows = this.offenders
      .filter(({ civil_recovery_it: status }) => status == null || status === '')
      .map(({ id_usr }) => [`status ${id_usr}`, 'Please choose a status.'])
    return {
      ...Object.fromEntries(rows),
      banner: rows.length > 0 && 'Please provide the status of offender.',
    }
  }

  /** What the outcome and type don't offer any more goes; sanctions begin with none. */
  override save(): void {
    const { report } = this.form
    if (!report.offenders.length) return
    const [hasBans, hasSanctions] = [this.bans.length > 0, this.sanctions.length > 0]
    report.offender!.offenderDetails = report.offenders.map((offender) => {
      const { ban_for, sanction, description_san } = offender
      return withoutFillers({
        ...offender,
        ...(!hasBans && ban_for && { ban_for: '' as const }),
        ...(!hasSanctions && (sanction || description_san) && { sanction: '' as const, description_san: '' }),
        ...(hasSanctions && sanction === undefined && { sanction: NO_ACTION }),
      })
    })
  }
}

export default defineStep({
  field: fields.selectedOffenders,
  step: SelectedOffendersStep,
  view: () => import('./SelectedOffendersStep.vue'),
})
