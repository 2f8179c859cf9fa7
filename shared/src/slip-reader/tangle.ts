/**
 * How entangled a letter is, however it is written: each loose end of its stroke counts one, each loop two. Whatever was
 * written over it, or touches it, adds some.
 */

/** The ink row by row, each from left to right. */
export type InkRows = readonly (readonly number[])[]

/** Between which columns it lies. */
export function edgesOf(rows: InkRows): { readonly left: number; readonly right: number } {
  let [left, right] = [Number.POSITIVE_INFINITY, 0]
  for (const row of rows) {
    left = Math.min(left, row[0] ?? left)
    right = Math.max(right, (row.at(-1) ?? -1) + 1)
  }
  return { left, right }
}

/** Of the height of a letter: a shorter end is where a stroke is thick. */
const SHORTEST_END = 0.14
/** Pixels. */
const SHORTEST_EVER = 3.5
const SMALLEST_LOOP = 2

/** One pixel of paper lies around the ink. */
interface Grid {
  readonly width: number
  readonly isInk: Uint8Array
}

export function measureTangle(rows: InkRows): number {
  const grid = layOut(rows)
  const loops = countLoops(grid)
  thin(grid)
  return countEnds(grid, Math.max(SHORTEST_EVER, rows.length * SHORTEST_END)) + loops * 2
}

function layOut(rows: InkRows): Grid {
  const left = Math.min(...rows.map(([first = Number.POSITIVE_INFINITY]) => first))
  const right = Math.max(...rows.map((row) => row.at(-1) ?? 0))
  const width = right - left + 3
  const isInk = new Uint8Array(width * (rows.length + 2))
  for (const [y, row] of rows.entries()) {
    for (const x of row) isInk[(y + 1) * width + x - left + 1] = 1
  }
  return { width, isInk }
}

function countLoops({ width, isInk }: Grid): number {
  const isSeen = isInk.slice()
  let areas = 0
  for (let start = 0; start < isSeen.length; start++) {
    if (isSeen[start]) continue
    isSeen[start] = 1
    const open = [start]
    let size = 0
    for (let at = open.pop(); at !== undefined; at = open.pop()) {
      size++
      const x = at % width
      const beside = [x > 0 ? at - 1 : -1, x < width - 1 ? at + 1 : -1, at - width, at + width]
      for (const next of beside) {
        if (isSeen[next] !== 0) continue
        isSeen[next] = 1
        open.push(next)
      }
    }
    if (size >= SMALLEST_LOOP) areas++
  }
  // The paper around the letter is none.
  return areas - 1
}

/** Takes off the ink from outside, by turns from two sides, until strokes are one pixel wide. */
function thin(grid: Grid): void {
  const { isInk } = grid
  for (let [side, idle] = [0, 0]; idle < 2; side = 1 - side) {
    const outer: number[] = []
    for (let at = 0; at < isInk.length; at++) {
      if (isInk[at] !== 1) continue
      const near = around(grid, at)
      const [above, , right, , below, , left] = near
      const count = near.filter(Boolean).length
      const isInside =
        side === 0
          ? (above && right && below) || (right && below && left)
          : (above && right && left) || (above && below && left)
      if (count >= 2 && count <= 6 && countBranches(near) === 1 && !isInside) outer.push(at)
    }
    for (const at of outer) isInk[at] = 0
    idle = outer.length === 0 ? idle + 1 : 0
  }
}

function countEnds(grid: Grid, shortest: number): number {
  const { isInk } = grid
  let ends = 0
  for (let start = 0; start < isInk.length; start++) {
    if (isInk[start] !== 1 || countBranches(around(grid, start)) !== 1) continue
    const seen = new Set([start])
    let length = 0
    for (let at: number | undefined = start; at !== undefined; length++) {
      const next: readonly number[] = placesAround(grid, at).filter(
        (place) => isInk[place] === 1 && !seen.has(place),
      )
      const isFork: boolean = length > 0 && countBranches(around(grid, at)) > 2
      for (const place of next) seen.add(place)
      at = isFork ? undefined : next[0]
    }
    if (length > shortest) ends++
  }
  return ends
}

/** Clockwise from above. */
function placesAround({ width }: Grid, at: number): readonly number[] {
  return [
    at - width,
    at - width + 1,
    at + 1,
    at + width + 1,
    at + width,
    at + width - 1,
    at - 1,
    at - width - 1,
  ]
}

function around(grid: Grid, at: number): readonly boolean[] {
  return placesAround(grid, at).map((place) => grid.isInk[place] === 1)
}

function countBranches(near: readonly boolean[]): number {
  return near.filter((isInk, place) => !isInk && near[(place + 1) % near.length]).length
}
