import { reactive, ref } from 'vue'
import { router } from './router'

interface ReturnPaths {
  /** The form of a task or report that was open last, the task, and the report. */
  'edit-task'?: string
  'view-task'?: string
  'return-incident-detail'?: string
  /** The task was opened from a report and leads back to it. */
  isIncident?: boolean
}

/** The list of incidents that somebody opened last: all of them, or those of a category. */
export const lastIncidentList = ref('/incidentView')

/** How people get back who go from reports to their tasks and on. Any list of reports ends it. */
export const incRepViewLinkTaskarr = reactive<ReturnPaths>({})

const task = '^/taskAndCheckList'
const rules: [RegExp, (path: string) => void][] = [
  [RegExp(`${task}/edit/|^/incident/[^/]+/edit$`), (path) => (incRepViewLinkTaskarr['edit-task'] = path)],
  [RegExp(`${task}/view/`), (path) => (incRepViewLinkTaskarr['view-task'] = path)],
  [/^\/incident\/[^/]+\/detail$/, (path) => (incRepViewLinkTaskarr['return-incident-detail'] = path)],
  [RegExp(task), () => (incRepViewLinkTaskarr.isIncident = false)],
  [
    /^\/incidentView/,
    (path) => {
      lastIncidentList.value = path
      forget()
    },
  ],
]

function forget(): void {
  for (const name of Object.keys(incRepViewLinkTaskarr) as (keyof ReturnPaths)[])
    delete incRepViewLinkTaskarr[name]
}

router.afterEach(({ path }, _from, failure) => {
  if (!failure) rules.find(([rule]) => rule.test(path))?.[1](path)
})
