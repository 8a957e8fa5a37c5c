import type { Counts } from '@/shared/counts/counts'

/** What the banner says of messages that still have to be confirmed; nothing when there are none. */
export function mandatoryText({ mandatory }: Counts): string {
  const { count = 0, data = [] } = mandatory ?? {}
  if (count > 1) return `You have ${count} Mandatory Confirmations Outstanding `
  return count ? `Mandatory Confirmation Outstanding:${data[0]?.message_subject ?? ''}` : ''
}
