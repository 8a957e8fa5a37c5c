import type { PushMessage } from '@/core/device/push'

/** A button under a notification; one with an address opens it. */
export interface Answer {
  button_title: string
  url?: string
}

/** The buttons of a notification, which come as a record or as its JSON text. Without any it can only be closed. */
export function answersOf(message?: PushMessage): Answer[] {
  const { options } = read(message?.custom_data) ?? {}
  return options?.length ? options : [{ button_title: 'Close' }]
}

function read(data: unknown): { options?: Answer[] } | undefined {
  if (typeof data !== 'string') return data as { options?: Answer[] }
  try {
    return JSON.parse(data)
  } catch {
    return undefined
  }
}
