// What people say of an offender, as the form sends it. The service drops whatever isn't here.

export const texts = [
  'firstname_usr',
  'middlename_usr',
  'lastname_usr',
  'dob_usr',
  'approximate_age_usr',
  'clothing_usr',
  'char_notes_usr',
  'other_details_usr',
  'address_usr',
  'address_2usr',
  'address_3usr',
  'postcode_usr',
  'state_usr',
  'country_usr',
  'p_tph_usr',
  'p_mob_usr',
  'telephone_usr',
  'mobile_usr',
  'p_mail_usr',
] as const

/** Keys of what the organisation has to choose from. */
export const choices = [
  'title_usr',
  'sex_usr',
  'ethnicity_usr',
  'height_type_usr',
  'weight_usr',
  'hair_color_usr',
  'facial_hair_usr',
  'eye_color_usr',
] as const

/** 1 or 0. */
export const flags = ['glasses_usr', 'tattoo_usr', 'piercing_usr', 'scar_usr'] as const

/** Centimetres and kilograms; 0 where nobody knows. */
export const measures = ['slider_height_value', 'slider_weight_value'] as const

/** Lists of marks on a body; the flag "tattoo_usr" says whether somebody has tattoos. */
export const marks = ['tattoo', 'piercing', 'scar'] as const

/** All lists, with the fields of their rows. */
export const lists = {
  tattoo: ['value', 'desc'],
  piercing: ['value', 'desc'],
  scar: ['value', 'desc'],
  form_identity: ['form_identity_usr', 'form_identity_refernce', 'form_identity_other'],
  offender_statement: ['offender_statement_usr', 'offender_statement_usr_comment'],
} as const
