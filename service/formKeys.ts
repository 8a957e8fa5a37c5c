/**
 * A form has a key, and what goes out with it adds an id of its own: "key 7". The receipt of a file names the record, too,
 * since the same file may come to several: "key 7 for 123".
 */
export const keyFor = (sent: string, record: number | string) => `${sent} for ${record}`

export function cutKey(key: string): { form: string; part: string } {
  const [form, ...part] = key.replace(/ for .*/, '').split(' ')
  return { form, part: part.join(' ') }
}
