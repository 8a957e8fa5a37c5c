/*
 * Serves the widgets of dashboards: the list of them, the choices for the dialog that defines
 * them, saving and ordering, and then what they show, export or lead to. Each route checks the
 * rights, fetches the stored widget and leaves the counting to the modules under `widgets/`. Which
 * function fetches it matters: `ownWidget` and `widgetToChange` serve the routes that delete, open
 * or save, while `seenWidget` serves those that only read. A widget's settings travel together in
 * its `definition`, which is replaced as a whole when it is saved.
 */
import { homePages, modules } from '../../src/core/modules'
import {
  widgetTypes,
  type DashboardWidget,
  type WidgetChoices,
  type WidgetDetail,
} from '../../src/shared/widgets/widget'
import { FIRST_WIDGET } from '../data/widgets'
import { receiveForm } from '../receivedForms'
import { Refusal } from '../refusal'
import type { Service, With } from '../server'
import type { SignedIn } from '../sessions'
import { sendTable } from '../tableFile'
import { questionTable } from './crossMatch/table'
import { formats, recordCounts, refreshIntervals, typeNames, types } from './widgets/choices'
import { contentOf } from './widgets/content'
import { categoriesIn, columnsOf, familiesOf, familyOf, optionsOf } from './widgets/families'
import { firstWidgets } from './widgets/first'
import { savedWidget } from './widgets/receive'
import { tableOf } from './widgets/table'
import {
  askedBy,
  chosenColumns,
  chosenOptions,
  familyOfWidget,
  ownWidget,
  seenWidget,
  widgetsOf,
  widgetToChange,
  type StoredWidget,
} from './widgets/widget'

/** What dashboards are made of: numbers and lists of incidents and tasks, each as its owner defined it. */
export default function routes(app: Service): void {
  const { store } = app

  app.get('/api/v1/listDashboardWidgets', async ({ user }) => {
    user.must(homePages.widgets, 'view')
    // Has to come before the list is read, or the first visit would show an empty dashboard.
    giveFirst(user)
    return { data: widgetsOf(store, user).map((widget) => listed(user, widget)) }
  })

  /** Once: whoever deleted them all wants none. */
  function giveFirst(user: SignedIn): void {
    // The row in `widget_owners` is the mark that the first widgets were given, and it outlives
    // them.
    if (store.one('SELECT user_id FROM widget_owners WHERE user_id = ?', [user.id])) return
    // The mark and the widgets belong in one transaction: a mark alone would leave the user
    // without first widgets for good.
    store.transaction(() => {
      store.insert('widget_owners', { user_id: user.id })
      for (const [place, widget] of firstWidgets(store, user).entries())
        store.insert('widgets', { ...widget, user_id: user.id, place })
    })
  }

  /** A widget as dashboards keep it. */
  function listed(user: SignedIn, { id, type_id, module, title, definition }: StoredWidget): DashboardWidget {
    const { record_count, format, refresh, width } = definition
    // A widget need not have a module or a known family and is then listed under incidents. A list
    // cannot do without one, as its query and columns come from the family.
    const family = familyOf(module ?? 0)
    const isList = type_id === widgetTypes.list
    return {
      id,
      type_id,
      type: typeNames[type_id],
      title,
      filter_type: family?.module ?? modules.incidentReport,
      ...(isList && {
        filter_query: JSON.stringify(askedBy(family!, definition).query),
        record_count,
        columns: chosenColumns(store, user, family!, definition),
      }),
      ...(format && { format: formats.find(({ id }) => id === format)?.format }),
      widget_refresh: refresh,
      width,
    }
  }

  // Each key is the last part of an address; the loop below makes a route of it.
  const choices: Record<string, (user: SignedIn) => unknown[]> = {
    getDashboardWidgetTypes: () => types,
    getDashboardWidgetRecordCount: () => recordCounts,
    listDashboardWidgetRefresh: () => refreshIntervals,
    listDashboardWidgetFormat: () => formats,
    // The filters that stand for a whole family come first, then the user's own by name. Saved
    // filters of a family that the user no longer has are left out.
    listFilters: (user) => {
      const families = familiesOf(user)
      const saved = store.all<WidgetChoices['filters'][number] & Record<string, never>>(
        'SELECT id, name, module AS type FROM saved_filters WHERE user_id = ? ORDER BY name COLLATE NOCASE, id',
        [user.id],
      )
      return [
        ...families.map(({ all, module: type }) => ({ ...all, type })),
        ...saved.filter(({ type }) => families.some(({ module }) => module === type)),
      ]
    },
  }
  for (const [path, list] of Object.entries(choices))
    app.get(`/api/v1/${path}`, async ({ user }) => ({ data: list(user) }))

  app.get<With<'family' | 'widget' | 'type'>>(
    '/api/v1/getDashboardWidgetColumns/:family/:widget/:type',
    async ({ user, params }) => {
      // Looked up among the families of this user, so an unknown family gets the same answer as a
      // forbidden one.
      const family = familiesOf(user).find(({ module }) => module === Number(params.family))
      if (!family) throw new Refusal(403, 'You are not allowed to see these records.')
      // Lists are asked for columns to show, all other types for categories to count by.
      const isList = Number(params.type) === widgetTypes.list
      return { data: (isList ? columnsOf : categoriesIn)(store, user, family) }
    },
  )
  app.get<With<'category'>>('/api/v1/listDashboardWidgetOption/:category', async ({ user, params }) => ({
    data: optionsOf(store, user, params.category),
  }))

  app.get<With<'id'>>('/api/v1/getDashboardWidgetDetail/:id', async ({ user, params }) => ({
    data: detailOf(widgetToChange(store, user, params.id)),
  }))

  app.post('/api/v1/saveDashboardWidget', async (request) => {
    const { user, input } = request
    return receiveForm(store, request, 'widgets', (making) => {
      user.must(homePages.widgets, 'edit')
      // A missing order, or one that is no number, puts the widget at place 0.
      const id = making.put(
        { ...savedWidget(store, user, input) },
        { user_id: user.id, place: Number(input.order) || 0 },
      )
      return { data: { id } }
    })
  })
  app.post<With<'id'>>('/api/v1/saveDashboardWidget/:id', async (request) =>
    receiveForm(store, request, 'widgets', (making) => {
      const { user, params, input } = request
      user.must(homePages.widgets, 'edit')
      const known = widgetToChange(store, user, params.id)
      // The old title and definition are needed below, as the form does not bring everything that
      // has to stay.
      const { id, title, definition } = known
      const saved = savedWidget(store, user, input, known)
      // Nobody is asked for the name of a list, so one that still lists the same keeps it.
      const isNamed = !!input.widget_name || saved.definition.filter !== definition.filter
      // The new definition replaces the old one, so the width has to be carried over or it would
      // be lost.
      saved.definition.width = definition.width
      // A list of filter -1 that is saved again without a name keeps its title; with another
      // filter it gets the one that `savedWidget` made.
      store.update('widgets', id, isNamed ? saved : { ...saved, title })
      // The row was written through `store` and not through `making`, so its id is handed over
      // here.
      making.record = id
      return { data: { id } }
    }),
  )
  app.get<With<'id'>>('/api/v1/deleteWidget/:id', async ({ user, params }) => {
    user.must(homePages.widgets, 'edit')
    // This check has to come first, as the statement below goes by the id alone.
    const { id } = ownWidget(store, user, params.id)
    store.run('DELETE FROM widgets WHERE id = ?', [id])
    return { data: { id } }
  })
  app.post('/api/v1/dashboardWidgetsReOrder', async ({ user, input }) => {
    user.must(homePages.widgets, 'edit')
    // The position in the list becomes the place: `[12, 5]` gives widget 12 place 0 and widget 5
    // place 1. Ids may come as text, hence the cast. Widgets of other users are passed over, and
    // those not named keep their places.
    store.run(
      `UPDATE widgets SET place = key FROM json_each(?) WHERE widgets.id = CAST(value AS INTEGER) AND user_id = ?`,
      [JSON.stringify([input.widgets ?? []].flat()), user.id],
    )
    return { data: true }
  })

  app.post<With<'id'>>('/api/v1/getDashboardWidgetData/:id', async ({ user, params, input }) => {
    user.must(homePages.widgets, 'view')
    return contentOf(store, user, seenWidget(store, user, params.id), input)
  })

  /** Matched questions are exported by their own ids, which no widget has. */
  app.get<With<'id' | 'format'>>(
    '/api/v1/exportDashboardWidget/:id/:format',
    async ({ user, params, input }, reply) => {
      const id = Number(params.id)
      const table =
        id < FIRST_WIDGET
          ? questionTable(store, user, id, input)
          : await tableOf(store, user, seenWidget(store, user, id))
      return sendTable(reply, params.format, table)
    },
  )

  app.post('/api/v1/dashboardWidgetSliceData', async ({ user, input }) => {
    user.must(homePages.widgets, 'view')
    const widget = seenWidget(store, user, input.widget_id)
    const family = familyOfWidget(user, widget)
    // What was most frequent when the tile was shown may not be any more.
    const definition = { specific: [String(input.category_id)], ...widget.definition }
    // The saved `specific` is spread last and so wins; the category asked for stands in only where
    // the widget has no options of its own. Ids are compared as text, since either side may be a
    // number.
    const option = chosenOptions(store, user, family, definition).find(
      ({ id }) => String(id) === String(input.category_id),
    )
    if (!option) throw new Refusal(404, 'This is no longer counted.')
    // The option narrows the widget's query to the records behind this one count.
    const { query: data, builder } = askedBy(family, definition, option)
    return { data, builder }
  })
}

/** What the dialog shows of a widget that is there. */
function detailOf({ type_id, title, definition }: StoredWidget): WidgetDetail {
  const { specific = [], columns = [] } = definition
  // For a cross match `specific` holds the options of the match, so it goes out under another name
  // and the usual field stays empty.
  const isMatch = type_id === widgetTypes.crossMatch
  return {
    widget_type: type_id,
    widget_filter: definition.filter,
    columns: columns.map((column) => {
      // Splits at the first underscore only: `static_incidentType` gives `static` and
      // `incidentType`, and an id that has underscores itself stays whole.
      const [type, id] = column.split(/_(.*)/s)
      return { id, type: type as 'static' | 'dynamic' }
    }),
    record_count: definition.record_count ?? null,
    widget_category: definition.category ?? null,
    widget_category_type: definition.category_type ?? null,
    widget_specific: isMatch ? [] : specific.map((id) => ({ id })),
    widget_dateFrom: definition.from ?? null,
    widget_dateTo: definition.to ?? null,
    widget_name: title,
    widget_format_id: definition.format ?? null,
    widget_refresh: definition.refresh,
    cross_match_options: isMatch ? specific : [],
  }
}
