import { fields } from '@/shared/questions/formFields'
import type { ReportPageEntry } from '../rules/layout'
import { parts } from './allParts'
import type { ReportState } from './reportPart'

/** The pages without the fields of what the server doesn't tell: it wouldn't take an answer either. */
export function toldPages(pages: ReportPageEntry[], { withheld }: ReportState): ReportPageEntry[] {
  if (!withheld.length) return pages
  const asking = parts
    .filter(({ restore = {} }) => withheld.some((name) => name in restore))
    .flatMap(({ askedBy = [] }) => askedBy)
  // What the police did is asked of offenders alone.
  if (withheld.includes('offender')) asking.push(fields.policeAction)
  return pages
    .map((page) =>
      page.fieldsType === 'static'
        ? { ...page, fields: page.fields.filter((field) => !asking.includes(field)) }
        : page,
    )
    .filter((page) => page.fields.length)
}
