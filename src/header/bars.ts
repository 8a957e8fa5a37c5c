import type { Counts } from '@/shared/application/feeds/counts'
import type { Tone } from '@/ui/tones'

const tones: Record<string, Tone> = {
  error: 'danger',
  success: 'success',
  information: 'info',
  warning: 'warning',
  alert: 'danger',
}

/** The look of an alert or announcement of some type. */
export const toneOf = (type = ''): Tone => tones[type] ?? 'neutral'

/** What the bar says of messages that still have to be confirmed; nothing when there are none. */
export function mandatoryText({ mandatory }: Counts): string {
  const { count = 0, data = [] } = mandatory ?? {}
  if (count > 1) return `You have ${count} Mandatory Confirmations Outstanding `
  return count ? `Mandatory Confirmation Outstanding:${data[0]?.message_subject ?? ''}` : ''
}
