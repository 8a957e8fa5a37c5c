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
const layout = new CSSStyleSheet()
document.adoptedStyleSheets.push(layout)

/**
 * Makes a component an element of any page, loaded with its first use. Its properties and methods keep their names;
 * its events become DOM events that bubble and carry what was emitted in `detail`, several values as a list. Children
 * go into the named slots.
 */
export function defineElement(
  tag: string,
  load: () => Promise<{ default: Component }>,
  slots: readonly string[] = [],
): void {
  if (customElements.get(tag)) return
  layout.insertRule(`:where(${tag}:not([hidden])) { display: contents }`)
  const element = defineAsyncComponent(async () => inPage((await load()).default, slots))
  customElements.define(
    tag,
    defineCustomElement(element, {
      shadowRoot: false,
      configureApp(app) {
        app.use(Quasar)
        app.config.errorHandler = tellFailure
      },
    }),
  )
}

/** The component with the page around it as the one that listens to it and calls its methods. */
function inPage(component: Component, slots: readonly string[]) {
  const { props: properties, emits = [] } = component as ComponentOptions
  const events = (emits as string[]).filter((event) => !event.startsWith('update:'))
  return defineComponent({
    shadowRoot: false,
    inheritAttrs: false,
    props: properties,
    setup(props: object, { attrs, expose }: SetupContext) {
      const host = useHost()
      const listeners = Object.fromEntries(
        events.map((event) => [
          toHandlerKey(event),
          (...emitted: unknown[]) => {
            const detail = emitted.length > 1 ? emitted : emitted[0]
            const told = new CustomEvent(event, { detail, bubbles: true, composed: true, cancelable: true })
            host?.dispatchEvent(told)
          },
        ]),
      )
      const children = Object.fromEntries(slots.map((name) => [name, () => h('slot', { name })]))

      const shown = shallowRef<Record<string, unknown>>()
      const methods = {}
      expose(methods)
      // The element offers what it finds here right after it was drawn.
      onMounted(() => {
        for (const name of Object.keys(shown.value ?? {})) {
          Object.defineProperty(methods, name, { enumerable: true, get: () => shown.value?.[name] })
        }
      })
      return () => {
        // What the page says of the element's look goes to the box that is there.
        const look = Object.entries(attrs).filter(([name]) => name === 'class' || name === 'style')
        return h(component, { ...props, ...listeners, ...Object.fromEntries(look), ref: shown }, children)
      }
    },
  } as ComponentOptions)
}
