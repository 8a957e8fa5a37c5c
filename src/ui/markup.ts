import DOMPurify from 'dompurify'
import { safeSource } from './sources'

const purify = DOMPurify(window)

purify.addHook('uponSanitizeAttribute', (element, attribute) => {
  if (element.tagName !== 'IMG' || attribute.attrName !== 'src') return
  const safe = safeSource(attribute.attrValue) !== undefined
  attribute.keepAttr = safe
  attribute.forceKeepAttr = safe
})

// Links leave the application where it is.
purify.addHook('afterSanitizeAttributes', (element) => {
  if (element.tagName !== 'A' || !element.hasAttribute('href')) return
  element.setAttribute('target', '_blank')
  element.setAttribute('rel', 'noopener noreferrer')
})

/** Formatting, lists, tables, links and pictures of a text from outside, and nothing that runs or asks for input. */
export function cleanMarkup(text: string): string {
  return purify.sanitize(text, {
    USE_PROFILES: { html: true },
    FORBID_TAGS: ['style', 'form', 'input', 'button', 'select', 'textarea', 'option'],
  })
}
