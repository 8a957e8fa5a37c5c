import { constanObject } from '@/core/addresses'
import { listOf } from '@/core/compare'
import type { Id } from '@/core/ids'
import { modules } from '@/core/modules'
import { pictureAddress } from '@/shared/media/recordPictures/kinds'
import type { LinkedImage } from '@/shared/media/recordPictures/recordPictures'
import type { LinkedIncident } from '@/shared/records/links'
import { fullName } from '@/shared/records/record'

/** Somebody to whom something happened, or who saw it. All else is the same for both. */
export type PersonKind = 'victim' | 'witness'

/** What differs between the two: words, addresses and the names of the server. */
export const personKinds = {
  victim: {
    title: 'Victim',
    plural: 'Victims',
    module: modules.victimWitness,
    list: constanObject.VICTIME_LIST,
    insert: constanObject.ADD_NEW_VICTIME,
    update: constanObject.VICTIME_EDIT,
    details: constanObject.VICTIME_DETAILS,
    own: 'my_victim',
  },
  witness: {
    title: 'Witness',
    plural: 'Witnesses',
    module: '257w',
    list: constanObject.WITNESS_LIST,
    insert: constanObject.ADD_NEW_WITNESS,
    update: constanObject.UPDATE_WITNESS,
    details: constanObject.WITNESS_DETAILS,
    own: 'my_witness',
  },
} as const satisfies Record<PersonKind, object>

export interface PersonCategory {
  id_uct: Id
  title_uct: string
}

/** A victim or witness as lists show them. */
export interface PersonRow {
  id_usr: Id
  firstname_usr?: string | null
  middlename_usr?: string | null
  lastname_usr?: string | null
  email_usr?: string | null
  /** How many pictures there are. */
  images?: Id
  last_updated?: string
  add_comm?: Id
  categories?: PersonCategory[]
}

/** The fields of a victim's or witness's record; `id` is their venue. */
export type PersonRecord = PersonRow & Record<string, unknown>

export interface PersonDetail {
  person: PersonRecord
  /** The name of their venue. */
  venue?: string
  linked_images?: LinkedImage[]
  incident?: LinkedIncident[]
  link?: { previous?: Id; next?: Id }
}

export const nameOf = ({ firstname_usr, middlename_usr, lastname_usr }: Partial<PersonRow>) =>
  fullName(firstname_usr, middlename_usr, lastname_usr)

export const pictureOf = (kind: PersonKind, { id_usr, images }: PersonRow) =>
  Number(images) > 0 ? pictureAddress(kind, id_usr) : undefined

export const categoriesOf = ({ categories }: Partial<PersonRow>) =>
  listOf(categories)
    .map(({ title_uct }) => title_uct)
    .join(', ')
