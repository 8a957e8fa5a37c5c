/*
 * Asks the server for lists and records of victims and witnesses and sends new or changed ones.
 * The addresses come from `personKinds`, so the same functions serve both kinds.
 */
import { address } from '@/core/addresses'
import { listOf } from '@/core/compare'
import type { Id } from '@/core/ids'
import { webRequestObject } from '@/core/requests'
import { forgetPicturesOf, pictureKinds } from '@/shared/media/recordPictures/kinds'
import { loadPage, noneFound, ownedList, type ListPage, type PageQuery } from '@/shared/records/pages'
import type { Asked } from '@/shared/records/register'
import {
  personKinds,
  type PersonCategory,
  type PersonDetail,
  type PersonKind,
  type PersonRecord,
  type PersonRow,
} from './person'

export function listPeople(
  kind: PersonKind,
  { part, search }: Asked,
  at: PageQuery,
  signal: AbortSignal,
): Promise<ListPage<PersonRow>> {
  const { list, own } = personKinds[kind]
  // Whoever turns from their own victims to the witnesses means their own again.
  const isOwn = Object.values(personKinds).some((one) => one.own === part.type)
  // With `my_victim` on the list of witnesses, `my_witness` is sent; a type that is nobody's own
  // becomes empty.
  const parameters = { search, type: isOwn ? own : '' }
  return loadPage<PersonRow>(ownedList(list, part) ?? list, at, { parameters, signal }).catch(noneFound)
}

/**
 * The person lies under a key that depends on the kind; `loadPerson` puts that key together from
 * its name.
 */
type DetailAnswer = Omit<PersonDetail, 'person'> & {
  victim_detail?: PersonRecord[]
  witness_detail?: PersonRecord[]
  categories?: PersonCategory[]
}

export async function loadPerson(kind: PersonKind, id: Id, signal?: AbortSignal): Promise<PersonDetail> {
  const url = address(personKinds[kind].details, id)
  const { data } = await webRequestObject.postRequest<{ data: DetailAnswer }>('GET', url, null, undefined, {
    signal,
  })
  // Comes after the answer, so a failed request leaves the remembered pictures alone.
  forgetPicturesOf(pictureKinds[kind], id)
  // With a missing or empty list the person consists of the id asked for, so callers can rely on
  // `person`.
  const [person = { id_usr: id }] = data[`${kind}_detail`] ?? []
  const categories = listOf(data.categories).map(({ id_uct, title_uct }) => ({ id_uct, title_uct }))
  // The answer has the categories beside the person; they move into it, where `categoriesOf` and
  // the form look for them.
  return { ...data, person: { ...person, categories } }
}

/** Resolves with the id of the new record, which is all that the server answers. */
export const insertPerson = (kind: PersonKind, sent: object): Promise<Id> =>
  webRequestObject.postRequest('POST', personKinds[kind].insert, sent)

export const updatePerson = (kind: PersonKind, id: Id, sent: object): Promise<unknown> =>
  webRequestObject.postRequest('POST', address(personKinds[kind].update, id), sent)
