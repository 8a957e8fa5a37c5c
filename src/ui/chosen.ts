import { toRaw } from 'vue'

/** Whether somebody chose a row of a list. */
export const isAmong = <Row>(chosen: readonly Row[], row: Row) =>
  chosen.some((one) => toRaw(one) === toRaw(row))

export function withChoice<Row>(chosen: readonly Row[], row: Row, now: boolean): Row[] {
  const others = chosen.filter((one) => toRaw(one) !== toRaw(row))
  return now ? [...others, row] : others
}
