/*
 * Turns the configured incident types into menu entries, one for each type and category with a
 * usable outcome. Outcomes are sorted, filtered by `isUsable` and grouped; the group travels as
 * `passedValue`, which `exec` expects back and gives to `open`.
 */
import { listOf } from '@/core/compare'
import type { Id } from '@/core/ids'
import { allows } from '@/core/permissions'
import { isReadOnly } from '@/core/rights'
import type { MenuEntry } from '@/elements/shell/menuEntry'
import type { QuickAdd, QuickAddOutcome } from '@/shared/application/navigation/additions'

export interface QuickAddType {
  type_id: Id
  type_name: string
  icon: string
  outcome: QuickAddOutcome[]
}

/**
 * Compares character codes, not by language: 'Gamma' comes before 'beta'.
 */
const byCode = (a: string, b: string) => (a < b ? -1 : a > b ? 1 : 0)

/** An entry for each type of incident and category that can be reported in a few taps. */
export function quickAddEntries(types: QuickAddType[], open: (chosen: QuickAdd) => void): MenuEntry[] {
  return types
    .toSorted((a, b) => byCode(a.type_name, b.type_name))
    .flatMap(({ type_id, type_name, icon, outcome }, type) => {
      // One without its category must not take the whole menu away.
      const sorted = listOf(outcome)
        .filter(({ category }) => category)
        .toSorted((a, b) => byCode(a.category.name, b.category.name))
      const usable = sorted.filter(isUsable)
      // A set keeps the order of insertion, so the categories stay sorted by name.
      const categories = [...new Set(usable.map(({ category }) => category.id))]
      const sets = categories.map((id) => usable.filter(({ category }) => category.id === id))
      // The id joins the type's position with that of the group's last outcome among all sorted
      // ones, so categories of one type never share it.
      return sets.map((outcomeSet) => ({
        type: 'subMenuItem' as const,
        title: [type_name, outcomeSet[0].category.name].filter(Boolean).join('-'),
        actionId: `sideMenuItemQuickAdd${type}-${sorted.indexOf(outcomeSet.at(-1)!)}`,
        action: 'exec' as const,
        exec: (chosen: unknown) => open(chosen as QuickAdd),
        passedValue: { outcomeSet, typeName: type_name, icon, typeId: type_id },
      }))
    })
}

function isUsable({ category, question_group }: QuickAddOutcome): boolean {
  const mayAdd = allows(category.access_permission, 'add') && !isReadOnly(category.id)
  // An empty array is truthy, hence the extra check.
  return mayAdd && !!question_group && !Array.isArray(question_group)
}
