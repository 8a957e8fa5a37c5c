import { shallowRef, watchEffect, type Ref } from 'vue'
import { safeSource } from '@/ui/sources'

/** An address under which the component can show a file, for as long as it is there. */
export function useAddress(source: () => Blob | string | undefined): Readonly<Ref<string | undefined>> {
  const address = shallowRef<string>()
  watchEffect((onCleanup) => {
    const shown = source()
    if (!(shown instanceof Blob)) return void (address.value = safeSource(shown))
    const made = (address.value = URL.createObjectURL(shown))
    onCleanup(() => URL.revokeObjectURL(made))
  })
  return address
}
