import type { Component, InjectionKey } from 'vue'

/** On a phone the header's tools stand in the home page's own bar. Whoever draws the frame provides them. */
export const headerToolsKey: InjectionKey<Component> = Symbol('headerTools')
