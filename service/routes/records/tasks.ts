import { modules } from '../../../src/core/modules'
import type { LinkedTask } from '../../../src/shared/records/tasks'
import { taskStatus } from '../../data/fixed/choices'
import type { SignedIn } from '../../sessions'
import type { Store } from '../../store'

/** What is to be done about a record, those tasks first that are due first. */
export const linkedTasks = (
  store: Store,
  user: SignedIn,
  { module, record }: { module: number; record: number },
) =>
  store.all<LinkedTask>(
    `SELECT reference AS task_refernce, title AS content, ifnull(deadline, '') AS date,
       (SELECT first_name || ' ' || last_name FROM users WHERE id = assigned_to) AS assigned_to,
       CASE WHEN status = ${taskStatus.completed} THEN 'Completed' WHEN deadline < date('now', 'localtime') THEN 'Overdue'
         WHEN status = ${taskStatus.inProgress} THEN 'In Progress' ELSE 'Pending' END AS type
     FROM tasks WHERE org_id = ? AND created <= datetime('now', 'localtime')
       AND id IN (SELECT other_id FROM record_links WHERE module = ? AND record_id = ? AND other_module = ?)
     ORDER BY type = 'Completed', deadline IS NULL, deadline, id`,
    [user.organisation, module, record, modules.taskCheckLists],
  )
