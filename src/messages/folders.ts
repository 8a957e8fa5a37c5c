import type { LocationQuery } from 'vue-router'
import { constanObject } from '@/core/addresses'
import { isOn } from '@/core/compare'
import { moduleName } from '@/core/menus'
import { modules, type ModuleRole } from '@/core/modules'
import { can } from '@/core/rights'
import { inComimgMsg, type Counts } from '@/shared/application/feeds/counts'
import { isMessagePlace, type MessagePlace } from './message'
import type { MessageRow } from './messageList'

interface Folder {
  title: () => string
  url: string
  parameters?: object
  /** Whoever may look at one of these finds the folder. */
  modules: readonly ModuleRole[]
  /** Where its in-mail is read, if not as what somebody received. */
  place?: MessagePlace
  /** Several messages can be chosen at once. */
  selects?: boolean
  /** How many wait for the reader. */
  count?: (counts: Counts) => number | undefined
  /** Whether somebody has dealt with a message, which is no longer in the folder then. */
  isDone?: (row: MessageRow) => boolean
  /** What people are told who find nothing there. */
  none: string
}

const mail = ['inMail'] as const
const any = ['inMail', 'alertNotification', 'comms'] as const

/** In the order in which people need them. */
export const folders = {
  inbox: {
    title: () => moduleName('inMail', 'In-Mail'),
    url: constanObject.COMMS_AND_TASK_INBOX,
    modules: mail,
    selects: true,
    count: (counts) => counts.unread_inmail_count ?? counts.email_count,
    none: 'No messages',
  },
  unread: {
    title: () => 'Unread',
    url: constanObject.GET_UNREAD_ALL_MESSAGE,
    modules: any,
    // Calls for help are counted also where there are no alerts to read.
    count: ({ unread_inmail_count = 0, unread_notification_count = 0, unread_alert_count = 0 }) =>
      unread_inmail_count + unread_notification_count + (can('alertNotification') ? unread_alert_count : 0),
    isDone: ({ message_read }) => isOn(message_read),
    none: 'You have read everything',
  },
  mandatory: {
    title: () => 'Confirmations',
    url: constanObject.COMMS_AND_TASK_INBOX,
    parameters: { type: 'mandatory' },
    modules: mail,
    count: ({ mandatory }) => mandatory?.count,
    isDone: ({ is_confirm_mandatory }) => !isOn(is_confirm_mandatory),
    none: 'Nothing to confirm',
  },
  alert: {
    title: () => 'Flashes',
    url: constanObject.COMMS_AND_TASK_ALERT,
    modules: ['alertNotification'],
    count: ({ alert_count }) => alert_count,
    none: 'No flashes',
  },
  notification: {
    title: () => 'Threat Alerts',
    url: constanObject.COMMS_AND_TASK_NOTIFICATION,
    modules: ['alertNotification'],
    count: ({ notification_count }) => notification_count,
    none: 'No threat alerts',
  },
  comms: {
    title: () => moduleName('comms', 'Comms'),
    url: constanObject.COMMS_AND_TASK_COMMS,
    modules: ['comms'],
    count: ({ module_count }) => module_count?.[modules.comms],
    none: 'No messages',
  },
  all: {
    title: () => 'All',
    url: constanObject.GET_ALL_MESSAGE,
    modules: any,
    none: 'No messages',
  },
  sent: {
    title: () => 'Sent',
    url: constanObject.COMMS_AND_TASK_SENT,
    modules: mail,
    place: 'sent',
    none: 'You have sent no messages',
  },
  drafts: {
    title: () => 'Drafts',
    url: constanObject.COMMS_AND_TASK_DRAFT,
    modules: mail,
    place: 'drafts',
    selects: true,
    none: 'No drafts',
  },
  trash: {
    title: () => 'Trash',
    url: constanObject.COMMS_AND_TASK_TRASH,
    modules: mail,
    place: 'trash',
    selects: true,
    none: 'The trash is empty',
  },
} satisfies Record<string, Folder>

export type FolderName = keyof typeof folders

export const folderOf = (name: FolderName): Folder => folders[name]

/** How many messages of a folder wait for the person who is signed in. */
export const waitingIn = (name: FolderName): number => folderOf(name).count?.(inComimgMsg.value) ?? 0

/** The folders that one entry of the menu leads to, and counts together. */
export const alertFolders: FolderName[] = ['alert', 'notification']

/** Where the messages of a folder are read, unless they are of different kinds. */
export function placeIn(name: FolderName): MessagePlace {
  return folderOf(name).place ?? (isMessagePlace(name) ? name : 'inbox')
}

/** The module by whose right somebody sees a folder. */
export const moduleOf = (name: FolderName): ModuleRole =>
  folderOf(name).modules.find((role) => can(role, 'view')) ?? folderOf(name).modules[0]

/** The folders that the person may look into. */
export const openFolders = () =>
  (Object.keys(folders) as FolderName[]).filter((name) => can(moduleOf(name), 'view'))

/** The folders that have an address of their own, from menus and links. */
const paths: Record<string, FolderName | undefined> = { '/alerts': 'alert', '/comms': 'comms' }

export function folderAt({ path, query }: { path: string; query: LocationQuery }): FolderName {
  const name = String(query.type)
  return Object.hasOwn(folders, name) ? (name as FolderName) : (paths[path] ?? 'inbox')
}
