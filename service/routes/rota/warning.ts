import type { Store } from '../../store'
import { daysOff } from './daysOff'

interface Planned {
  id: number
  staff_id: number
  day: string
  start_time: string
  end_time: string
}

/** A shift that ends before it begins goes on until the next day. */
const end = (shift: string) => `iif(${shift}.end_time < ${shift}.start_time, '24:00:00', ${shift}.end_time)`

/** What speaks against a shift that was just saved; nothing if its member is free then. */
export function warningOf(store: Store, id: number): string | undefined {
  const { staff_id, day, name } = store.one<Planned & { name: string }>(
    `SELECT shifts.*, first_name || ' ' || last_name AS name FROM shifts JOIN users ON users.id = staff_id
     WHERE shifts.id = ?`,
    [id],
  )!
  const other = store.one<Planned>(
    `SELECT other.* FROM shifts AS saved JOIN shifts AS other
       ON other.staff_id = saved.staff_id AND other.day = saved.day AND other.id <> saved.id
     WHERE saved.id = ? AND other.start_time < ${end('saved')} AND saved.start_time < ${end('other')}`,
    [id],
  )
  const [from, to] = [other?.start_time, other?.end_time].map((time) => time?.slice(0, 5))
  const facts = [
    other && `has another shift from ${from} to ${to}`,
    ...daysOff(store, [staff_id], day, day).map(({ kind }) =>
      kind === 'holiday' ? 'is on holiday' : 'is reported absent',
    ),
  ].filter(Boolean)
  return facts.length ? `${name} ${facts.join(' and ')} that day.` : undefined
}
