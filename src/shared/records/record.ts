import { editedText } from '@/shared/forms/recordForm/texts'
import type { Id } from '@/core/ids'
import type { ModuleRole } from '@/core/modules'
import type { LinkedImage } from '@/shared/media/recordPictures/recordPictures'
import type { Tone } from '@/ui/tones'

/** Something known about a record; without a value it is told as not entered. */
export interface Fact {
  label: string
  value?: string | number | null
  /** Takes the whole line. */
  full?: boolean
  /** What choosing it opens, such as "tel:…". */
  href?: string
  /** What stands in the place of a value, in the organisation's words. */
  missing?: string
}

/** A record of another module that belongs to the one that is shown. */
export interface LinkedRecord {
  /** The number of its module, as messages name it: 258, or "257w". */
  module: Id
  id: Id
  title: string
  text?: string
  state?: string
  tone?: Tone
  /** Where the server has its picture. */
  picture?: string
  /** It is somebody, whose initials stand in for a picture. */
  isPerson?: boolean
  /** The incident that names them: how they were hurt in it can be looked up. */
  incident?: Id
}

export interface Place {
  latitude?: Id | null
  longitude?: Id | null
  name: string
}

/** A part of what belongs to a record. One without links, places and facts is drawn by the slot of its name. */
export interface RecordSection {
  name: string
  label: string
  count?: number
  links?: LinkedRecord[]
  facts?: Fact[]
  places?: Place[]
  /** How near the map of the places begins; it shows them all without it. */
  zoom?: number
}

/** A record as it is shown, whatever its module. */
export interface RecordView {
  title: string
  /** Stands beside a title that many records share. */
  about?: string
  states?: { label: string; tone: Tone }[]
  /** What people must know before they go near; it stands above all else. */
  warnings?: string[]
  facts: Fact[]
  pictures?: LinkedImage[]
  /** Stands in for the picture of something; people have their initials. */
  icon?: string
  /** The records before and after it. */
  link?: { previous?: Id; next?: Id }
  /** Nobody changes it any more. */
  isClosed?: boolean
  /** Notes may be added to it. */
  hasNotes?: boolean
  /** Its notes are there to read wherever else it is looked at. */
  showsNotes?: boolean
  sections?: RecordSection[]
  /** No tasks are given about it. */
  lacksTasks?: boolean
  /** The section that is open at first, where somebody came for it. */
  opens?: string
}

/** Whether the server named a neighbour; 0 is none. */
export const isThere = (neighbour?: Id) => Number(neighbour) > 0

/** Where a record opens that has an address of its own, such as "/profile/7". */
export interface RecordPlace {
  id: string
  /** Of any record like it, such as the next one. */
  address(id: Id): string
  /** Nothing for whoever has no list to go back to. */
  list?: string
  /** The form that changes it, unless it isn't offered here, and what leads there where that isn't "Edit". */
  edit?: string
  editLabel?: string
}

/** How the records of a module are fetched and shown. */
export interface RecordScreen<Detail = unknown> {
  role: ModuleRole
  load(id: Id, signal?: AbortSignal): Promise<Detail>
  view(detail: Detail): RecordView
  /** The address of a record that another module shows, where the server has one number for both. */
  elsewhere?(detail: Detail): string | undefined
}

const MISSING: readonly unknown[] = [undefined, null, '', '<b>Not Entered</b>', '<b>Not Supplied</b>']

/** A value as the server has it, which may be formatted; nothing where it has none, which it may say in words. */
export const supplied = (value: unknown): string | undefined =>
  MISSING.includes(value) ? undefined : String(value)

/** The same as somebody entered it. */
export const entered = (value: unknown): string | undefined => {
  const text = supplied(value)
  return text && editedText(text)
}

/** The words that are there, with a mark between them. */
export const joined = (mark: string, ...words: unknown[]) => words.map(entered).filter(Boolean).join(mark)

/** A person's name from its parts, as far as they are known. */
export const fullName = (...parts: unknown[]) =>
  parts
    .map(entered)
    .filter((part) => part && part !== 'Unknown')
    .join(' ') || 'Unknown'

/** The sections that have something to show. */
export const filled = (...sections: RecordSection[]) =>
  sections.filter(({ links, places, facts, count }) => (links ?? places ?? facts)?.length || count)
