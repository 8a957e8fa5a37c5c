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

/** Where the system has colours of its own, such as high contrast, these take the place of the theme's. */
const systemColours: Record<string, string | undefined> = {
  text: 'CanvasText',
  'text-soft': 'CanvasText',
  info: 'CanvasText',
  slate: 'Highlight',
  card: 'Canvas',
  'line-soft': 'GrayText',
}

/** A colour of the theme, which a deployment may have changed. */
export function themeColour(name: string): string {
  const system = matchMedia('(forced-colors: active)').matches && systemColours[name]
  return system || getComputedStyle(document.documentElement).getPropertyValue(`--${name}`).trim()
}

const ruler = document.createElement('canvas').getContext('2d')!

/** How wide a text is in a chart, in pixels. */
export function textWidth(text: string): number {
  const { family, size } = Chart.defaults.font
  ruler.font = `${size}px ${family}`
  return ruler.measureText(text).width
}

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
    const { fontFamily: family, fontSize } = getComputedStyle(canvas.value!)
    Object.assign(Chart.defaults.font, { family, size: parseFloat(fontSize) })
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
