import { h, type Component } from 'vue'
import { later } from '@/ui/later'
import SkeletonLines from '@/ui/SkeletonLines.vue'
import type { FieldId } from '../model/configuration'
import { fields } from '../rules/fields'
import type { ReportPageEntry } from '../rules/layout'
import { steps } from './index'

const place = () => h(SkeletonLines, { lines: 2 })
const views = new Map<FieldId, Component>([...steps].map(([field, { view }]) => [field, later(view, place)]))

/** What shows a field of a page. */
export function viewOf(page: ReportPageEntry, field: FieldId): Component | undefined {
  return views.get(page.fieldsType === 'dynamic' ? fields.question : field)
}

/** Brings what all fields need while somebody fills in the first, so that the form can go on without a network. */
export function bringViews(): void {
  for (const { view } of steps.values()) view().catch(() => {})
}
