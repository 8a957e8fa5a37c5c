import { del, promisifyRequest } from 'idb-keyval'
import { markRaw } from 'vue'
import { atOnce, device } from '@/core/device/store'
import { getUniqueId, randomKey, type Id } from '@/core/ids'
import { keys } from '@/core/keys'
import { log } from '@/core/log'
import type { Held } from '@/shared/device/outbox/types'
import type { Aside } from '../aside'
import { claim, release } from './claims'
import { mapped } from './difference'
import { leftInEarlierBuild } from './earlierBuild'
import type { FileToSend } from './files'
import { withEachChange, writeAtOnce } from './keeping'

/** The answer may be all that got lost, or the device had no network to send anything. */
export type Silence = 'lost' | 'cut off'

/** Something that was written and that no server has, as far as its writer knows. */
export interface Left {
  /** The service knows it by this. */
  key: string
  /** Of its record, once the server had that. Until 2.0 it was kept in `change`. */
  id?: Id
  /** When it was last sent, in milliseconds. */
  sent: number
  /** Missing until 2.0. */
  silence?: Silence
  /** It was written on since. */
  since?: boolean
  /** A later form had something else in its place. */
  isOther?: boolean
  /** The files that had gone out with it by then, as `Sent.part` names them. Missing until 2.0. */
  went?: string[]
  /** The files that alone are missing, and go by themselves; null where more is. Missing until 2.0. */
  rest?: FileToSend[] | null
  /** One of them failed. */
  held?: Held
  /** All of something new; of what was there before, what its writer changed. */
  change: Record<string, unknown>
  /** How the lists in it were before; nothing for something new. */
  lists?: Record<string, unknown>
  /** What the server had of something new. */
  known?: object
  /** Missing until 2.0. */
  aside?: Aside
}

export const newKey = () => `${getUniqueId()}-${randomKey()}`

/** In milliseconds. A page that is opened anew may be there before the old one has let go of what it had. */
const CLOSING = 1000

/** Where the device keeps all that this person writes about something. */
const namesOf = (about: string) => ['entry', String(keys.get('userId')), about]

/** Everything that the device keeps below a name. */
const below = (name: string[]) => IDBKeyRange.bound(name, [...name, []])

/** Where the device keeps one piece of writing, with its files beside it. One form alone has it until it leaves. */
export class Place {
  left?: Left
  /** What the device has. */
  private last = ''
  /** The files that are kept already: each is written once, not with every key that is pressed. */
  private readonly files = new Set<string>()
  private endKeeping = () => {}
  private isLeft = false

  private constructor(private readonly name: string[]) {
    // The device takes no names that a screen watches.
    markRaw(this)
  }

  /**
   * The place of what this person wrote about something and left, or else a new one. Where the device can't be read,
   * people still have something to write.
   */
  static async take(about: string): Promise<Place> {
    const all = namesOf(about)
    const left = await Place.find(all).catch((failure) =>
      log.error(`What was left could not be read: ${failure}`),
    )
    return left ? left.remembered(all) : Place.begin(about)
  }

  /** A new place, whatever was left. */
  static async begin(about: string): Promise<Place> {
    const all = namesOf(about)
    const place = new Place([...all, newKey()])
    await claim(place.claimed)
    return place.remembered(all)
  }

  /** All that this person left on the device of which nothing but files is missing, where no form has it. */
  static async withRest(isDue: (left: Left) => boolean): Promise<Place[]> {
    const [first, user] = namesOf('')
    const rows = await device('readonly', async (store) => {
      const names = (await promisifyRequest(store.getAllKeys(below([first, user])))) as string[][]
      const all = names.filter(({ length }) => length === 4)
      return Promise.all(
        all.map(async (name) => [name, await promisifyRequest(store.get(name) as IDBRequest<Left>)] as const),
      )
    })
    const found: Place[] = []
    for (const [name, row] of rows) {
      const place = new Place(name)
      if (!row?.rest?.length || !isDue(row) || !(await claim(place.claimed))) continue
      // Another page may have sent it until now.
      if ((await place.read())?.rest?.length) found.push(place)
      else place.leave()
    }
    return found
  }

  /** Keeps something that was written apart from what somebody writes now. */
  static async apart(about: string, left: Left): Promise<Place> {
    const place = new Place([...namesOf(about), newKey()])
    await claim(place.claimed)
    await place.put((place.left = left))
    return place
  }

  /**
   * Brings what was kept under another name until 2.0 under this one, as `become` says. Where nothing but files is
   * missing, these go by themselves.
   */
  static async bringUnder(
    about: string,
    formerly: string,
    become: (left: Left) => Promise<Left>,
  ): Promise<void> {
    let place: Place | undefined
    try {
      place = await Place.find(namesOf(formerly))
      if (!place || place.left!.rest?.length) return
      ;(await Place.apart(about, await become(place.left!))).leave()
      await place.forget()
    } catch (failure) {
      log.error(`What was left could not be brought over: ${failure}`)
    } finally {
      place?.leave()
    }
  }

  private static async find(all: string[]): Promise<Place | undefined> {
    const names = (await device('readonly', (store) =>
      promisifyRequest(store.getAllKeys(below(all))),
    )) as string[][]
    const own = sessionStorage.getItem(all.join(' '))
    // A page that is opened anew goes on with what it had; otherwise what was begun last comes first.
    const found = names
      .filter(({ length }) => length === all.length + 1)
      .sort(([, , , a], [, , , b]) => Number(b === own) - Number(a === own) || (a < b ? 1 : -1))
    for (const name of found) {
      const place = new Place(name)
      if (!(await claim(place.claimed, name.at(-1) === own ? CLOSING : 0))) continue
      try {
        // Another page may have sent it until now.
        if (await place.read()) return place
      } catch (failure) {
        place.leave()
        throw failure
      }
      place.leave()
    }
    return Place.bringOver(all)
  }

  /** What was kept until 2.0 gets a place. */
  private static async bringOver(all: string[]): Promise<Place | undefined> {
    const earlier = await leftInEarlierBuild(all[1], all[2])
    if (!earlier) return undefined
    const { key = newKey(), chosen: _chosen, ...change } = earlier.row
    const place = new Place([...all, newKey()])
    await claim(place.claimed)
    place.left = { key, sent: 0, change }
    await place.put(place.left)
    await del(earlier.name, atOnce)
    return place
  }

  private remembered(all: string[]): this {
    sessionStorage.setItem(all.join(' '), this.name.at(-1)!)
    return this
  }

  /** Whether the device has anything of it. */
  get isKept(): boolean {
    return !!this.last
  }

  get user(): string {
    return this.name[1]
  }

  private get claimed(): string {
    return this.name.join(' ')
  }

  private async read(): Promise<Left | undefined> {
    const [names, values] = await device('readonly', (store) =>
      Promise.all([
        promisifyRequest(store.getAllKeys(below(this.name))),
        promisifyRequest(store.getAll(below(this.name))),
      ]),
    )
    let row: Left | undefined
    const files = new Map<string, Blob>()
    for (const [index, name] of (names as string[][]).entries()) {
      const id = name[this.name.length]
      if (!id) row = values[index] as Left
      else files.set(id, values[index] as Blob)
    }
    for (const [id, file] of files) {
      fileIds.set(file, id)
      this.files.add(id)
    }
    this.last = row ? JSON.stringify(row) : ''
    return (this.left = row && (withFiles(row, files) as Left))
  }

  /** Keeps what `read` answers with each change, and nothing while it answers nothing. */
  keep(read: () => Left | undefined): void {
    this.endKeeping = withEachChange(() => this.put(read()), 'Please send this before you close it.')
  }

  put(left: Left | undefined): Promise<unknown> | undefined {
    const files = new Map<string, Blob>()
    const row = left && withoutFiles(left, files)
    const text = row ? JSON.stringify(row) : ''
    if (text === this.last) return undefined
    if (!row) return this.forget()
    this.last = text
    const fresh = [...files].filter(([id]) => !this.files.has(id))
    const kept = fresh.map(([id, file]): [string[], Blob] => [[...this.name, id], file])
    // A page that closes may break off the writing of a file: until it is there it goes with every change, so that
    // nothing is kept that names a file which isn't.
    return writeAtOnce(...kept, [this.name, row]).then(() => {
      // It may have been sent and removed meanwhile.
      if (this.last) for (const [id] of fresh) this.files.add(id)
    })
  }

  /**
   * The server has it, or its writer gave it up. What is written next is kept again. What the device can't remove is
   * offered once more, and the service knows it by its key.
   */
  async forget(): Promise<void> {
    this.last = ''
    this.files.clear()
    await atOnce('readwrite', (store) => promisifyRequest(store.delete(below(this.name)))).catch((failure) =>
      log.error(`What was written could not be removed: ${failure}`),
    )
  }

  /** Whoever opens the same again, here or in another page, finds what is left. */
  leave(): void {
    // Another form may have it by now.
    if (this.isLeft) return
    this.isLeft = true
    this.endKeeping()
    release(this.claimed)
  }
}

const fileIds = new WeakMap<Blob, string>()

/** Stands for a file that is kept beside what was written. */
interface Filed {
  isFile: string
}

function withoutFiles(value: unknown, files: Map<string, Blob>): unknown {
  if (value instanceof Blob) {
    const isFile = fileIds.get(value) ?? String(getUniqueId())
    fileIds.set(value, isFile)
    files.set(isFile, value)
    return { isFile } satisfies Filed
  }
  return mapped(value, (part) => withoutFiles(part, files))
}

function withFiles(value: unknown, files: Map<string, Blob>): unknown {
  const { isFile } = (value ?? {}) as Partial<Filed>
  return isFile ? files.get(isFile) : mapped(value, (part) => withFiles(part, files))
}
