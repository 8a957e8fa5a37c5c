import { csvRows } from '@/core/csv'
import { saveFile } from '@/core/device/files'
import { failureText } from '@/core/failure'
import { label } from '@/core/labels'
import { Screen } from '@/core/screen'
import {
  isTokenRefused,
  logOnToStorage,
  storage,
  withCredentials,
} from '@/shared/application/session/storageLogon'
import { Sent } from '@/shared/forms/entries/entry'
import { confirm, inform } from '@/ui/dialogs'
import { checkName, filled, templateOf, type KnownTemplate } from './check'
import { ImportCsvService } from './requests'
import { readSheet, textOf } from './sheet'
import { offeredTemplates, type Template, type TemplateName } from './templates'

/** Files whose import nobody has confirmed yet. */
const unheard = new Map<string, Sent>()

/** Brings records from a file into the registers, by way of the storage service. */
export class CsvImport extends Screen {
  /** The file that is being imported or was refused. */
  fileName = ''
  /** Why the last file or template didn't make it. */
  failure = ''
  private readonly headers = new Map<string, string[]>()

  constructor(private readonly names: readonly TemplateName[]) {
    super()
    // Whoever came straight to a list hasn't been let into the storage service yet.
    if (!storage.bulkIncidentImport) void logOnToStorage()
  }

  get templates(): Template[] {
    return storage.bulkIncidentImport ? offeredTemplates(this.names) : []
  }

  forget(): void {
    this.fileName = this.failure = ''
  }

  /** Hands out an empty file with the columns that an import of this kind needs. */
  async saveTemplate({ name, url }: Template): Promise<void> {
    this.forget()
    try {
      const header = await this.fetchHeader(url)
      await saveFile(new Blob([csvRows([header]) + '\n'], { type: 'text/csv' }), `${name}.csv`)
    } catch (failure) {
      this.failure = failureText(failure)
    }
  }

  /** Checks a file, asks, and sends it. Whether its records have arrived. */
  async take(file: File): Promise<boolean> {
    this.forget()
    this.fileName = file.name
    try {
      checkName(file.name)
      const sheet = readSheet(textOf(await file.arrayBuffer()))
      const { url } = templateOf(file.name, sheet, await this.known())
      if (!(await this.agreed(sheet.records.length))) return false
      // It may have arrived all the same when no answer came, so the same file goes as the same import again.
      const name = [file.name, file.size, file.lastModified].join()
      const sent = unheard.get(name) ?? Sent.once()
      unheard.set(name, sent)
      await withCredentials(async () => {
        const place = await ImportCsvService.uploadCsvFetch(url, file.name, sent)
        await ImportCsvService.uploadCsvPut(place.url, file)
      }, isTokenRefused)
      unheard.delete(name)
    } catch (failure) {
      this.failure = failureText(failure)
      return false
    }
    await inform({
      text: [
        `${file.name} ${label('app_common', 3674, 'has arrived.')}`,
        label('app_common', 3675, 'Its records show up as soon as they are imported.'),
      ].join('\n'),
      yes: label('app_common', 3687, 'OK'),
    })
    this.forget()
    return true
  }

  /** The templates with their columns. */
  private known(): Promise<KnownTemplate[]> {
    return Promise.all(
      this.templates.map(async (template) => {
        const header = this.headers.get(template.url) ?? (await this.fetchHeader(template.url))
        return { ...template, header }
      }),
    )
  }

  private async fetchHeader(url: string): Promise<string[]> {
    const header = await withCredentials(() => ImportCsvService.getCsvHeaders(url), isTokenRefused)
    this.headers.set(url, header)
    return header
  }

  private async agreed(recordCount: number): Promise<boolean> {
    const text = label('app_common', 3685, 'Import %fileName%? Number of records: %recordCount%.')
    const agreed = await confirm({
      text: filled(text, { recordCount, fileName: this.fileName }),
      yes: label('app_common', 3688, 'Yes'),
      no: label('app_common', 3464, 'No'),
    })
    if (!agreed) this.forget()
    return agreed
  }
}
