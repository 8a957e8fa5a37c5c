/** An id as the server sends it, now a number and now a text; `same` compares them. */
export type Id = number | string

let last = 0

/** A temporary id for something that the server hasn't numbered yet: the time in milliseconds, never the same twice. */
export function getUniqueId(): number {
  return (last = Math.max(Date.now(), last + 1))
}

/** Two devices may have the same time. Pages without encryption have no `randomUUID`. */
export const randomKey = () => Math.random().toString(36).slice(2)

/** This page for as long as it is open: one person may have several. */
export const pageKey = randomKey()
