/** A shorter text may stand on any vehicle. */
export const LEAST = 3

/** Whether a text has only what stands on number plates. */
const checkPlateText = (text = '') => /^[a-z\d\s/-]*$/i.test(text)

/** Why nobody can look for a number plate that is typed like this. */
export function plateProblem(text = ''): string | undefined {
  if (!checkPlateText(text)) return 'Special Characters are not allowed.'
  if (!text.trim()) return 'Vehicle registration number cannot be blank.'
  return text.length < LEAST ? 'Please enter atleast 3 characters.' : undefined
}

const plain = (plate = '') => plate.replace(/\s/g, '').toUpperCase()

/** Blanks and capitals tell no plates apart. */
export const samePlate = (one: string | undefined, other: string | undefined) => plain(one) === plain(other)
