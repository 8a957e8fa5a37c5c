import type { PushNotificationSchema } from '@capacitor/push-notifications'
import { constanObject } from '../addresses'
import { getUniqueId } from '../ids'
import { keys } from '../keys'
import { lastUser } from '../lastSession'
import { log } from '../log'
import { webRequestObject } from '../requests'
import { WebRequestType } from '../requestTypes'
import { holder } from '../session'
import { deviceId, platform } from './platform'

/** A message about a record, from the server or from within the application. */
export interface PushMessage {
  /** The record's module; "0" for a notification of its own with answer buttons. */
  modid: string
  id?: string
  title?: string
  message?: string
  /** The kind of toast to show. */
  type?: string
  /** It arrived while the application was in front, and nobody has tapped it yet. */
  foreground?: boolean
  /** It was tapped among the notifications of the device. */
  tap?: boolean
  /** It could not be opened then. By now somebody does something else, and says whether they want it. */
  offered?: boolean
  /** What a notification of its own shows, as a record or its JSON text. */
  custom_data?: unknown
}

const channel = {
  id: 'appchannel',
  name: 'appchannel',
  description: 'appchannel',
  importance: 3,
  vibration: true,
} as const
const plugins = () =>
  Promise.all([import('@capacitor/push-notifications'), import('@capacitor/local-notifications')])

/** Under what the push service knows this device, and what a sign-in tells the server; empty until it has said so. */
export let pushToken = ''

/**
 * Registers the device for messages and hands each to `open`, beginning with one that was parked. A page that can't
 * open records gives none: there messages are parked. Browsers get no others.
 */
export async function startPush(open?: (message: PushMessage) => void): Promise<void> {
  // Whoever pressed a record in a browser whose session had ended, too, is led there once they are back.
  const parked = open && keys.read<ParkedMessage>(PARKED)
  if (parked) {
    forgetParked()
    const { owner, ...message } = parked
    if (owner === holder()) open(message)
  }
  if (platform.name === 'browser') return
  const last = open ? '' : await lastUser()
  // Whoever it came for is led to what it is about once they are in.
  const receive =
    open ??
    ((message: PushMessage) => parkMessage({ ...message, foreground: false, tap: true }, holder() || last))
  const [{ PushNotifications }, { LocalNotifications }] = await plugins()
  await Promise.allSettled([
    PushNotifications.addListener('registration', ({ value }) => deviceRegistered(value)),
    PushNotifications.addListener('registrationError', ({ error }) =>
      log.error(`Push registration: ${error}`),
    ),
    PushNotifications.addListener('pushNotificationReceived', (arrived) => receive(messageOf(arrived, true))),
    PushNotifications.addListener('pushNotificationActionPerformed', ({ notification }) =>
      receive({ ...messageOf(notification, false), tap: true }),
    ),
    LocalNotifications.addListener('localNotificationActionPerformed', ({ notification }) =>
      receive({ ...notification.extra, foreground: false, tap: true }),
    ),
  ])
  // Only some systems know channels.
  PushNotifications.createChannel(channel).catch(() => {})
  try {
    if ((await PushNotifications.requestPermissions()).receive === 'granted')
      await PushNotifications.register()
  } catch (failure) {
    log.error(`Push registration: ${(failure as Error).message}`)
  }
}

const PARKED = 'onNoticationData'
type ParkedMessage = PushMessage & { owner: string }

/** Keeps a message until the person whom it came for is signed in; a newer one takes its place. */
export function parkMessage(message: PushMessage, owner = holder()): void {
  keys.write(PARKED, { ...message, owner })
}

export const forgetParked = () => keys.remove(PARKED)

/** Shows a message that arrived in front among the device's notifications too; tapping it there opens it. */
export async function notifyOnDevice(message: PushMessage): Promise<void> {
  if (platform.name === 'browser') return
  const [, { LocalNotifications }] = await plugins()
  const { title = '', message: body = '' } = message
  const notification = {
    id: getUniqueId() % 2 ** 31,
    title,
    body,
    foreground: true,
    channelId: channel.id,
    extra: message,
  }
  await LocalNotifications.schedule({ notifications: [notification] }).catch(() => {})
}

/** Takes away what the device still shows: the next person would read it, and answer what it asks. */
export async function removeNotifications(): Promise<void> {
  if (platform.name === 'browser') return
  const [{ PushNotifications }, { LocalNotifications }] = await plugins()
  await Promise.allSettled([
    PushNotifications.removeAllDeliveredNotifications(),
    LocalNotifications.removeAllDeliveredNotifications(),
  ])
}

function messageOf({ title, body, data }: PushNotificationSchema, foreground: boolean): PushMessage {
  return { ...data, title: title ?? data.title, message: body ?? data.message, foreground }
}

async function deviceRegistered(token: string): Promise<void> {
  pushToken = token
  const names = {
    old_token: keys.get('old_gcm_token'),
    new_token: token,
    imei_id: await deviceId(),
    platform: platform.name,
  }
  await webRequestObject
    .postRequest('POST', constanObject.reRegisterGCM, names, WebRequestType.reRegisterGCM)
    .then(() => keys.set('old_gcm_token', token))
    // The next page tells the old token again.
    .catch(() => {})
}
