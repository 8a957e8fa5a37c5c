import { same } from '@/core/compare'
import { menus } from '@/core/menus'
import { homePages } from '@/core/modules'
import { can } from '@/core/rights'

const page = () => menus.dashboards.find(({ id }) => same(id, homePages.widgets))

export const seesDashboards = () => !!page()?.shown
export const changesDashboards = () => can(homePages.widgets, 'edit')

/** What the organisation calls them; also the name of the default one. */
export const dashboardsName = () => page()?.name || 'Dashboard'
