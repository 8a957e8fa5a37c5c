/** The size of a text in the theme, in pixels. */
const USUAL = 15

/**
 * Tells the styles by how much somebody has enlarged the letters on their device, as `--letters`: what has a height of
 * its own grows with them. The device changes only how letters are drawn, so a text is measured.
 */
export function followLetters(): void {
  const text = document.createElement('div')
  text.ariaHidden = 'true'
  text.textContent = 'x'
  // Fixed, so that no page gets longer by it.
  text.style.cssText =
    'position: fixed; visibility: hidden; font-size: calc(10 * var(--size-text)); line-height: 1'
  const measure = () => {
    const factor = text.getBoundingClientRect().height / (10 * USUAL)
    const { style, classList } = document.documentElement
    style.setProperty('--letters', String(Math.max(1, factor)))
    classList.toggle('enlarged', factor > 1.05)
  }
  document.body.append(text)
  new ResizeObserver(() => requestAnimationFrame(measure)).observe(text)
}
