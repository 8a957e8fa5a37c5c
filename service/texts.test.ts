/*
 * Checks which text is left of markup, and that long broken markup is read quickly.
 */
import { expect, test } from 'vitest'
import { plain } from './texts'

test.each([
  ['<p>Gate <b>2</b>, now</p>', 'Gate 2, now'],
  ['<style>p { color: red }</style>Keys &amp; cards<script>if (1 > 0) go()</script>', 'Keys & cards'],
  ['<p>H<sub>2</sub>O</p><strong>N</strong>orth', 'H2O North'],
  ['5 < 6', '5 < 6'],
  ['<style>p', ''],
])('%s reads: %s', (markup, text) => expect(plain(markup)).toBe(text))

// Any string passes; what counts is ending within the test's time limit.
test.each(['<', '<style', '<style>', '<a'])('a text of many %s holds nobody up', (part) => {
  expect(plain(part.repeat(300_000))).toEqual(expect.any(String))
})
