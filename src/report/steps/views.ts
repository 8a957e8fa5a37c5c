import { h, type Component } from 'vue'
import { later } from '@/ui/later'
import SkeletonLines from '@/ui/SkeletonLines.vue'
import { fields } from '@/shared/questions/formFields'
import type { Layout } from '../rules/layout'
import { steps } from '.'
import type { StepDefinition } from './contract'

const place = () => h(SkeletonLines, { lines: 2 })
/** The views that were shown or have come. */
const views = new Map<StepDefinition, Component>()

/** What shows a step. */
export function viewOf(definition: StepDefinition): Component {
  if (!views.has(definition)) views.set(definition, later(definition.view, place))
  return views.get(definition)!
}

/** Brings what all fields need while somebody fills in the first, so that the form can go on without a network. */
export function bringViews({ pages }: Layout): void {
  const asked = new Set(
    pages.flatMap((page) => (page.fieldsType === 'static' ? page.fields : [fields.question])),
  )
  for (const definition of steps) {
    if (!asked.has(definition.field)) continue
    definition.view().then(
      ({ default: shown }) => views.has(definition) || views.set(definition, shown),
      () => {},
    )
  }
}
