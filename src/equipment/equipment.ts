import { constanObject } from '@/core/addresses'
import { listOf, same } from '@/core/compare'
import type { Id } from '@/core/ids'
import { webRequestObject } from '@/core/requests'
import { WebRequestType } from '@/core/requestTypes'
import { reactive } from 'vue'

/** A piece of equipment, in the fields that the server has for vehicles. */
export interface Equipment {
  id_vtk: Id
  asset_no_vtk: string
  /** The id of its category. */
  title_vtk: Id
  /** What it is called. */
  type_vtk: string
  description_vtk: string
  updated_time: string
  /** Notes may be added to it. */
  add_comm?: Id
}

interface Category {
  id_ctg: Id
  name_ctg?: string
  title_ctg?: string
}

/** The categories, once somebody has opened the register. */
const categories = reactive<{ id: Id; label: string }[]>([])

export async function loadCategories(): Promise<void> {
  const { data } = await webRequestObject.postRequest<{ data: Category[] }>(
    'GET',
    constanObject.get_equpimentCategory,
    null,
    WebRequestType.get_equpimentCategory,
  )
  const sent = listOf(data).map((one) => ({ id: one.id_ctg, label: one.name_ctg ?? one.title_ctg ?? '' }))
  categories.splice(0, Infinity, ...sent)
}

export const categoryChoices = () => categories

export const categoryOf = ({ title_vtk }: Partial<Equipment>) =>
  categories.find(({ id }) => same(id, title_vtk))?.label ?? ''

export const titleOf = ({ type_vtk, asset_no_vtk }: Partial<Equipment>) =>
  type_vtk || asset_no_vtk || 'Unknown'
