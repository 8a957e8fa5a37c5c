import { same } from '@/core/compare'
import { getUniqueId, type Id } from '@/core/ids'

/** Something that was changed here: the shift that is gone, and the one that is there now, with its place. */
interface Change<Shift> {
  removed?: Id
  added?: { staff: Id; day: string; shift: Shift }
}

interface KnownChange<Shift> extends Change<Shift> {
  key: number
  /** The server has accepted it, so its next answer shows it. */
  accepted: boolean
}

/** An id for a shift until the server has numbered it. */
export const newId = () => -getUniqueId()
export const isNew = ({ id_ssi }: { id_ssi: Id }) => Number(id_ssi) < 0

/**
 * What was changed here and doesn't stand in the server's last answer yet. It shows at once; what the server refuses is
 * dropped, and everything is as it was.
 */
export class Changes<Shift extends { id_ssi: Id }> {
  private list: KnownChange<Shift>[] = []

  /** Shows a change while it is sent, and until the server shows it itself. */
  async during<Answer>(change: Change<Shift>, send: () => Promise<Answer>): Promise<Answer> {
    const key = getUniqueId()
    this.list.push({ ...change, key, accepted: false })
    try {
      const answer = await send()
      for (const known of this.list) known.accepted ||= known.key === key
      return answer
    } catch (failure) {
      this.drop([key])
      throw failure
    }
  }

  /** To be called before the server is asked anew; what it returns, when the answer is shown. */
  expectAnswer(): () => void {
    const answered = this.list.filter(({ accepted }) => accepted).map(({ key }) => key)
    return () => this.drop(answered)
  }

  /** The shifts of a place as they are now. */
  applied(staff: Id, day: string, shifts: readonly Shift[] = []): readonly Shift[] {
    return this.list.reduce((there, { removed, added }) => {
      const left = there.filter(({ id_ssi }) => !same(removed, id_ssi))
      return added && same(added.staff, staff) && added.day === day ? [...left, added.shift] : left
    }, shifts)
  }

  private drop(keys: number[]): void {
    this.list = this.list.filter(({ key }) => !keys.includes(key))
  }
}
