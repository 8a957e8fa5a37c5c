/*
 * Checks the XML table as a served route sends it.
 */
import fastify from 'fastify'
import { expect, test } from 'vitest'
import { sendTable } from './tableFile'

test('an XML file can be read, whatever somebody has pasted', async () => {
  const app = fastify()
  // Vertical tab and lone surrogate each become a space; the emoji, a proper pair, stays.
  const portions = [[['1 < 2\vand \ud800 😀']]]
  app.get('/', (_request, reply) => sendTable(reply, '2', { title: 'A\0', names: ['Text'], portions }))
  const { body } = await app.inject('/')
  expect(body).toContain('<table title="A ">')
  expect(body).toContain('<value name="Text">1 &lt; 2 and   😀</value>')
})
