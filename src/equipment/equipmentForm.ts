/*
 * Describes the form for adding equipment: its texts, its fields, and how they are sent. `prepare`
 * loads the categories that the choice field offers, and `insert` turns the form's fields into
 * those of the server.
 */
import { constanObject } from '@/core/addresses'
import type { Id } from '@/core/ids'
import { webRequestObject } from '@/core/requests'
import { WebRequestType } from '@/core/requestTypes'
import type { RecordKind } from '@/shared/forms/recordForm/recordForm'
import { categoryChoices, loadCategories } from './equipment'

interface EquipmentFields {
  asset_no: string
  category: Id
  title: string
  desc: string
}

export const equipmentForm: RecordKind<EquipmentFields> = {
  role: 'Equipment',
  name: 'equipment',
  titles: { add: 'Add equipment', edit: 'Edit equipment' },
  saved: { added: 'Equipment added successfully.', changed: 'Equipment updated successfully.' },
  prepare: loadCategories,
  blank: () => ({ asset_no: '', category: '', title: '', desc: '' }),
  // `categoryChoices` hands out the one reactive array that `loadCategories` refills in place, so
  // choices that arrive later still reach the field.
  sections: () => [
    {
      fields: [
        { name: 'category', label: 'Category', as: 'choice', options: categoryChoices(), required: true },
        { name: 'asset_no', label: 'Asset number' },
        { name: 'title', label: 'Title', wide: true },
        { name: 'desc', label: 'Description', as: 'lines' },
      ],
    },
  ],

  async insert({ asset_no, category, title, desc }, sent) {
    // The names cross over here: `title_vtk` takes the category's id, and the title itself goes
    // into `type_vtk`.
    const fields = { asset_no_vtk: asset_no, title_vtk: category, type_vtk: title, description_vtk: desc }
    const answer = await webRequestObject.postRequest<{ data?: Id } | undefined>(
      'POST',
      constanObject.Add_Equipments,
      { ...fields, ...sent },
      WebRequestType.Add_Equipments,
    )
    // Some servers say no more than that it worked.
    return answer?.data || 'added'
  },
}
