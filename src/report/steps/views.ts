import { defineAsyncComponent, h, type Component } from 'vue'
import SkeletonLines from '@/ui/SkeletonLines.vue'
import type { FieldId } from '../model/configuration'
import { fields } from '../rules/fields'
import type { ReportPageEntry } from '../rules/layout'
import { steps } from './index'

/** In milliseconds, until a view is asked for again that the network didn't bring. */
const PAUSE = 1000

const views = new Map<FieldId, Component>(
  [...steps].map(([field, { view }]) => [
    field,
    defineAsyncComponent({
      loader: view,
      loadingComponent: () => h(SkeletonLines, { lines: 2 }),
      onError: (_failure, again) => void setTimeout(again, PAUSE),
    }),
  ]),
)

/** What shows a field of a page. */
export function viewOf(page: ReportPageEntry, field: FieldId): Component | undefined {
  return views.get(page.fieldsType === 'dynamic' ? fields.question : field)
}
