/** `open` is the right to enter a module at all, be it only to add something. */
export type Action = 'open' | 'view' | 'add' | 'edit' | 'delete'

export const permissionNames: Record<string, string> = {
  1: 'Full Access',
  2: 'Manage',
  3: 'Read Only',
  4: 'No Access',
  6: 'Add Only',
  7: 'Limited Access',
}

const allowed: Record<string, Action[]> = {
  1: ['open', 'view', 'add', 'edit', 'delete'],
  2: ['open', 'view', 'add', 'edit', 'delete'],
  3: ['open', 'view'],
  6: ['open', 'add'],
  7: ['view'],
}

/** What a permission code allows; the client and the service both decide by this. */
export function allows(code: number | string | undefined, action: Action): boolean {
  return allowed[String(code)]?.includes(action) ?? false
}
