import {
  inject,
  onBeforeUnmount,
  provide,
  ref,
  useTemplateRef,
  watch,
  type ComponentPublicInstance,
  type InjectionKey,
  type Ref,
} from 'vue'
import { goTo } from './fields'

/** A field in which somebody is typing what isn't a value yet. */
interface TypedField {
  /** Takes what is typed as it is. If that is no value, the field says so. */
  finish: () => boolean
  goThere: () => void
}

const typingKey: InjectionKey<Set<TypedField>> = Symbol('fields in which somebody is typing')

/**
 * For whatever saves or goes on with what stands in the fields below it. What this returns tells whether all that is
 * typed there has become a value; if not, it leads to the field.
 */
export function useTypedFields(): () => boolean {
  const typing = new Set<TypedField>()
  provide(typingKey, typing)
  return () => {
    const unfinished = [...typing].find((field) => !field.finish())
    unfinished?.goThere()
    return !unfinished
  }
}

/** For a field that may hold what is no value yet: while that is so, whatever saves asks it first. */
export function useUnfinished(field: TypedField) {
  const typing = inject(typingKey, () => new Set(), true)
  const end = () => void typing.delete(field)
  onBeforeUnmount(end)
  return { begin: () => void typing.add(field), end, isOpen: () => typing.has(field) }
}

interface Writing {
  /** The value that a text means; nothing for one that means none, or one that isn't allowed here. */
  read: (text: string) => string | undefined
  show: (value: string) => string
  /** Texts that are whole while somebody still types. Shorter ones may go on, and wait until the field is left. */
  whole: RegExp
  /** Whether there has to be a value: then an emptied field is an unfinished one. */
  needed?: () => boolean
  /** What is wrong with a text. */
  complaint: (text: string) => string
}

/**
 * A value that people type. What stands behind keeps the value that it had until there is a new one, or the field is
 * emptied. The view's `ref="field"` is where people are led to.
 */
export function useTyped(
  value: Ref<string | null | undefined>,
  { read, show, whole, needed, complaint }: Writing,
) {
  const text = ref('')
  const wrong = ref('')
  const field = useTemplateRef<ComponentPublicInstance>('field')
  const { begin, end, isOpen } = useUnfinished({ finish, goThere: () => goTo(field.value?.$el) })

  /** What is left of the value when its end was taken away means no other one yet: "02-01-20" of 02-01-2027. */
  function meant(): string | undefined {
    const now = read(text.value)
    const isBeginning = !!value.value && show(value.value).startsWith(text.value.trim())
    return isBeginning && now !== value.value ? undefined : now
  }

  function set(now: string) {
    text.value = show(now)
    wrong.value = ''
    end()
  }
  watch(
    value,
    (now) => {
      if (!now || now !== read(text.value)) set(now || '')
    },
    { immediate: true },
  )

  function type(words: string | number | null) {
    text.value = String(words ?? '')
    wrong.value = ''
    const isEmpty = !text.value.trim()
    const none = needed?.() ? undefined : ''
    const now = isEmpty ? none : whole.test(text.value.trim()) ? read(text.value) : undefined
    if (now === undefined) return begin()
    end()
    value.value = now
  }

  function choose(now: string) {
    set(now)
    value.value = now
  }

  function finish(): boolean {
    const now = meant()
    if (now) text.value = show(now)
    if (!isOpen()) return true
    if (now) choose(now)
    else wrong.value = complaint(text.value)
    return !!now
  }

  return { text, wrong, type, choose, finish }
}
