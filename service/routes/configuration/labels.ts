import { readdirSync } from 'node:fs'
import type { SignedIn } from '../../sessions'
import type { Store } from '../../store'

/** A label as it is written down: its text alone, or what else belongs to the field that it names. */
type Written =
  | string
  | { text: string; hint?: string; required?: boolean }
  | Record<string, string | Record<string, string>>
type Labels = Record<string, Record<string, Written>>

/** A flag of 25 by 20, drawn with plain bands. */
const flag = (ground: string, ...bands: [colour: string, shape: string][]) =>
  `data:image/svg+xml,${encodeURIComponent(
    `<svg xmlns="http://www.w3.org/2000/svg" viewBox="0 0 25 20"><path fill="${ground}" d="M0 0h25v20H0z"/>${bands
      .map(([colour, shape]) => `<path fill="${colour}" d="${shape}"/>`)
      .join('')}</svg>`,
  )}`

/** A language that people can choose; devices send the whole record back. */
export const languagePack = [
  {
    name: 'English',
    code: 'en',
    selected: 'true',
    flag: flag('#fff', ['#ce1124', 'M10.5 0h4v20h-4zM0 8h25v4H0z']),
  },
  {
    name: 'Français',
    code: 'fr',
    selected: 'false',
    flag: flag('#fff', ['#002654', 'M0 0h8.3v20H0z'], ['#ce1126', 'M16.7 0H25v20h-8.3z']),
  },
]

export const isLanguage = (name: unknown) => languagePack.some((language) => language.name === name)

/** The texts of every file in labels/, all groups and ids together; the same in labels/fr. */
export const languages = { English: await read('labels'), Français: await read('labels/fr') } as Record<
  string,
  Labels
>

async function read(path: string): Promise<Labels> {
  const folder = new URL(`../../data/${path}/`, import.meta.url)
  const all: Labels = {}
  for (const file of readdirSync(folder).filter((name) => name.endsWith('.ts'))) {
    const { default: labels } = (await import(new URL(file, folder).href)) as { default: Labels }
    for (const [group, texts] of Object.entries(labels)) all[group] = { ...all[group], ...texts }
  }
  return all
}

function entry(label: Written, required: boolean) {
  if (typeof label !== 'string' && typeof label.text !== 'string') return label
  const { text, hint = '' } = typeof label === 'string' ? { text: label } : label
  return {
    lable_name: text,
    display_name: text,
    required_information: Number(required),
    question_hint: hint,
    show_profile: 1,
  }
}

const isRequired = (label: Written = '') => typeof label !== 'string' && label.required === true

/** The label texts of a language by group and id, in English where it has none. English says what is required. */
export function labelsIn(language: string) {
  const { English: english, [language]: own = {} } = languages
  return Object.fromEntries(
    Object.entries(english).map(([group, texts]) => [
      group,
      Object.fromEntries(
        Object.entries({ ...texts, ...own[group] }).map(([id, label]) => [
          id,
          entry(label, isRequired(texts[id])),
        ]),
      ),
    ]),
  )
}

export function labelsFor(store: Store, user: SignedIn) {
  const { language } = store.one<{ language: string }>('SELECT language FROM users WHERE id = ?', [user.id])!
  return labelsIn(language)
}

/** The texts of all groups but the incidents', which come as a document of their own. */
export const labelsOf = (store: Store, user: SignedIn) => ({ ...labelsFor(store, user), incident: undefined })

export const incidentLabels = (store: Store, user: SignedIn) => labelsFor(store, user).incident
