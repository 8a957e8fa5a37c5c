import { checkFeature } from '@/core/config'
import { same } from '@/core/compare'
import { menus } from '@/core/menus'
import { homePages } from '@/core/modules'
import { can } from '@/core/rights'

const page = () => menus.dashboards.find(({ id }) => same(id, homePages.widgets))

export const seesDashboards = () => !!page()?.shown
export const changesDashboards = () => can(homePages.widgets, 'edit')

/** Whether people have several dashboards, which are kept in the item store, or the one that the server lists. */
export const hasSeveral = () => checkFeature('multiple-dashbard-widgets')

/** What the organisation calls them; also the name of the default one. */
export const dashboardsName = () => page()?.name || 'Dashboard'
