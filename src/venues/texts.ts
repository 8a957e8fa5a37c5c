import { fieldLabel, label } from '@/core/labels'
import { moduleName } from '@/core/menus'

/** The organisation's name for a field of a venue; those of forms and lists are second names of their labels. */
export const venueText = (id: number, usual: string): string =>
  fieldLabel('venue', id)?.display_name || label('venue', id, usual)

export const directoryTitle = () => `${moduleName('venuesManager', 'Venues')} Directory`
