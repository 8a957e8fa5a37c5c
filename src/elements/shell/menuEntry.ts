/** An entry of the side bar or of the list below one of its entries. */
export interface MenuEntry {
  title: string
  /** Name of a symbol; see symbols.ts. */
  icon?: string
  /** Id of the entry's element; its link has the same with "Link" behind it. */
  actionId?: string
  /** Follows `actionPath` or calls `exec`; anything else only shows what lies below. */
  action?: 'route-path' | 'exec' | 'none'
  /** Hash route, such as "#/dashboard/1". */
  actionPath?: string
  exec?: (value?: unknown) => void
  /** What `exec` is called with, unless it is empty. */
  passedValue?: unknown
  /** What the entry opens below itself. */
  submenu?: MenuEntry[]
  /** Below an entry: what kind of line it is. */
  type?: 'subMenuItem' | 'subMenuHeader' | 'subMenuLoader' | 'divider'
  /** Below an entry: it leads to a part of what the line above it does. */
  isPart?: boolean
  /** Below an entry: "ADD_NEW" adds a button that leads to `addNewPath`. */
  buttonType?: 'ADD_NEW'
  addNewPath?: string
  /** How much is new there. */
  count?: number
}

/** Does what a click on an entry means beyond following its link. */
export function run(entry: MenuEntry): void {
  if (entry.action !== 'exec') return
  if (entry.passedValue) entry.exec?.(entry.passedValue)
  else entry.exec?.()
}
