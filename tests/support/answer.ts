import { expect } from 'vitest'
import { questions, type Answer } from '@/ui/dialogs'

/** Answers what somebody is asked next. */
export async function answer(given: Answer): Promise<void> {
  await expect.poll(() => questions.length).toBe(1)
  questions[0].answer(given)
}

/** Says yes to what this work asks, and waits until it is done. */
export async function agree(work: Promise<unknown>): Promise<void> {
  await answer(true)
  await work
}
