/** A condition for new passwords, with the id and default of its text among the labels of "app_common". */
export interface PasswordRule {
  label: number
  text: string
  /** All of these must hold; of the others three. */
  mandatory?: boolean
  met(password: string): boolean
}

/** In the order in which they are shown. */
export const passwordRules: PasswordRule[] = [
  {
    label: 3637,
    text: 'Minimum characters: 10',
    mandatory: true,
    met: (password) => password.length >= 10,
  },
  {
    label: 3638,
    text: 'Maximum characters: 128',
    mandatory: true,
    met: (password) => password.length <= 128,
  },
  {
    label: 3641,
    text: 'Maximum repeated characters in a row: 2',
    mandatory: true,
    // Printable ASCII but the backslash; a letter counts in either case.
    met: (password) => !/([ -[\]-~])\1\1/i.test(password),
  },
  { label: 3639, text: 'Minimum uppercase characters: 1', met: (password) => /[A-Z]/.test(password) },
  { label: 3727, text: 'Minimum lowercase characters: 1', met: (password) => /[a-z]/.test(password) },
  { label: 3640, text: 'Minimum numeric characters: 1', met: (password) => /[0-9]/.test(password) },
  {
    label: 3642,
    text: 'Minimum special characters: 1',
    met: (password) => /[ -/:-@[\]-`{-~]/.test(password),
  },
]

export function isAcceptable(password: string): boolean {
  const met = passwordRules.filter((rule) => rule.met(password))
  const mandatory = passwordRules.filter((rule) => rule.mandatory)
  return mandatory.every((rule) => met.includes(rule)) && met.length >= mandatory.length + 3
}
