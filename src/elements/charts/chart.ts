import {
  ArcElement,
  BarController,
  BarElement,
  CategoryScale,
  Chart,
  DoughnutController,
  LinearScale,
  Tooltip,
  type ActiveElement,
  type ChartConfiguration,
} from 'chart.js'
import { onMounted, onUnmounted, watch, type ShallowRef } from 'vue'

Chart.register(ArcElement, BarController, BarElement, CategoryScale, DoughnutController, LinearScale, Tooltip)

/** One row of a widget's data: a label, its value and what else the widget knows of it. */
export type ChartRow = readonly unknown[]

/** A colour of the theme, which a deployment may have changed. */
export const themeColour = (name: string) =>
  getComputedStyle(document.documentElement).getPropertyValue(`--${name}`).trim()

/** Draws a chart on a canvas, anew with every change of what it is made of. It follows the size of its surroundings. */
export function useChart<Kind extends 'bar' | 'doughnut'>(
  canvas: Readonly<ShallowRef<HTMLCanvasElement | null>>,
  configuration: () => ChartConfiguration<Kind>,
) {
  let chart: Chart<Kind> | undefined

  function draw() {
    const { data, options } = configuration()
    if (!chart) return
    Object.assign(chart, { data, options })
    chart.update()
  }
  onMounted(() => {
    const { fontFamily: family } = getComputedStyle(document.body)
    Object.assign(Chart.defaults.font, { family, size: 12 })
    Chart.defaults.color = themeColour('text-soft')
    chart = new Chart(canvas.value!, configuration())
  })
  watch(configuration, draw, { flush: 'post' })
  onUnmounted(() => chart?.destroy())

  /** Marks a row as the pointer does, for those who come by keyboard; without one none. */
  function mark(index?: number) {
    if (!chart) return
    const marked: ActiveElement[] =
      index === undefined ? [] : [{ datasetIndex: 0, index, element: chart.getDatasetMeta(0).data[index] }]
    const { x = 0, y = 0 } = marked[0]?.element ?? {}
    chart.setActiveElements(marked)
    chart.tooltip?.setActiveElements(marked, { x, y })
    chart.update()
  }
  return { mark }
}
