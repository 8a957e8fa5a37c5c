/*
 * Gives a section its main action, if the user has the right to it and the router may open its
 * path. The rights sit in functions, so they are asked anew at each call and not once when the
 * module loads.
 */
import {
  symRoundedEditSquare,
  symRoundedPersonAdd,
  symRoundedPostAdd,
} from '@quasar/extras/material-symbols-rounded'
import { can } from '@/core/rights'
import { canOpen } from '@/shared/application/navigation/router'
import { mayReport } from '@/shared/application/navigation/screens'

interface Action {
  title: string
  icon: string
  path: string
  allowed: () => boolean
}

/** What people come to a section for, besides looking things up. */
const actions: Partial<Record<string, Action>> = {
  security: {
    title: 'Report an incident',
    icon: symRoundedPostAdd,
    path: '/createIncident',
    allowed: mayReport,
  },
  commsTask: {
    title: 'New message',
    icon: symRoundedEditSquare,
    path: '/inboxView?pane=add',
    allowed: () => can('inMail', 'add'),
  },
  employment: {
    title: 'Add staff',
    icon: symRoundedPersonAdd,
    path: '/employmentMain/addStaff',
    allowed: () => can('staff', 'add'),
  },
}

/**
 * Undefined both for a section without an entry and for an action that is refused; the path is
 * checked only after the right.
 */
export function mainActionOf(section: string): Action | undefined {
  const action = actions[section]
  return action?.allowed() && canOpen(action.path) ? action : undefined
}
