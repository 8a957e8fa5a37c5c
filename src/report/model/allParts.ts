/*
 * Gathers the default export of each module in `parts`, loaded eagerly.
 */
import type { ReportPart } from './reportPart'

const files = import.meta.glob<ReportPart>('./parts/*.ts', { eager: true, import: 'default' })

export const parts = Object.values(files)
