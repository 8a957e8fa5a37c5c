import DOMPurify from 'dompurify'
import { safeSource } from './sources'

const purify = DOMPurify(window)

/** Formatting that stays where its text is. What places things could cover the screen around. */
const styles =
  /^(color|background-color|font|text|line-height|vertical-align|white-space|direction|list-style-type|border|padding|margin|width|max-width)/

/** The look that a text gives itself, without what would place it elsewhere or ask for an address. */
function plainStyle(style: string): string {
  const { style: written } = document.createElement('i')
  written.cssText = style
  return [...written]
    .map((name) => [name, written.getPropertyValue(name)])
    .filter(([name, value]) => styles.test(name) && !/url|image|(^|\s)-\d/.test(value))
    .map(([name, value]) => `${name}: ${value}`)
    .join('; ')
}

purify.addHook('uponSanitizeAttribute', (element, attribute) => {
  if (attribute.attrName === 'style') attribute.attrValue = plainStyle(attribute.attrValue)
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
    FORBID_ATTR: ['class', 'id', 'srcset', 'poster', 'background'],
    FORBID_TAGS: ['style', 'form', 'input', 'button', 'select', 'textarea', 'option'],
  })
}

/** A text from another application without that one's look: what remains is what people can set themselves. */
export function plainerMarkup(text: string): string {
  return purify.sanitize(text, {
    ALLOWED_TAGS: [
      ...['a', 'b', 'strong', 'i', 'em', 'u', 's', 'strike', 'del', 'sub', 'sup', 'font', 'br', 'hr', 'img'],
      ...['div', 'p', 'ul', 'ol', 'li', 'blockquote', 'pre', 'h1', 'h2', 'h3', 'h4', 'h5', 'h6'],
      ...['table', 'thead', 'tbody', 'tr', 'th', 'td'],
    ],
    ALLOWED_ATTR: ['href', 'src', 'alt', 'color', 'size', 'face', 'align', 'colspan', 'rowspan'],
    ALLOW_DATA_ATTR: false,
    ALLOW_ARIA_ATTR: false,
  })
}

/** Whether nothing can be seen in a formatted text, however many line breaks it has. */
export const isBlank = (markup: string) => !markup.replace(/<(?!img)[^<>]*>|&nbsp;/gi, '').trim()
