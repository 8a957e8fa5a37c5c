/** Few enough that nobody else waits for them. */
const PORTION = 50

/** Many rows in portions, between which the service answers others. */
export async function* portionsOf<Row>(rows: Row[]): AsyncGenerator<Row[]> {
  for (let first = 0; first < rows.length; first += PORTION) {
    yield rows.slice(first, first + PORTION)
    await new Promise((others) => setImmediate(others))
  }
}
