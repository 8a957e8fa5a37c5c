import type { InjectionKey } from 'vue'

/** Opens the application's menu. Whoever draws the menu provides it; pages without a way back offer it on a phone. */
export const openMenuKey: InjectionKey<() => void> = Symbol('openMenu')
