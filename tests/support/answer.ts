import { expect } from 'vitest'
import { questions } from '@/ui/dialogs'

/** Answers what somebody is asked next. */
export async function answer(yes: boolean): Promise<void> {
  await expect.poll(() => questions.length).toBe(1)
  questions[0].answer(yes)
}

/** Says yes to what this work asks, and waits until it is done. */
export async function agree(work: Promise<unknown>): Promise<void> {
  await answer(true)
  await work
}
