import type { Id } from '@/core/ids'
import { entered, joined } from '@/shared/records/record'
import { pictureAddress } from '@/shared/media/recordPictures/kinds'

/** A vehicle as lists show it. */
export interface VehicleRow {
  id_vtk: Id
  licence_plate_vtk: string
  make_vtk: string
  model_vtk: string
  colour_vtk: string
  description_vtk: string
  updated_time: string
  /** How many pictures it has. */
  images?: number
  /** Notes may be added to it. */
  add_comm?: Id
}

export const plateOf = ({ licence_plate_vtk }: Partial<VehicleRow>) => entered(licence_plate_vtk) ?? 'Unknown'

/** What it looks like, in a few words. */
export const lookOf = ({
  colour_vtk,
  make_vtk,
  model_vtk,
}: Partial<Record<'colour_vtk' | 'make_vtk' | 'model_vtk', unknown>>) =>
  joined(' ', colour_vtk, make_vtk, model_vtk)

export const pictureOf = ({ id_vtk, images }: Partial<VehicleRow>) =>
  images && id_vtk ? pictureAddress('vehicle', id_vtk) : undefined
