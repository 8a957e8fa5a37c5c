/*
 * Times dashboard widgets through the client's own service, in three stages: the dashboard as it
 * is first listed, then one new widget for each of seven categories, then twenty requests at once.
 * The second stage collects the ids that the third asks for, so their order matters. During the
 * third another request is repeated, to show how long somebody else would wait.
 */
import type { Bench } from '../../tools/bench'

export default {
  name: 'Twenty widgets over half a year of 1,000,000 incidents',
  async run() {
    const { constanObject } = await import('@/core/addresses')
    const { webRequestObject } = await import('@/core/requests')
    const { addMonths, dayText, today } = await import('@/shared/time/calendar/days')
    const { Sent } = await import('@/shared/forms/entries/entry')
    const { widgetTypes } = await import('@/shared/widgets/widget')
    const { widgetDashboardService: widgets } = await import('@/shared/widgets/widgetDashboardService')
    const { signIn } = await import('../../tests/support/signIn')
    await signIn()

    // Gives whole milliseconds and drops the result of the work; a failure passes through to the
    // caller.
    const timed = async (work: () => Promise<unknown>) => {
      const began = performance.now()
      await work()
      return Math.round(performance.now() - began)
    }
    const [from, to] = [addMonths(today(), -6), today()].map((day) => dayText(day, 'DD/MM/YYYY'))
    const save = async (widget_category: number, widget_category_type: 'static' | 'dynamic') => {
      // Static categories are asked for their options, while for a dynamic one the first four
      // answers are taken by number.
      const options =
        widget_category_type === 'static'
          ? await widgets.listDashboardWidgetsOptions(widget_category)
          : ['0', '1', '2', '3'].map((id) => ({ id }))
      const fields = {
        ...{ widget_type: widgetTypes.bars, widget_filter: -1, widget_name: 'Incidents', widget_refresh: 0 },
        ...{ widget_category, widget_category_type, widget_dateFrom: from, widget_dateTo: to, order: 1 },
        widget_specific: options.slice(0, 8).map(({ id }) => id),
      }
      return widgets.saveDashboardWidget(fields, Sent.once())
    }
    const all = await widgets.listDashboardWidgets()
    const first = await timed(() => Promise.all(all.map((widget) => widgets.getDashboardWidgetData(widget))))

    const counted = { type: 1, status: 2, category: 3, outcome: 4, 'who reported': 10, venue: 37 }
    const ids: number[] = []
    const single: Record<string, string> = {}
    // Saving happens before this is called, so it is not part of the time.
    const measure = async (name: string, id: number) => {
      ids.push(id)
      single[`by ${name}`] = `${await timed(() => widgets.getDashboardWidgetData({ id } as never))} ms`
    }
    for (const [name, category] of Object.entries(counted))
      await measure(name, await save(category, 'static'))
    await measure('answer', await save(5201, 'dynamic'))

    // Seven ids are dealt out in turn over twenty places: the first six come up three times, the
    // last one twice.
    const twenty = Array.from({ length: 20 }, (_, place) => ids[place % ids.length])
    let done = false
    let longest = 0
    // Sends one request after another, never two at once, and keeps the slowest.
    const others = async () => {
      while (!done) {
        const wait = await timed(() => webRequestObject.postRequest('GET', constanObject.INCIDENT_STATUS))
        longest = Math.max(longest, wait)
      }
    }
    // Not awaited here, so that it runs alongside the twenty.
    const asking = others()
    const together = await timed(() =>
      Promise.all(twenty.map((id) => widgets.getDashboardWidgetData({ id } as never))),
    )
    // The loop looks at this only between requests, so the one under way is still finished and
    // counted before the result is read.
    done = true
    await asking
    return {
      'the first dashboard': `${first} ms`,
      ...single,
      'all twenty together': `${together} ms`,
      'longest that somebody else waits meanwhile': `${longest} ms`,
    }
  },
} satisfies Bench
