/** Everybody has it, also before they make others. */
export const DEFAULT_KEY = 'default-widget-dashboard'

export const NEW_TITLE = 'New dashboard'
export const newAddress = '/multidashboard/new'

/** Where a dashboard is shown; those of others with the id of their owner. */
export const dashboardAddress = (key: string, owner?: string) =>
  ['/multidashboard/6', key, owner]
    .filter(Boolean)
    .map((part, place) => (place ? encodeURIComponent(part!) : part))
    .join('/')
