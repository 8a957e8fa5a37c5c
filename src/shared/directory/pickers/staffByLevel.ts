import { reactive } from 'vue'
import { address, constanObject } from '@/core/addresses'
import type { Id } from '@/core/ids'
import { keys } from '@/core/keys'
import { Latest } from '@/core/latest'
import { webRequestObject } from '@/core/requests'
import { WebRequestType } from '@/core/requestTypes'
import { staffService, type AccessLevel, type StaffRow } from '@/shared/directory/staff'
import type { StoredStaff } from '@/shared/device/lists/lists'
import { tellFailure } from '@/ui/notices'

/** Somebody as lists of staff name them. */
export type Person = Pick<StoredStaff, 'id_usr' | 'firstname_usr' | 'lastname_usr'> &
  Pick<StaffRow, 'job_profile' | 'venue_name'> & {
    /** All of their names, where the others are only the first two. */
    name?: string
  }

export const nameOf = ({ name, firstname_usr, lastname_usr }: Person) =>
  name ?? `${firstname_usr} ${lastname_usr}`.trim()

/** The signed-in user, whom screens about one member of staff begin with. */
export const ownPerson = (): Person => ({
  id_usr: keys.get('staffId'),
  firstname_usr: keys.get('fullUsername'),
  lastname_usr: '',
})

/** Whom a screen about one member of staff offers: everybody, or those on one access level. */
export class StaffByLevel {
  levels: AccessLevel[] = []
  level?: AccessLevel
  /** Those on the chosen level; nothing while none is chosen. */
  staff?: Person[]
  private readonly loads = new Latest()

  constructor() {
    return reactive(this) as this
  }

  async open(): Promise<void> {
    try {
      this.levels = await staffService.getStaffAccessLevels()
    } catch (failure) {
      tellFailure(failure)
    }
  }

  /** Without an id it is everybody's turn again. */
  async chooseLevel(level: AccessLevel): Promise<void> {
    this.level = level
    this.staff = undefined
    if (!level.id_ulv) return this.loads.stop()
    try {
      this.staff = await this.loads.run((signal) => staffOnLevel(level.id_ulv, signal))
    } catch (failure) {
      this.staff = []
      tellFailure(failure)
    }
  }
}

export async function staffOnLevel(level: Id, signal?: AbortSignal): Promise<Person[]> {
  const url = address(constanObject.ListStaff_acess, level)
  const type = WebRequestType.ListStaff_acess
  const { data } = await webRequestObject.postRequest<{ data: StoredStaff[] }>('GET', url, null, type, {
    signal,
  })
  return data.map((one) => ({ ...one, job_profile: one.job_usr }))
}
