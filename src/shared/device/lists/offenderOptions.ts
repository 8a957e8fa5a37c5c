/** A choice of an offender form or filter. */
export interface Option {
  keys: string
  val: string
}

/** The members of the offender search configuration that hold choices. */
const lists = [
  'gender',
  'titles',
  'ethnicity',
  'eyecolour',
  'facialhair',
  'haircolour',
  'build',
  'height',
  'piercings',
  'position',
  'offender_type',
  'tattos',
  'category',
  'severity',
  'form_identity_usr',
  'offender_statement_usr',
] as const

export type OffenderOptions = Record<(typeof lists)[number], Option[]> & Record<string, unknown>

/** The server sends the choices as texts by key; screens want them as lists. Its other members stay as they are. */
export function getAdvanceSearchConfig(configuration: Record<string, unknown> | null): OffenderOptions {
  const converted = lists.map((name) => [
    name,
    Object.entries(configuration?.[name] ?? {}).map(([keys, val]) => ({ keys, val })),
  ])
  return { ...configuration, ...Object.fromEntries(converted) }
}
