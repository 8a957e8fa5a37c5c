import { ref } from 'vue'
import { router } from './router'

/** The list of incidents that somebody opened last: all of them, or those of a category. */
export const lastIncidentList = ref('/incidentView')

router.afterEach(({ path }, _from, failure) => {
  if (!failure && path.startsWith('/incidentView')) lastIncidentList.value = path
})
