import {
  symRoundedCloudOff,
  symRoundedError,
  symRoundedFactCheck,
  symRoundedSchedule,
} from '@quasar/extras/material-symbols-rounded'
import { network } from '@/core/network'
import { spinner } from '@/core/spinner'
import { alertsOverlay, openAlert } from '@/shared/application/feeds/alertsOverlay'
import { inComimgMsg, type Counts } from '@/shared/application/feeds/counts'
import { isUrgent, type Alert } from '@/shared/application/feeds/feeds'
import { canOpenMessage, isAboutRecord, viewMessage } from '@/shared/application/feeds/opening'
import { outbox } from '@/shared/device/outbox/outbox'
import type { Held } from '@/shared/device/outbox/types'
import type { Tone } from '@/ui/tones'

/** A line of what everybody must see, below the header. */
export interface Bar {
  id: string
  tone: Tone
  icon?: string
  text?: string
  /** The alert that it tells of, with an icon and a text of its own; only these can be closed. */
  alert?: Alert
  /** What pressing it does, in a word. */
  action?: string
  press?: () => void
}

/** Somebody calls for help. */
export const isCall = ({ alert }: Bar) => !!alert && isUrgent(alert)

/** Any other alert. */
export const isNews = ({ alert }: Bar) => !!alert && !isUrgent(alert)

/** All that everybody must see now, the most urgent first. */
export function currentBars(showWaiting: () => void): Bar[] {
  const shown = alertsOverlay.value
  const mandatory = mandatoryText(inComimgMsg.value)
  const { waiting, refused } = heldUp()
  const bars: (Bar | false)[] = [
    ...shown.filter(isUrgent).map(ofAlert),
    (!network.online || waiting !== '') && {
      id: 'network',
      tone: refused ? 'danger' : 'warning',
      icon: !network.online ? symRoundedCloudOff : refused ? symRoundedError : symRoundedSchedule,
      text: network.online ? waiting : `You are offline. ${waiting}`,
      ...(waiting && { action: 'Show', press: showWaiting }),
    },
    mandatory !== '' && {
      id: 'mandatory',
      tone: 'info',
      icon: symRoundedFactCheck,
      text: mandatory,
      ...(canOpenMessage('email') && { action: 'Read', press: () => void viewMessage() }),
    },
    ...shown.filter((alert) => !isUrgent(alert)).map(ofAlert),
  ]
  return bars.filter((bar) => bar !== false)
}

const ofAlert = (alert: Alert): Bar => ({
  id: `alert ${alert.unique_id}`,
  tone: toneOf(alert.type),
  alert,
  press: isAboutRecord(alert) ? () => void openAlert(alert) : undefined,
})

/** What waits to be sent and isn't just on its way. What the server refused comes first: it takes its writer. */
function heldUp(): { waiting: string; refused?: boolean } {
  const { reports, refusals, waitingFiles, sending } = outbox.state
  if (network.online && (sending || spinner.visible)) return { waiting: '' }
  // Where there is a network, what failed once is on its way again soon.
  const isHeld = ({ refusal, failures = 0 }: Held) => !network.online || refusal !== undefined || failures > 1
  const files = waitingFiles.filter(isHeld)
  const refusedFiles = files.filter(({ refusal }) => refusal !== undefined)
  const kinds = [
    { one: 'report', all: reports, refused: refusals.length },
    { one: 'file', all: files.length, refused: refusedFiles.length },
  ]
  const several = (count: number, one: string) => `${count} ${one}${count === 1 ? '' : 's'}`
  for (const { one, refused } of kinds) {
    if (refused) return { waiting: `${several(refused, one)} could not be sent.`, refused: true }
  }
  const held = kinds.filter(({ all }) => all)
  if (!held.length) return { waiting: '' }
  const isOne = reports + files.length === 1
  const all = held.map(({ all, one }) => several(all, one)).join(' and ')
  return { waiting: `${all} ${isOne ? 'is' : 'are'} waiting to be sent.` }
}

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
