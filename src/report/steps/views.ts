import { h, type Component } from 'vue'
import { later } from '@/ui/later'
import SkeletonLines from '@/ui/SkeletonLines.vue'
import type { FieldId } from '../model/configuration'
import { fields } from '../rules/fields'
import type { ReportPageEntry } from '../rules/layout'
import { steps } from './index'

const place = () => h(SkeletonLines, { lines: 2 })
/** The views that were shown or have come. */
const views = new Map<FieldId, Component>()

/** What shows a field of a page. */
export function viewOf(page: ReportPageEntry, field: FieldId): Component | undefined {
  const name = page.fieldsType === 'dynamic' ? fields.question : field
  const step = steps.get(name)
  if (step && !views.has(name)) views.set(name, later(step.view, place))
  return views.get(name)
}

/** Brings what all fields need while somebody fills in the first, so that the form can go on without a network. */
export function bringViews(): void {
  for (const [name, { view }] of steps) {
    view().then(
      ({ default: shown }) => views.has(name) || views.set(name, shown),
      () => {},
    )
  }
}
