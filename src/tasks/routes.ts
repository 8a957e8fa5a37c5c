import type { RouteLocationNormalized, RouteLocationResolved, RouteRecordRaw } from 'vue-router'
import type { Needs } from '@/shared/application/navigation/router'

type Pane = 'list' | 'view' | 'add' | 'edit'

export function taskPane({ params }: RouteLocationNormalized | RouteLocationResolved): Pane {
  return (params.taskType as Pane) || 'list'
}

const needs: Record<Pane, Needs> = {
  list: ['taskCheckLists', 'view'],
  view: ['taskCheckLists', 'view'],
  add: ['taskCheckLists', 'add'],
  edit: ['taskCheckLists', 'edit'],
}

export const routes: RouteRecordRaw[] = [
  {
    // One route, so that a task opens beside the list that stays as it is.
    path: '/taskAndCheckList/:taskType(view|edit|add)?/:taskId?',
    component: () => import('./TasksPage.vue'),
    meta: { needs: (to) => needs[taskPane(to)] },
    beforeEnter({ params: { taskType, taskId } }) {
      const isWhole = !taskType || taskType === 'add' || !!taskId
      return isWhole || '/taskAndCheckList'
    },
  },
  // Whatever doesn't begin with the name of a pane.
  {
    path: '/taskAndCheckList/:unknown((?!(?:view|edit|add\\)(?:/|$\\)\\).+)',
    redirect: '/taskAndCheckList',
  },
]
