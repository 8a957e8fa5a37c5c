import type { FastifyReply } from 'fastify'
import { Readable } from 'node:stream'
import { CSV_BEGIN, csvRows } from '../src/core/csv'
import { escaped } from '../src/core/escaped'
import { Refusal } from './refusal'

export type TableRow = (string | number)[]

/** A table as text that goes out piece by piece. */
interface Format {
  type: string
  begin: string
  rows(rows: TableRow[]): string
  end: string
}

/** No XML has these letters, however they are written: nobody could open a file with one. */
const foreign = /[^\t\n\r -\ud7ff\ue000-\ufffd\u{10000}-\u{10ffff}]/gu
const xmlText = (value: unknown) => escaped(String(value).replace(foreign, ' '))

function csv(_title: string, names: string[]): Format {
  const rows = (some: TableRow[]) => `${csvRows(some)}\r\n`
  return { type: 'text/csv; charset=utf-8', begin: CSV_BEGIN + rows([names]), rows, end: '' }
}

function xml(title: string, names: string[]): Format {
  const row = (cells: TableRow) =>
    cells.map((cell, place) => `<value name="${xmlText(names[place])}">${xmlText(cell)}</value>`).join('')
  return {
    type: 'application/xml; charset=utf-8',
    begin: `<?xml version="1.0" encoding="UTF-8"?>\n<table title="${xmlText(title)}">\n`,
    rows: (some) => some.map((cells) => `  <row>${row(cells)}</row>\n`).join(''),
    end: '</table>\n',
  }
}

const formats: Record<string, typeof csv | undefined> = { 1: csv, 2: xml }

/** A table that is there to be saved as a file. */
export interface Table {
  title: string
  /** The names of its columns. */
  names: string[]
  /** All of its rows, which may be many. */
  portions: Iterable<TableRow[]> | AsyncIterable<TableRow[]>
}

/** Answers with a table in the format that a number names: 1 CSV, 2 XML. */
export function sendTable(reply: FastifyReply, format: string, { title, names, portions }: Table) {
  const make = formats[format]
  if (!make) throw new Refusal(422, 'There is no such format.')
  const { type, begin, rows, end } = make(title, names)
  async function* text() {
    yield begin
    for await (const some of portions) if (some.length) yield rows(some)
    yield end
  }
  return reply.type(type).send(Readable.from(text()))
}
