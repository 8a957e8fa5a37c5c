import { defineFieldset, PAGE_BREAK } from '../questions/fieldset'

/** Thefts are reported most, so their short questions stand together; what an answer asks for follows. */
export default defineFieldset({
  id: 'st101',
  tab: 'Details',
  place: 53,
  title: 'People, goods and files',
  fields: [
    'offenders',
    'police',
    'linkedStaff',
    'vehicles',
    PAGE_BREAK,
    'findVehicles',
    PAGE_BREAK,
    'selectedVehicles',
    PAGE_BREAK,
    'policeOfficer',
    PAGE_BREAK,
    'findOffenders',
    PAGE_BREAK,
    'selectedOffenders',
    'policeAction',
    PAGE_BREAK,
    'products',
    'attachments',
    'comment',
  ],
  required: ['police', 'linkedStaff'],
  types: ['theft'],
})
