import { Quasar } from 'quasar'
import {
  defineAsyncComponent,
  defineComponent,
  defineCustomElement,
  h,
  onMounted,
  shallowRef,
  toHandlerKey,
  useHost,
  type Component,
  type ComponentOptions,
  type SetupContext,
} from 'vue'
import { tellFailure } from '@/ui/notices'

// An element takes no room of its own: what it shows stands where the element stands.
const layout = document.head.appendChild(document.createElement('style'))

export interface ElementOptions {
  /** The places that take children of the element. */
  slots?: readonly string[]
  /** What pages may call. */
  methods?: readonly string[]
  /** It has no ground of its own, so its letters are those of the page. */
  plain?: boolean
}

/**
 * Makes a component an element of any page, loaded with its first use. Its properties and methods keep their names;
 * its events become DOM events that bubble and carry what was emitted in `detail`, several values as a list.
 */
export function defineElement(
  tag: string,
  load: () => Promise<{ default: Component }>,
  options: ElementOptions = {},
): void {
  if (customElements.get(tag)) return
  layout.append(`:where(${tag}:not([hidden])) { display: contents }\n`)
  const component = defineAsyncComponent(async () => inPage((await load()).default, options))
  const element = defineCustomElement(component, {
    shadowRoot: false,
    configureApp(app) {
      app.use(Quasar)
      app.config.errorHandler = tellFailure
      // Each element is an application of its own, and would begin to count the ids in its markup anew.
      app.config.idPrefix = `qn-${++made}`
    },
  })
  for (const name of options.methods ?? []) Object.assign(element.prototype, { [name]: onceDrawn(name) })
  customElements.define(tag, element)
}

let made = 0
const DRAWN = 'qn-drawn'

/** Stands for a method until the element offers it itself, so that a page may call it at once. */
function onceDrawn(name: string) {
  return async function (this: HTMLElement, ...given: unknown[]): Promise<unknown> {
    await new Promise((drawn) => this.addEventListener(DRAWN, drawn, { once: true }))
    return (this as unknown as Record<string, (...given: unknown[]) => unknown>)[name](...given)
  }
}

/** The component with the page around it as the one that listens to it and calls its methods. */
function inPage(component: Component, { slots = [], plain }: ElementOptions) {
  const { props: properties, emits = [] } = component as ComponentOptions
  const events = (emits as string[]).filter((event) => !event.startsWith('update:'))
  const isSwitch = (name: string) => [properties[name].type].flat().includes(Boolean)
  return defineComponent({
    shadowRoot: false,
    inheritAttrs: false,
    props: properties,
    setup(given: Record<string, unknown>, { attrs }: SetupContext) {
      const host = useHost()!
      // On other pages our styles hold only below this mark; see tools/elementsForPages.ts. What merely holds content
      // of the page has none.
      if (!plain || !slots.length) host.setAttribute('qn-look', plain ? 'plain' : 'own')
      const listeners = Object.fromEntries(
        events.map((event) => [
          toHandlerKey(event),
          (...emitted: unknown[]) => {
            const detail = emitted.length > 1 ? emitted : emitted[0]
            const told = new CustomEvent(event, { detail, bubbles: true, composed: true, cancelable: true })
            host.dispatchEvent(told)
          },
        ]),
      )
      const children = Object.fromEntries(slots.map((name) => [name, () => h('slot', { name })]))

      const shown = shallowRef<Record<string, unknown>>()
      // One that left the page and comes back is drawn anew, and offers what it shows now.
      onMounted(() => {
        const offered = shown.value!
        for (const name of Object.keys(offered)) {
          Object.defineProperty(host, name, { configurable: true, get: () => offered[name] })
        }
        host.dispatchEvent(new Event(DRAWN))
      })
      return () => {
        // What the page says of the element's look goes to the box that is there.
        const look = Object.entries(attrs).filter(([name]) => name === 'class' || name === 'style')
        // Plain markup can only say "false" to switch off what is on by itself.
        const said = Object.entries(given).map(([name, value]) => [
          name,
          value === 'false' && isSwitch(name) ? false : value,
        ])
        return h(component, { ...Object.fromEntries([...said, ...look]), ...listeners, ref: shown }, children)
      }
    },
  } as ComponentOptions)
}
