/** Lets the arrow keys go through the rows of an open menu; the kit knows only the Tab key there. */
export function moveInMenu(event: KeyboardEvent): void {
  const down = event.key === 'ArrowDown'
  // Back closes menus by a key press that comes from no element.
  if (!down && event.key !== 'ArrowUp') return
  const from = event.target as HTMLElement
  const menu = from.closest('.q-menu')
  if (!menu || from.matches('input, textarea')) return
  const rows = [...menu.querySelectorAll<HTMLElement>('.q-item[tabindex="0"]')]
  const place = rows.indexOf(from)
  const next = down ? rows[place + 1] : rows.at(Math.max(place, 0) - 1)
  if (!next) return
  event.preventDefault()
  next.focus()
}
