import { shallowReactive, type Component, type InjectionKey, type Ref } from 'vue'

/** Opens the application's menu. Whoever draws the menu provides it; pages without a way back offer it on a phone. */
export const openMenuKey: InjectionKey<() => void> = Symbol('openMenu')

/** A route, what happens on the way back, or the screen that people came from, which is then named. */
export type WayBack = string | (() => void) | { path: string; title: string }

/** Hears of each page that is there to be read, which may be later than its address. */
export const pageShownKey: InjectionKey<() => void> = Symbol('pageShown')

/** Where a part of the page may put buttons beside its title, while there is room. */
export const pageToolsKey: InjectionKey<Ref<HTMLElement | null>> = Symbol('pageTools')

/** What the application's header adds to every page. */
export interface HeaderParts {
  /** Stands at the end of a phone's bar; `beside` says whether the page has buttons of its own there. */
  tools: Component<{ beside: boolean }>
  /** Stands above the content. */
  filters: Component
  /** The call for help, beside a phone's main action. */
  help: Component
}

export const headerPartsKey: InjectionKey<HeaderParts> = Symbol('headerParts')

/** What a page offers in the menu beside a phone's title. */
export interface MenuEntry {
  icon: string
  label: string
  run: () => unknown
}

export const menuEntries = shallowReactive<MenuEntry[]>([])
