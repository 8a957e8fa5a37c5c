import { isAmended, opensAnew, router } from '@/shared/application/navigation/router'
import { attach, detach, isAttached, type AttachedRecord } from './attached'

/**
 * Attaches a record for the report that a press is about to open. If that fails, or somebody leaves before the report has
 * opened, no later one gets the record, unless it was chosen for the next report before.
 */
export function bringAlong(about: AttachedRecord): void {
  const isChosen = isAttached(about.module, about.id)
  attach(about)
  if (isChosen) return
  const takeBack = () => {
    for (const end of ends) end()
    detach(about.module, about.id)
  }
  const ends = [
    router.afterEach((to, _from, failure) => {
      if (failure || (to.path !== '/createIncident' && !isAmended(to))) takeBack()
    }),
    router.onError(async () => {
      takeBack()
      if (await opensAnew) attach(about)
    }),
  ]
}
