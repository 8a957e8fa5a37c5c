import {
  symRoundedCloudOff,
  symRoundedFactCheck,
  symRoundedSchedule,
} from '@quasar/extras/material-symbols-rounded'
import { network } from '@/core/network'
import { spinner } from '@/core/spinner'
import { inComimgMsg } from '@/shared/application/feeds/counts'
import { alerts, type Alert } from '@/shared/application/feeds/feeds'
import {
  canOpenMessage,
  isAboutRecord,
  viewAlertDetail2,
  viewMessage,
} from '@/shared/application/feeds/opening'
import { outbox } from '@/shared/device/outbox/outbox'
import type { Tone } from '@/ui/tones'
import { closePopup, isUrgent, latestFirst, mandatoryText, toneOf } from './bars'

/** A line of what everybody must see. */
export interface Notice {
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

/** All that everybody must see now, the most urgent first. */
export function currentNotices(showWaiting: () => void): Notice[] {
  const shown = latestFirst(alerts.value)
  const mandatory = mandatoryText(inComimgMsg.value)
  const waiting = heldUp()
  const notices: (Notice | false)[] = [
    ...shown.filter(isUrgent).map(ofAlert),
    (!network.online || waiting !== '') && {
      id: 'network',
      tone: 'warning',
      icon: network.online ? symRoundedSchedule : symRoundedCloudOff,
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
  return notices.filter((notice) => notice !== false)
}

const ofAlert = (alert: Alert): Notice => ({
  id: `alert ${alert.unique_id}`,
  tone: toneOf(alert.type),
  alert,
  press: isAboutRecord(alert) ? () => void open(alert) : undefined,
})

async function open(alert: Alert): Promise<void> {
  closePopup(alert)
  await viewAlertDetail2(alert)
}

/** What waits to be sent and isn't just on its way. */
function heldUp(): string {
  const { reports, heldFiles, sending } = outbox.state
  if (network.online && (sending || spinner.visible)) return ''
  if (reports) return `${reports === 1 ? '1 report is' : `${reports} reports are`} waiting to be sent.`
  if (!network.online) return ''
  const files = (count: number) => (count === 1 ? '1 file' : `${count} files`)
  const refused = heldFiles.filter(({ refusal }) => refusal !== undefined).length
  if (refused) return `${files(refused)} could not be sent.`
  const held = heldFiles.length
  return held ? `${files(held)} ${held === 1 ? 'is' : 'are'} waiting to be sent.` : ''
}
