import { defineAsyncComponent, type Component } from 'vue'
import type { FieldId } from '../model/configuration'
import { fields } from '../rules/fields'
import type { ReportPageEntry } from '../rules/layout'
import { steps } from './index'

const views = new Map<FieldId, Component>(
  [...steps].map(([field, { view }]) => [field, defineAsyncComponent(view)]),
)

/** What shows a field of a page. */
export function viewOf(page: ReportPageEntry, field: FieldId): Component | undefined {
  return views.get(page.fieldsType === 'dynamic' ? fields.question : field)
}
