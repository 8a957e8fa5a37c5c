import { label } from '@/core/labels'
import { extensionOf } from '@/shared/media/items'
import { listed, sameHeader, type Sheet } from './sheet'
import type { Template } from './templates'

export interface KnownTemplate extends Template {
  header: string[]
}

/** Throws what is wrong, as `templateOf` does, in words for the person who chose the file. */
export function checkName(fileName: string): void {
  if (extensionOf(fileName) !== 'csv') {
    throw new Error(label('app_common', 3682, 'This is not a CSV file.'))
  }
}

/** Nobody turns from a victim into a witness because a file was named or filled in by mistake. */
const isOpposite = (one: Template, other: Template) =>
  one !== other && [one, other].every(({ name }) => ['Victims', 'Witnesses'].includes(name))

/** The template that a file was made from. Its columns decide, and its name only between templates that are alike. */
export function templateOf(fileName: string, sheet: Sheet, templates: KnownTemplate[]): KnownTemplate {
  const fitting = templates.filter(({ header }) => sameHeader(sheet.header, header))
  if (!fitting.length) {
    const text = label('app_common', 3683, 'The first line of this file fits none of the templates.')
    throw new Error([text, ...differences(sheet.header, templates)].join('\n'))
  }
  if (!sheet.records.length) throw new Error(label('app_common', 3684, 'This file has no records.'))
  if (sheet.problems.length) throw new Error(listed(sheet.problems))

  const name = fileName.split('.')[0].toLowerCase()
  const isNamed = ({ label }: Template) => label.split(' ').some((word) => name.includes(word.toLowerCase()))
  const chosen = fitting.length > 1 ? fitting.find(isNamed) : fitting[0]
  if (chosen) {
    const other = templates.find((template) => isOpposite(chosen, template) && isNamed(template))
    if (!other || isNamed(chosen)) return chosen
    throw new Error(`The columns are those of "${chosen.label}", but the file's name says "${other.label}".`)
  }
  const names = fitting.map((template) => `"${template.label}"`).join(' or ')
  throw new Error(`Please put ${names} into the file's name, to say what it holds.`)
}

/** How the columns differ from those of the template that the file was probably made from. */
function differences(header: string[], templates: KnownTemplate[]): string[] {
  const lacking = (names: string[], others: string[]) => names.filter((name) => !others.includes(name))
  const [likeliest] = templates
    .map((template) => ({ missing: lacking(template.header, header), template }))
    .filter(({ missing, template }) => missing.length < template.header.length / 2)
    .sort((one, other) => one.missing.length - other.missing.length)
  if (!likeliest) return []
  const { missing, template } = likeliest
  const unknown = lacking(header, template.header)
  const quoted = (names: string[]) => names.map((name) => `"${name}"`).join(', ')
  if (!missing.length && !unknown.length) return ['The columns are in a different order.']
  return [
    ...(missing.length ? [`Missing: ${quoted(missing)}`] : []),
    ...(unknown.length ? [`Unknown: ${quoted(unknown)}`] : []),
  ]
}

/** A label with its marks, such as "%fileName%", replaced. Marks without a value stay. */
export function filled(text: string, values: Record<string, string | number>): string {
  return text.replace(/%(\w+)%/g, (mark, name: string) => String(values[name] ?? mark))
}
