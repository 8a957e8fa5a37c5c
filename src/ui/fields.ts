/** The element id under which the row of a field stands. */
export const rowId = (name: string) => `field-${name}`

const calm = globalThis.matchMedia?.('(prefers-reduced-motion: reduce)')

/** Brings something into sight, at once where people asked for less movement. */
export function glideTo(element: Element | null | undefined, block: ScrollLogicalPosition = 'start'): void {
  element?.scrollIntoView({ block, behavior: calm?.matches ? 'auto' : 'smooth' })
}

/** Brings a field into sight and puts the cursor there. */
export const goToField = (name: string) => goTo(document.getElementById(rowId(name)))

export function goTo(row: Element | null | undefined): void {
  // The middle of many choices may be all that a phone held sideways shows.
  const isHigh = !!row && row.clientHeight > innerHeight / 2
  glideTo((isHigh && row.querySelector('.field-error')) || row, 'center')
  firstControl(row)?.focus({ preventScroll: true })
}

/** Leads to the first field that something is wrong with. Tells whether there is one. */
export function goToWrong(within: Element | null | undefined): boolean {
  const row = within?.querySelector('.form-row.wrong')
  if (row) goTo(row)
  return !!row
}

export function firstControl(row: Element | null | undefined): HTMLElement | null | undefined {
  return row?.querySelector<HTMLElement>('input, textarea, select, button:not(:disabled), [tabindex="0"]')
}
