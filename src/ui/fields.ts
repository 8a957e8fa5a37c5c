/** The element id under which the row of a field stands. */
export const rowId = (name: string) => `field-${name}`

/** Brings a field into sight and puts the cursor there. */
export const goToField = (name: string) => goTo(document.getElementById(rowId(name)))

export function goTo(row: Element | null | undefined): void {
  row?.scrollIntoView({ block: 'center', behavior: 'smooth' })
  firstControl(row)?.focus({ preventScroll: true })
}

export function firstControl(row: Element | null | undefined): HTMLElement | null | undefined {
  return row?.querySelector<HTMLElement>('input, textarea, select, button:not(:disabled), [tabindex="0"]')
}
