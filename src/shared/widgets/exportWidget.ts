import { address, constanObject } from '@/core/addresses'
import { saveFile } from '@/core/device/files'
import type { Id } from '@/core/ids'
import { webRequestObject } from '@/core/requests'

/** The formats in which a widget can be had, by the numbers that name them. */
export const exportFormats = { CSV: 1, XML: 2 } as const
export type ExportFormat = keyof typeof exportFormats

/** Hands the data of a widget, or of a matched question, to the person as a file. */
export async function exportWidget(
  id: Id,
  format: ExportFormat,
  limits: Record<string, string> = {},
): Promise<void> {
  const url = address(constanObject.DASHBOARD_WIDGETS_EXPORT, id, exportFormats[format], limits)
  const file = await webRequestObject.getDownloadedLink('GET', url, 'exportDashboardWidget', {
    progress: true,
  })
  await saveFile(file, `widget-${id}.${format.toLowerCase()}`)
}
