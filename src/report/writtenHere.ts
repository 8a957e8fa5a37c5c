import { same } from '@/core/compare'
import { outbox } from '@/shared/device/outbox/outbox'
import { contentOf, readQueue } from '@/shared/device/outbox/queue'
import type { Fact } from '@/shared/records/record'
import type { FormConfiguration } from './model/configuration'
import { ReportForm } from './model/reportForm'
import type { Content } from './model/writings'
import { ownWords } from './ownWords'
import { keptState } from './unfinished'

/** What somebody wrote and added in a form that they may no longer open. */
export interface WrittenHere {
  words: Fact[]
  files: { name: string; content: Blob }[]
}

/** By the name under which the device keeps the form. Until 2.0 nothing told what in it was written here. */
export async function writtenHere(
  name: string,
  configuration: FormConfiguration,
): Promise<WrittenHere | undefined> {
  const left = await keptState(name)
  if (!left?.before) return undefined
  const form = new ReportForm(configuration, { steps: [], outbox }, { left })
  form.leave()
  const words = ownWords(JSON.parse(form.askedContent) as Content, left.before, configuration)
  const { createReportFiles: rows } = await readQueue()
  const own = rows.filter(({ incidentTempId }) => same(incidentTempId, left.report.incidentTempId))
  const contents = (await Promise.all(own.map(contentOf))).filter((content) => content !== undefined)
  const files = contents.map((content) => ({
    name: content instanceof File ? content.name : 'file',
    content,
  }))
  return words.length || files.length ? { words, files } : undefined
}
