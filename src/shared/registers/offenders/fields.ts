/** What people write about an offender, by the names of the record's fields. */
export const texts = [
  'approximate_age_usr',
  'clothing_usr',
  'char_notes_usr',
  'other_details_usr',
  'address_usr',
  'postcode_usr',
  'state_usr',
  'country_usr',
  'p_tph_usr',
  'p_mob_usr',
  'telephone_usr',
  'mobile_usr',
  'p_mail_usr',
]

/** 1 or 0. */
export const flags = ['glasses_usr', 'tattoo_usr', 'piercing_usr', 'scar_usr']

/** Centimetres and kilograms; 0 where nobody knows. */
export const measures = ['slider_height_value', 'slider_weight_value']
