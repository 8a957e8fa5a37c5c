/** Something as JSON, without the contents of files, which the outbox keeps. */
export function packed(value: unknown): string {
  return JSON.stringify(value, (_name, part) => (part instanceof Blob ? undefined : part))
}
