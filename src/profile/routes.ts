import type { RouteLocationNormalized, RouteLocationResolved, RouteRecordRaw } from 'vue-router'
import { same } from '@/core/compare'
import { keys } from '@/core/keys'
import type { Action } from '@/core/permissions'
import { can } from '@/core/rights'
import type { Needs } from '@/shared/application/navigation/router'
import { isPatient } from '@/shared/directory/patients'

type To = RouteLocationNormalized | RouteLocationResolved

/** The right to one's own profile is enough for that; those of others are the staff directory's. */
const needs =
  (action: Action) =>
  ({ params: { profileId } }: To): Needs => {
    // Those of patients are only read.
    if (isPatient(String(profileId))) return action === 'view' ? ['patients_', action] : [0, action]
    return (!profileId || same(profileId, keys.get('userId'))) && can('profile', action)
      ? ['profile', action]
      : ['staff', action]
  }

const page = () => import('./ProfilePage.vue')
const form = () => import('./StaffFormPage.vue')

export const routes: RouteRecordRaw[] = [
  { path: '/profile/:profileId(\\d+)', component: page, meta: { needs: needs('view') } },
  { path: '/myprofile', component: page, meta: { needs: ['profile', 'view'] } },
  {
    path: '/editProfileById/:profileId(\\d+)',
    alias: '/editMyProfile/:profileId(\\d+)',
    component: form,
    meta: { needs: needs('edit') },
  },
  { path: '/editProfile', component: form, meta: { needs: needs('edit') } },
  {
    path: '/employmentMain/addStaff',
    component: form,
    props: { adds: true },
    meta: { needs: ['staff', 'add'], title: 'Add staff' },
  },
]
