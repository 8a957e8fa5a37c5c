import { defineAsyncComponent } from 'vue'
import SkeletonLines from '@/ui/SkeletonLines.vue'
import { viewport } from '@/ui/viewport'

const load = () => import('./GridTable.vue')

/** The rows of a wide screen. The grid kit behind them is large, and a phone does without it. */
export const GridTable = defineAsyncComponent({ loader: load, loadingComponent: SkeletonLines })

// While a page that has a grid finds out what to show in it, the kit comes along.
if (viewport.wide) load().catch(() => {})
