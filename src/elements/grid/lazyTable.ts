import { later } from '@/ui/later'
import SkeletonLines from '@/ui/SkeletonLines.vue'
import { viewport } from '@/ui/viewport'

const load = () => import('./GridTable.vue')

/** The rows of a wide screen. The grid kit behind them is large, and a phone does without it. */
export const GridTable = later(load, SkeletonLines)

// While a page that has a grid finds out what to show in it, the kit comes along.
if (viewport.wide) load().catch(() => {})
