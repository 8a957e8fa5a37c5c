/*
 * Builds the addresses of the venue pages; profile and editing share one path and differ by a
 * parameter.
 */
import { address } from '@/core/addresses'
import type { Id } from '@/core/ids'

const PROFILE = '/employmentMain/venueDetail'

/** Where venues are listed and shown. */
export const venueAddresses = {
  directory: '/employmentMain/venueDirectory',
  profile: PROFILE,
  of: (id: Id) => address(PROFILE, { id }),
  edit: (id: Id) => address(PROFILE, { pane: 'edit', id }),
}
