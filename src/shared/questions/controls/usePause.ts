import { onUnmounted } from 'vue'
import type { AskedQuestion } from '../asked'
import { problemOf } from '../check'
import type { QuestionHost } from '../host'

/** Nobody wants to read that an address is wrong after its first letter. */
const PAUSE = 700

/**
 * What to call with each key: the host hears of the answer when the person stops typing, or as soon as it is right
 * again. It doesn't hear late of an answer that it has checked meanwhile, as with a quick press of Next.
 */
export function usePause(asked: AskedQuestion, host: QuestionHost): () => void {
  let pause: ReturnType<typeof setTimeout>
  onUnmounted(() => clearTimeout(pause))
  return () => {
    clearTimeout(pause)
    const { checked } = asked
    if (checked && !problemOf(asked)) host.answered(asked)
    else pause = setTimeout(() => asked.checked === checked && host.answered(asked), PAUSE)
  }
}
