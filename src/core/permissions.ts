import type { Id } from './ids'
import { modules } from './modules'

/** `open` is the right to enter a module at all, be it only to add something. */
export type Action = 'open' | 'view' | 'add' | 'edit' | 'delete'

/** What each permission code allows. */
const allowed: Record<string, Action[]> = {
  // Full Access
  1: ['open', 'view', 'add', 'edit', 'delete'],
  // Manage
  2: ['open', 'view', 'add', 'edit', 'delete'],
  // Read Only
  3: ['open', 'view'],
  // No Access
  4: [],
  // Add Only
  6: ['open', 'add'],
  // Limited Access
  7: ['view'],
}

const LIMITED = '7'
/** Who works where is shown to people as a whole or not at all. */
const undivided: Id[] = [modules.staff, modules.venuesManager]

/** Whether a permission code allows something in a module; the client and the service both decide by this. */
export function allows(code: number | string | undefined, action: Action, module: Id = ''): boolean {
  if (String(code) === LIMITED && undivided.includes(Number(module))) return false
  return allowed[String(code)]?.includes(action) ?? false
}

/** Whether somebody may open the requests and hours of a member of staff: anybody's, or with "Manage" their own. */
export function allowsRecord(code: number | string | undefined, isOwn: boolean): boolean {
  return String(code) === '1' || (String(code) === '2' && isOwn)
}
