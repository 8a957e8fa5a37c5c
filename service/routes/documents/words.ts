/** Words that have one, with a mark between them. */
export const line = (mark: string, ...words: unknown[]) =>
  words
    .map((word) => String(word ?? '').trim())
    .filter(Boolean)
    .join(mark)
export const text = (value: unknown) => line('', value) || undefined
export const money = (value: unknown) =>
  value == null || value === '' ? undefined : `£${Number(value).toFixed(2)}`
export const yes = (flag: unknown) => (Number(flag) ? 'Yes' : 'No')
