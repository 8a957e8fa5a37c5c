/**
 * Flattens what a report says of the police into details of an incident. Each name listed here is
 * read from the sent part and written under the same key.
 */
const texts = [
  'police_log_number',
  'police_crime_reference_number',
  'responding_officer_name',
  'responding_officer_collar_number',
  'responding_officer_email',
  'responding_officer_telephone',
  'incharge_officername',
  'incharge_collar_number',
  'incharge_email',
  'incharge_telephone',
] as const

type Texts = Partial<Record<(typeof texts)[number], string>>

export interface SentPolice {
  isPoliceInform?: 'yes' | 'no'
  whyNot?: string
  police_attending?: 'yes' | 'no'
  respondingOfficer?:
    | (Texts &
        Record<
          'selectedRespondingOfficer' | 'selectedOfficerInCharge',
          { name_pat?: string } | null | undefined
        >)
    | ''
}

/** What the record of an incident says of the police; empty texts where they know nothing of it any more. */
export function policeDetails({ respondingOfficer }: SentPolice) {
  // An empty text counts as no officer at all, like a missing part.
  const officer = respondingOfficer || undefined
  // Every key is present even for `{}`, so spreading the result over older details blanks them
  // instead of letting old values show through.
  return {
    ...Object.fromEntries(texts.map((name) => [name, officer?.[name] ?? ''])),
    responding_police_force: officer?.selectedRespondingOfficer?.name_pat ?? '',
    incharge_police_force: officer?.selectedOfficerInCharge?.name_pat ?? '',
  }
}
