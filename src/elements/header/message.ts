import type { Id } from '@/core/ids'

/** Something new in a feed of the header. What it is made of depends on the feed. */
export interface FeedMessage {
  unique_id?: Id
  /** Of alerts and tasks. */
  title?: string
  /** Of alerts and mail, as it is to be shown. */
  time?: string
  name?: string
  /** Formatted in alerts, plain in mail. */
  description?: string
  /** Of alerts the name of a symbol, else the address of a picture. */
  icon?: string
  /** Of an alert's symbol. */
  color?: string
  /** Of tasks. */
  content?: string
  /** When a task is due. */
  date?: string
}

export type FeedType = 'email' | 'alert' | 'task'

/** The organisation's words around a feed. */
export interface FeedLabels {
  TITLE?: string
  YOUHAVE?: string
  NO_RECORDS?: string
  DATE_REQUIRED?: string
}
