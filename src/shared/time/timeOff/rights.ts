import { same } from '@/core/compare'
import type { Id } from '@/core/ids'
import { keys } from '@/core/keys'
import { allowsRecord } from '@/core/permissions'
import { permission, type Subject } from '@/core/rights'

export const isOwn = (owner: Id | undefined) => same(owner, keys.get('staffId'))

/** Whether the user may open somebody's request or working hours, to change or delete them. */
export const mayOpen = (module: Subject, owner: Id | undefined) =>
  allowsRecord(permission(module), isOwn(owner))

/** "Full Access": who has it decides, and acts for others. */
export const hasFullAccess = (module: Subject) => same(permission(module), 1)
