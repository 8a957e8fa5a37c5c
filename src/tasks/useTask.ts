/*
 * Joins the task that is open with what can be done to it: edit, change its status, archive.
 * `useShownRecord` loads it, and its detail decides whether there are actions at all. Changes at
 * the server go through `carryOut`, which tells a failure and renews what is shown in either case.
 * `id` is a function, so an action works on the task that is open when it runs.
 */
import {
  symRoundedArchive,
  symRoundedEdit,
  symRoundedPublishedWithChanges,
} from '@quasar/extras/material-symbols-rounded'
import { computed, ref } from 'vue'
import type { Id } from '@/core/ids'
import { cameFrom } from '@/shared/application/navigation/openRecord'
import { canOpen, router } from '@/shared/application/navigation/router'
import type { RowAction } from '@/shared/records/actions'
import { renewKept } from '@/shared/records/kept'
import { useShownRecord } from '@/shared/records/shown'
import { loadTask } from '@/shared/records/tasks/detail'
import { taskAddress } from '@/shared/records/tasks/tasks'
import { carryOut } from '@/ui/carryOut'
import { confirm } from '@/ui/dialogs'
import { tell } from '@/ui/notices'
import { archiveTask, changeStatus, type TaskStatus } from './requests'

/** The task that somebody completes in its form, though it asks something: its page goes on with that. */
export const toComplete = ref<Id>()

/** The task that is open, with what can be done with all of it. */
export function useTask(id: () => string, archived: () => unknown) {
  const shown = useShownRecord('taskCheckLists', id, loadTask)
  const choosingStatus = ref(false)

  /** The form finds the way back to where the task was opened from. */
  const edit = () =>
    router.push({
      path: taskAddress({ task_id: id() }, 'edit'),
      state: { from: shown.detail.value?.title, origin: JSON.stringify(cameFrom()) },
    })

  const renewList = () => renewKept('taskCheckLists')

  // The choice closes before the server is asked, so it is closed after a failure too.
  async function setStatus(status: TaskStatus) {
    choosingStatus.value = false
    await carryOut(
      async () => tell(await changeStatus(id(), status), 'success'),
      () => {
        // The list is renewed on the side. Only the result of `shown.renew()` is returned, because
        // `carryOut` takes false to mean that nothing new came.
        renewList()
        return shown.renew()
      },
    )
  }

  async function archive() {
    const text = 'Archived tasks are in no list any more.'
    if (!(await confirm({ title: 'Archive this task?', text, yes: 'Archive', no: 'Cancel' }))) return
    // `archived` is called only when the server did it. After a failure the list is still renewed,
    // but the caller isn't told to leave the task.
    if (await carryOut(async () => tell(await archiveTask(id()), 'success'), renewList)) archived()
  }

  // Empty until the detail is there, and for people who can't open the edit address: that one
  // right covers all three actions.
  const actions = computed((): RowAction[] =>
    shown.detail.value && canOpen(taskAddress({ task_id: id() }, 'edit'))
      ? [
          { label: 'Edit', icon: symRoundedEdit, run: edit },
          { label: 'Status', icon: symRoundedPublishedWithChanges, run: () => (choosingStatus.value = true) },
          { label: 'Archive', icon: symRoundedArchive, run: archive },
        ]
      : [],
  )
  return { ...shown, actions, choosingStatus, setStatus }
}
