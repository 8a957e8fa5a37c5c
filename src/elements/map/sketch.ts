import {
  symRoundedCircle,
  symRoundedLocationOn,
  symRoundedPentagon,
  symRoundedRectangle,
} from '@quasar/extras/material-symbols-rounded'
import { metresBetween, type Point } from '@/core/geometry'
import type { Drawing, DrawingKind, MapShape } from './content'

/** The tools by what they draw, each with what to do next for every place that is set already. */
export const tools: Record<DrawingKind, { name: string; icon: string; hints: string[] }> = {
  marker: { name: 'Point', icon: symRoundedLocationOn, hints: ['Press the place.'] },
  circle: { name: 'Circle', icon: symRoundedCircle, hints: ['Press its middle.', 'Press where it ends.'] },
  polygon: {
    name: 'Area',
    icon: symRoundedPentagon,
    hints: [
      'Press the first corner.',
      'Press the next corner.',
      'Press the next corner.',
      'Press the next corner, or Done.',
    ],
  },
  rectangle: {
    name: 'Rectangle',
    icon: symRoundedRectangle,
    hints: ['Press one corner.', 'Press the corner across.'],
  },
}

/** A drawing while it is being made, one place after the other. */
export class Sketch {
  constructor(
    readonly kind: DrawingKind,
    readonly points: readonly Point[],
  ) {}

  get hint(): string {
    const { hints } = tools[this.kind]
    return hints[Math.min(this.points.length, hints.length - 1)]
  }

  /** Whether it could end here. An area may always get another corner. */
  get complete(): boolean {
    return this.points.length >= (this.kind === 'polygon' ? 3 : tools[this.kind].hints.length)
  }

  get drawing(): Drawing {
    const [first, second] = this.points as [Point, Point]
    switch (this.kind) {
      case 'marker':
        return { kind: 'marker', ...first }
      case 'circle':
        return { kind: 'circle', center: first, radius: metresBetween(first, second) }
      case 'rectangle':
        return { kind: 'rectangle', points: [first, second] }
      case 'polygon':
        return { kind: 'polygon', points: [...this.points] }
    }
  }

  /** What it would become with the pointer where it is. */
  preview(pointer: Point): MapShape | undefined {
    if (!this.points.length) return undefined
    const { drawing } = new Sketch(this.kind, [...this.points, pointer])
    return drawing.kind === 'marker' ? undefined : drawing
  }
}
