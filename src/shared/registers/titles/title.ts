import type { Id } from '@/core/ids'

/** Where the web-monitoring service looks, in the order in which people choose from it. */
export const titleTypes = [
  { id: 13, label: 'Social Profiles' },
  { id: 21, label: 'Dark Web' },
  { id: 14, label: 'Social messages' },
  { id: 15, label: 'App store' },
  { id: 6, label: 'Social media app store' },
  { id: 17, label: 'Market place' },
  { id: 16, label: 'Domains' },
  { id: 18, label: 'Google image search' },
  { id: 19, label: 'Google search' },
]

/** What somebody says of a title. */
export interface TitleFields {
  type: number | ''
  searchTerm: string
  owner: string
  sourceUrl: string
  priorityTerms: string
  keyTerms: string
  blockedTerms: string
  /** The terms are regular expressions. */
  useRegex: boolean
}

/** Something that the web-monitoring service looks for, as it lists it. */
export interface Title extends Omit<TitleFields, 'useRegex'> {
  id: Id
  metaData?: { useRegex?: string }
}

export const blankTitle = (searchTerm = ''): TitleFields => ({
  type: '',
  searchTerm,
  owner: '',
  sourceUrl: '',
  priorityTerms: '',
  keyTerms: '',
  blockedTerms: '',
  useRegex: false,
})

export function fieldsOf(title: Title): TitleFields {
  const blank = blankTitle()
  const known = Object.keys(blank).map((name) => [name, title[name as keyof Title] ?? ''])
  return { ...blank, ...Object.fromEntries(known), useRegex: title.metaData?.useRegex === 'true' }
}
