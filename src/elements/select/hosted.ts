/*
 * Connects an element's props to `HostedOptions`: rows, pause and paging flow in through effects,
 * wishes go out through `emit`. The effects run at once, so all is set before `start` asks for the
 * first entries.
 */
import { nextTick, onMounted, ref, watch, watchEffect, type Ref } from 'vue'
import { chosenIn } from './choice'
import { HostedOptions, type Ask } from './options'

interface HostedProps {
  readonly type?: 'single' | 'multiple'
  readonly value?: unknown
  readonly debounce?: number
  readonly disabled?: boolean
}

interface Emit {
  (wish: 'init'): void
  (wish: 'loadMore'): void
  (wish: 'filterChange', detail: { text: string }): void
}

/** What an element offers, and what is chosen in it, as the page around it says. */
export function useHosted<Row extends object>(
  props: HostedProps,
  rows: () => readonly Row[] | undefined,
  emit: Emit,
) {
  const options = new HostedOptions<Row>(emit as Ask)
  const chosen = ref([]) as Ref<Row[]>

  watchEffect(() => (chosen.value = chosenIn<Row>(props.value, props.type === 'multiple')))
  // Without rows from the page, those already offered stay.
  watchEffect(() => {
    const given = rows()
    if (given) options.rows = given
  })
  watchEffect(() => (options.debounce = props.debounce ?? 0))
  watchEffect(() => (options.paged = !props.disabled))
  // A page that turns `disabled` on has nothing more to give, so loading ends with the rows at
  // hand.
  watch(
    () => props.disabled,
    (disabled) => disabled && options.complete(),
  )
  // Not before the page can answer.
  onMounted(() => nextTick(() => options.start()))
  return { options, chosen }
}
