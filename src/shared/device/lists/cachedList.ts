import { configuration } from '@/core/configuration'
import type { RequestOptions } from '@/core/requests'
import { dataBaseObj, type CacheTable } from '@/core/tables'
import { shared } from './once'

/** A fetch may serve several callers, so none of them can end it. */
export type FetchOptions = Pick<RequestOptions, 'progress' | 'onMove'>

/**
 * A whole list of the server that changes rarely, kept on the device so that screens have it at once and without a
 * network.
 */
export class CachedList<T> {
  private held?: { value: T; during: unknown }
  private options?: FetchOptions
  private readonly replace = shared(async (onMove) => {
    const value = await this.fetch({ ...this.options, onMove })
    const document = { [this.table]: value }
    // Without room for it this page has it all the same, and the next one asks anew.
    if (value !== undefined) await configuration.replace(document).catch(() => configuration.show(document))
    this.held = value === undefined ? undefined : { value, during: configuration.get('userInfo') }
  })

  constructor(
    private readonly table: CacheTable,
    private readonly fetch: (options?: FetchOptions) => Promise<T>,
  ) {}

  /** What the device has; nothing while it never got the list. */
  async stored(): Promise<T | undefined> {
    // Every download of the configuration brings a new user record, and may bring this list too.
    const during = configuration.get('userInfo')
    if (this.held && this.held.during === during) return this.held.value
    const value = await dataBaseObj.firstRow<T>(this.table)
    this.held = value === undefined ? undefined : { value, during }
    return value
  }

  /** The list, from the server if the device has none. A failure rejects, and the next call tries again. */
  async get(options?: FetchOptions): Promise<T> {
    return (await this.stored()) ?? this.refresh(options)
  }

  /** Fetches the list anew, once for all who ask meanwhile, and replaces the stored one whole. */
  async refresh(options?: FetchOptions): Promise<T> {
    await this.renew(options)
    return (await this.stored())!
  }

  /** The same for whoever doesn't read it. */
  renew(options?: FetchOptions): Promise<void> {
    this.options = options
    return this.replace()
  }
}
