import { symRoundedArchive, symRoundedEdit } from '@quasar/extras/material-symbols-rounded'
import { computed } from 'vue'
import { cameFrom } from '@/shared/application/navigation/openRecord'
import { canOpen, router } from '@/shared/application/navigation/router'
import { renewKept } from '@/shared/records/kept'
import type { RowAction } from '@/shared/records/actions'
import { useShownRecord } from '@/shared/records/shown'
import { loadTask } from '@/shared/records/tasks/detail'
import { taskAddress } from '@/shared/records/tasks/tasks'
import { confirm } from '@/ui/dialogs'
import { tell, tellFailure } from '@/ui/notices'
import { archiveTask } from './requests'

/** The task that is open, with what can be done with all of it. */
export function useTask(id: () => string, archived: () => unknown) {
  const shown = useShownRecord('taskCheckLists', id, loadTask)

  /** The form finds the way back to where the task was opened from. */
  const edit = () =>
    router.push({
      path: taskAddress({ task_id: id() }, 'edit'),
      state: { from: shown.detail.value?.title, origin: JSON.stringify(cameFrom()) },
    })

  async function archive() {
    const text = 'Archived tasks are in no list any more.'
    if (!(await confirm({ title: 'Archive this task?', text, yes: 'Archive', no: 'Cancel' }))) return
    try {
      tell(await archiveTask(id()), 'success')
      renewKept('taskCheckLists')
      archived()
    } catch (failure) {
      tellFailure(failure)
    }
  }

  const actions = computed((): RowAction[] =>
    shown.detail.value && canOpen(taskAddress({ task_id: id() }, 'edit'))
      ? [
          { label: 'Edit', icon: symRoundedEdit, run: edit },
          { label: 'Archive', icon: symRoundedArchive, run: archive },
        ]
      : [],
  )
  return { ...shown, actions }
}
