/** Something that people can't do without could not be kept. */
export class FullDevice extends Error {
  constructor() {
    super('This device is full. Please delete something on it, such as old photos, and try again.')
  }
}

/**
 * Most entries only save somebody a step, and a device without room for them holds nobody up. Whoever needs one of the
 * others hears of it.
 */
function put(name: string, text: string): void {
  try {
    localStorage.setItem(name, text)
  } catch {
    if ([...sessionKeys, 'attachedRecords', 'configurationOf'].includes(name)) throw new FullDevice()
  }
}

/**
 * The small texts that outlive a page: who is signed in, and what one page or screen hands to the next. Values are
 * texts; records are kept as JSON. Whole lists and configurations belong into the tables, credentials into the
 * device's secure storage.
 */
export const keys = {
  get(name: string): string {
    return localStorage.getItem(name) ?? ''
  },
  set(name: string, value: unknown): void {
    put(name, String(value ?? ''))
  },
  remove(...names: string[]): void {
    for (const name of names) localStorage.removeItem(name)
  },
  /** The record stored under a name; nothing when it is missing or can't be read. */
  read<T>(name: string): T | undefined {
    try {
      return (JSON.parse(keys.get(name)) as T) ?? undefined
    } catch {
      return undefined
    }
  },
  write(name: string, value: unknown): void {
    put(name, JSON.stringify(value))
  },
  clear(): void {
    localStorage.clear()
  },
}

/** Entries that somebody left for themselves; the next person on this device must not find them. */
export const personalKeys = [
  'recentSearches',
  'closedAlerts',
  'attachedRecords',
  'seenOnWall',
  'Custom_notification',
  'Custom_notification_data',
]

/** Entries that say who is signed in and with which rights; nothing from outside may write them. */
export const sessionKeys = [
  'token',
  'userId',
  'staffId',
  'SITE_ID',
  'x-api-key',
  'x-access-token',
  'loginUsername',
  'fullUsername',
  'userAccessName',
  'access_level',
  'is_manager',
  'userEmail',
  'is_pin_allowed',
  'is_pin_available',
  'is_fingerprint_allowed',
  'display_security_question',
  'enabled_change_password',
  'incident_version',
  'loginTimeStamp',
  'refusedSession',
  'lastTouchTimeStamp',
  'locked',
  'stepsLeft',
  'accessToken_aws',
  'idToken_aws',
  'apikey_aws',
  'jwt-token',
]
