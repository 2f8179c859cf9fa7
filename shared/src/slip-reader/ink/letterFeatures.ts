/** What a single letter looks like, whoever wrote it and however large: in which directions its outline runs, and where. */

import type { Box } from '../page/sheet'

/** The ink of one mark, row by row from its top; marks of one line count their columns from the same place. */
export interface Inked extends Box {
  readonly rows: readonly (readonly number[])[]
}

/** A letter fills this grid with its longer side. */
const GRID = 20
const ZONES = 5
const DIRECTIONS = 8
/** The last one is how wide it is for its height. */
export const FEATURES = ZONES * ZONES * DIRECTIONS + 1

/** The zones around each row or column of the grid, from the one before it on, and how near they are. */
const ZONES_NEAR = Array.from({ length: GRID + 2 }, (_, place) => {
  const middle = ((place - 0.5) / GRID) * ZONES - 0.5
  return [Math.floor(middle), Math.floor(middle) + 1]
    .filter((zone) => zone >= 0 && zone < ZONES)
    .map((zone) => ({ zone, share: 1 - Math.abs(middle - zone) }))
})

export function measureLetter(marks: readonly Inked[]): Float32Array {
  const grid = scaleInk(marks)
  const features = new Float32Array(FEATURES)
  const at = (x: number, y: number) =>
    x >= 0 && y >= 0 && x < GRID && y < GRID ? (grid[y * GRID + x] ?? 0) : 0
  for (let y = -1; y <= GRID; y++) {
    for (let x = -1; x <= GRID; x++) {
      const across =
        at(x + 1, y - 1) +
        2 * at(x + 1, y) +
        at(x + 1, y + 1) -
        at(x - 1, y - 1) -
        2 * at(x - 1, y) -
        at(x - 1, y + 1)
      const down =
        at(x - 1, y + 1) +
        2 * at(x, y + 1) +
        at(x + 1, y + 1) -
        at(x - 1, y - 1) -
        2 * at(x, y - 1) -
        at(x + 1, y - 1)
      const strength = Math.hypot(across, down)
      if (strength < 0.1) continue
      const turn = ((Math.atan2(down, across) / (2 * Math.PI) + 1) % 1) * DIRECTIONS
      const first = Math.floor(turn)
      // Shared between the zones and directions around it.
      for (const column of ZONES_NEAR[x + 1] ?? []) {
        for (const row of ZONES_NEAR[y + 1] ?? []) {
          const near = column.share * row.share * strength
          const zone = (row.zone * ZONES + column.zone) * DIRECTIONS
          const [place, next] = [zone + (first % DIRECTIONS), zone + ((first + 1) % DIRECTIONS)]
          features[place] = (features[place] ?? 0) + near * (1 - turn + first)
          features[next] = (features[next] ?? 0) + near * (turn - first)
        }
      }
    }
  }
  let sum = 0
  for (const value of features) sum += value
  for (let place = 0; place < features.length; place++) {
    features[place] = Math.sqrt((features[place] ?? 0) / (sum || 1)) * 10
  }
  const { width, height } = sizeOf(marks)
  features[FEATURES - 1] = Math.min(2, width / height) * 2
  return features
}

/** How much of each field of the grid is ink. */
function scaleInk(marks: readonly Inked[]): Float32Array {
  const { width, height, left, top } = sizeOf(marks)
  const grid = new Float32Array(GRID * GRID)
  const scale = GRID / Math.max(width, height)
  const [startX, startY] = [(GRID - width * scale) / 2, (GRID - height * scale) / 2]
  for (const { rows, top: own } of marks) {
    for (const [row, ink] of rows.entries()) {
      const y = startY + (own - top + row) * scale
      for (const x of ink) fill(grid, startX + (x - left) * scale, y, scale)
    }
  }
  return grid
}

/** One pixel of the photo, which may reach over several fields. */
function fill(grid: Float32Array, left: number, top: number, size: number): void {
  for (let y = Math.max(0, Math.floor(top)); y < Math.min(GRID, top + size); y++) {
    const high = Math.min(y + 1, top + size) - Math.max(y, top)
    for (let x = Math.max(0, Math.floor(left)); x < Math.min(GRID, left + size); x++) {
      const wide = Math.min(x + 1, left + size) - Math.max(x, left)
      grid[y * GRID + x] = (grid[y * GRID + x] ?? 0) + wide * high
    }
  }
}

function sizeOf(marks: readonly Inked[]) {
  const { left, right } = edgesOf(marks.flatMap(({ rows }) => rows))
  const top = Math.min(...marks.map((mark) => mark.top))
  const bottom = Math.max(...marks.map((mark) => mark.bottom))
  return { left, top, width: right - left, height: bottom - top }
}

/** What is left of a place, and right of it; marks of which hardly anything remains are gone. */
export function cutInk<Own extends Inked>(
  mark: Own,
  x: number,
): readonly [readonly Inked[], readonly Inked[]] {
  const first = edgesOf(mark.rows).left
  const border = first + x - mark.left
  const part = (isIn: (column: number) => boolean): readonly Inked[] => {
    const rows = mark.rows.map((row) => row.filter(isIn))
    const filled = rows.flatMap((row, y) => (row.length > 0 ? [y] : []))
    const [top, bottom] = [filled[0], filled.at(-1)]
    if (top === undefined || bottom === undefined) return []
    const { left, right } = edgesOf(rows)
    return [
      {
        rows: rows.slice(top, bottom + 1),
        top: mark.top + top,
        bottom: mark.top + bottom + 1,
        left: mark.left + left - first,
        right: mark.left + right - first,
      },
    ]
  }
  return [part((own) => own < border), part((own) => own >= border)]
}

/** Between which columns it lies. */
export function edgesOf(rows: Inked['rows']): { readonly left: number; readonly right: number } {
  let [left, right] = [Number.POSITIVE_INFINITY, 0]
  for (const row of rows) {
    left = Math.min(left, row[0] ?? left)
    right = Math.max(right, (row.at(-1) ?? -1) + 1)
  }
  return { left, right }
}
