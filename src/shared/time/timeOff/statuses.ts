import type { Tone } from '@/ui/tones'

export type Kind = 'holiday' | 'absence'

/** Who decided something about a request and when, by the names that the service reads and those that it answers. */
interface Decision {
  by: { label: string; sent: string; told: string }
  on: { label: string; sent: string; told: string }
  reason?: { label: string; sent: string; told: string }
}

export interface Status {
  code: number
  name: string
  tone: Tone
  /** What is recorded with it, if anything. */
  decision?: Decision
}

const field = (label: string, sent: string, told: string) => ({ label, sent, told })

/** What may become of a request, in the order in which people choose it. Odd spellings are the service's. */
export const statuses: Record<Kind, Status[]> = {
  holiday: [
    { code: 1, name: 'Pending', tone: 'info' },
    {
      code: 2,
      name: 'Approved',
      tone: 'success',
      decision: {
        by: field('Approved By', 'aprovedby', 'approved_by'),
        on: field('Approved Date', 'approveddate', 'approved_date'),
      },
    },
    {
      code: 6,
      name: 'Queried',
      tone: 'warning',
      decision: {
        by: field('Queried By', 'queriedby', 'queried_by'),
        on: field('Queried Date', 'querieddate', 'queried_date'),
      },
    },
    {
      code: 3,
      name: 'Declined',
      tone: 'danger',
      decision: {
        by: field('Declined By', 'declinedby', 'rejected_by'),
        on: field('Declined Date', 'declineddate', 'rejected_date'),
      },
    },
    {
      code: 4,
      name: 'Cancelled',
      tone: 'neutral',
      decision: {
        by: field('Cancelled By', 'cancledby', 'cancelled_by'),
        on: field('Cancelled Date', 'cancleddate', 'cancelled_date'),
      },
    },
    { code: 5, name: 'Closed', tone: 'neutral' },
  ],
  absence: [
    { code: 6, name: 'Open', tone: 'info' },
    {
      code: 7,
      name: 'Query Raised',
      tone: 'warning',
      decision: {
        by: field('Query Raised By', 'queri_raised', 'queried_by'),
        on: field('Query raised date', 'qurie_raised_date', 'queried_date'),
        reason: field('Queried Reason', 'quired_reason', 'queried_reason'),
      },
    },
    { code: 8, name: 'Closed', tone: 'neutral' },
  ],
}

/** The first is what a new request gets. The code 6 means another thing for each kind. */
export const statusOf = (kind: Kind, code: unknown): Status =>
  statuses[kind].find((status) => String(status.code) === String(code)) ?? statuses[kind][0]
