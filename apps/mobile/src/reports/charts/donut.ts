/** The shares of a total as arcs of a ring, clockwise from 12 o'clock. */

export interface ChartSlice {
  readonly label: string
  /** In yuan. */
  readonly value: number
  readonly color?: string | undefined
}

export interface ColoredSlice extends ChartSlice {
  readonly color: string
}

export interface DonutArc {
  readonly path: string
  readonly color: string
}

const PALETTE = [
  '#5B8FF9',
  '#5AD8A6',
  '#5D7092',
  '#F6BD16',
  '#E8684A',
  '#6DC8EC',
  '#9270CA',
  '#FF9D4D',
  '#269A99',
  '#FF99C3',
] as const

/** An arc that ends where it begins would not be drawn. */
const LARGEST_SWEEP = 359.99

/** Those that have a part of the total, each with a colour. */
export function drawnSlices(slices: readonly ChartSlice[]): readonly ColoredSlice[] {
  return slices
    .filter(({ value }) => value > 0)
    .map((slice, index) => ({
      ...slice,
      color: slice.color ?? PALETTE[index % PALETTE.length] ?? PALETTE[0],
    }))
}

export function donutStrokeWidth(size: number): number {
  return (size / 2) * 0.35
}

export function donutArcs(slices: readonly ColoredSlice[], size: number): readonly DonutArc[] {
  const total = slices.reduce((sum, { value }) => sum + value, 0)
  if (total === 0) return []
  const middle = size / 2
  const radius = middle - donutStrokeWidth(size) / 2
  const pointAt = (degrees: number) => {
    const angle = ((degrees - 90) * Math.PI) / 180
    return [middle + radius * Math.cos(angle), middle + radius * Math.sin(angle)]
  }
  let start = 0
  return slices.map(({ value, color }) => {
    const share = (value / total) * 360
    const sweep = Math.min(share, LARGEST_SWEEP)
    const isLarge = sweep > 180 ? 1 : 0
    const arc = ['A', radius, radius, 0, isLarge, 0]
    const path = ['M', ...pointAt(start + sweep), ...arc, ...pointAt(start)].join(' ')
    start += share
    return { path, color }
  })
}
