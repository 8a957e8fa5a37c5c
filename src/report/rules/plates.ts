/** A shorter text may stand on any vehicle. */
export const LEAST = 3

type Plate = string | null | undefined

/** Whether a text has only what stands on number plates. */
const checkPlateText = (text: string) => /^[a-z\d\s/-]*$/i.test(text)

/** Why nobody can look for a number plate that is typed like this. */
export function plateProblem(plate: Plate): string | undefined {
  const text = plate ?? ''
  if (!checkPlateText(text)) return 'Special Characters are not allowed.'
  if (!text.trim()) return 'Vehicle registration number cannot be blank.'
  return text.length < LEAST ? 'Please enter atleast 3 characters.' : undefined
}

const plain = (plate: Plate) => (plate ?? '').replace(/\s/g, '').toUpperCase()

/** Blanks and capitals tell no plates apart. */
export const samePlate = (one: Plate, other: Plate) => plain(one) === plain(other)
