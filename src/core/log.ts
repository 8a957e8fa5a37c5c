/** Where failures are reported for the people who run the system; never with headers, bodies or positions. */
export interface Log {
  message(text: string): void
  error(text: string): void
  /** Names the device and user in later reports. */
  identify(key: string, value: string): void
}

const toConsole: Log = {
  message: (text) => console.info(text),
  error: (text) => console.warn(text),
  identify: () => {},
}

export const log = globalThis.APP_CONFIG?.log ?? toConsole
