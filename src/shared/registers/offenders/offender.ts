import { listOf } from '@/core/compare'
import type { Id } from '@/core/ids'
import { personChoices } from '@/shared/forms/recordForm/personFields'
import { pictureAddress } from '@/shared/media/recordPictures/kinds'
import type { LinkedImage } from '@/shared/media/recordPictures/recordPictures'
import type { LinkedIncident, LinkedPerson, LinkedVehicle } from '@/shared/records/links'
import { entered, fullName, joined, type Place } from '@/shared/records/record'

interface WarningMarker {
  id_marker: Id
  name: string
}

/** An offender as lists show them. Some servers tell no more than the name. */
export interface OffenderRow {
  id_usr: Id
  firstname_usr?: string | null
  middlename_usr?: string | null
  lastname_usr?: string | null
  /** How many pictures there are. */
  images?: Id
  last_updated?: string
  add_comm?: Id
  bookmark?: Id

  sex_usr?: Id
  approximate_age_usr?: string
  weight_usr?: Id
  hair_color_usr?: Id
  clothing_usr?: string | null
  offender_category?: string | null
  assigned_markers?: WarningMarker[]
}

/** The fields of an offender's record, with the texts that the server adds for some. */
export type OffenderRecord = OffenderRow & Record<string, unknown>

/** A tattoo, piercing or scar. */
export interface Mark {
  /** The name of its place on the body. */
  value?: string
  desc?: string
}

export interface IdentityPaper {
  form_identity_usr?: Id
  /** The server's spelling. */
  form_identity_refernce?: string
  form_identity_other?: string
}

export interface Statement {
  offender_statement_usr?: Id
  offender_statement_usr_comment?: string
}

/** Goods of the incidents in which an offender took part. */
export interface LinkedProduct {
  product_type?: string
  product_name?: string
  product_brand?: string
  unit_value?: Id
  quantity?: Id
}

export interface OffenderDetail {
  offender_detail: OffenderRecord[]
  /** The name of their venue. */
  venue?: string
  tattoo?: Mark[]
  piercing?: Mark[]
  scar?: Mark[]
  form_identity?: IdentityPaper[]
  offender_statement?: Statement[]
  assigned_markers?: WarningMarker[]
  /** Those that hold by now, in words: "Banned since 24 Dec 2026 at all our venues". */
  bans?: string[]
  linked_images?: LinkedImage[]
  linked_offender?: LinkedPerson[]
  vehicle?: LinkedVehicle[]
  incident?: LinkedIncident[]
  linked_locations?: Place[]
  linked_products?: { products?: LinkedProduct[] }
  link?: { previous?: Id; next?: Id }
}

export const nameOf = ({ firstname_usr, middlename_usr, lastname_usr }: Partial<OffenderRow>) =>
  fullName(firstname_usr, middlename_usr, lastname_usr)

export const pictureOf = ({ id_usr, images }: Partial<Pick<OffenderRow, 'id_usr' | 'images'>>) =>
  Number(images) > 0 ? pictureAddress('offender', id_usr!) : undefined

/** What the organisation calls a choice by its key. */
export const choiceText = (list: Parameters<typeof personChoices>[0], key: unknown) =>
  personChoices(list).find(({ id }) => String(id) === String(key))?.label

/** By what somebody is recognised from afar: "Male, about 34, slim, brown hair"; without a name also by what they wore. */
export function lookOf(row: Partial<OffenderRow>): string {
  const age = entered(row.approximate_age_usr)
  const hair = choiceText('haircolour', row.hair_color_usr)?.toLowerCase()
  const words = [
    choiceText('gender', row.sex_usr),
    age && `about ${age}`,
    choiceText('build', row.weight_usr)?.toLowerCase(),
    hair && (hair === 'bald' ? hair : `${hair} hair`),
  ]
  const clothing = nameOf(row) === fullName() ? row.clothing_usr : ''
  return joined(' · ', joined(', ', ...words), clothing)
}

/** What people must know before they go near somebody. */
export const warningsOf = ({ assigned_markers }: Pick<OffenderRow, 'assigned_markers'>) =>
  listOf(assigned_markers).map(({ name }) => name)

/** What a report takes of an offender. */
export const reportedOffender = ({ offender_detail: [offender], form_identity }: OffenderDetail) => ({
  ...offender,
  form_identity: listOf(form_identity),
})
