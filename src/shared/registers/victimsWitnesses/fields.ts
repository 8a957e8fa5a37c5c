/** What people write about a victim or witness, as the form sends it. The service drops whatever isn't here. */
export const texts = [
  'firstname_usr',
  'lastname_usr',
  'title_usr',
  'sex_usr',
  'address_usr',
  'address_2usr',
  'address_3usr',
  'town_usr',
  'county_usr',
  'postcode_usr',
  'country_usr',
  'p_tph_usr',
  'p_mob_usr',
  'email_usr',
] as const
