import { typedText } from '@/core/plainText'

export const telephones = ['work_ext_usr', 'mobile_usr', 'telephone_usr'] as const

/**
 * In which fields of its rows each directory looks for words. The service has a column for every one of them, so that
 * Enter never finds less than typing did.
 */
export const searched = {
  staff: [
    ...(['firstname_usr', 'lastname_usr', 'job_usr', 'level_ulv', 'email_usr', 'E_pin_usr'] as const),
    ...telephones,
  ],
  keyholders: [...(['firstname_usr', 'lastname_usr', 'job_usr', 'venue_usr'] as const), ...telephones],
  patients: [
    ...(['firstname_usr', 'lastname_usr', 'level_ulv', 'venue_usr', 'email_usr'] as const),
    ...(['mobile_usr', 'telephone_usr'] as const),
  ],
  venues: ['venue_name', 'venue_code', 'venue_site_number', 'city', 'postcode'],
} as const

export type Searched<Kind extends keyof typeof searched> = (typeof searched)[Kind][number]

/** "+44", "0049 (0)" and "+353" stand for the 0 with which a number begins at home. */
const COUNTRY = /^(?:\+|00)(?:1|7|2[07]|3[0-469]|4[013-9]|5[1-8]|6[0-6]|8[1246]|9[0-58]|\d{3})0?/
/** Fewer digits say too little without their 0. */
const FEW = 4

/** The digits by which a telephone number is found, however it is written; nothing for what isn't a number. */
export function digitsToFind(text: string): string | undefined {
  const words = typedText(text)
  if (!/\d{2}/.test(words) || /[^\d\s()+./-]/.test(words)) return undefined
  const digits = words.replace(/[^\d+]/g, '').replace(COUNTRY, '0')
  return digits.length > FEW ? digits.replace(/^0/, '') : digits
}

export const digitsOf = (number: unknown) => String(number ?? '').replace(/\D/g, '')
