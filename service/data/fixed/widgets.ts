import { modules } from '../../../src/core/modules'

/** What a dashboard shows before anybody arranged one: 1 is a list, 2 bars, 3 a pie, 4 a table of counts. */
export const widgets = [
  { id: 1, type_id: 2, type: 'Bar chart', title: 'Incidents by type', filter_type: modules.incidentReport },
  { id: 2, type_id: 3, type: 'Pie chart', title: 'Incidents by status', filter_type: modules.incidentReport },
  {
    id: 3,
    type_id: 1,
    type: 'List',
    title: 'Latest incidents',
    filter_type: modules.incidentReport,
    filter_query: '{}',
    record_count: 10,
    widget_refresh: 5,
  },
  { id: 4, type_id: 4, type: 'Count', title: 'Tasks by status', filter_type: modules.taskCheckLists },
]
