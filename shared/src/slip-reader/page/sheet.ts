/**
 * How the paper lies on the photo. Its lines of text meet far away on one side, and so do its columns; once both points
 * are known, the paper can be laid flat, however it leant and from wherever it was photographed.
 */

import { median } from './median'
import type { Corners, Point } from './picture'

export interface Sheet {
  readonly toSheet: (onPhoto: Point) => Point
  readonly toPhoto: (onSheet: Point) => Point
}

/** From text to its neighbour: where it starts, and how far the other one is. */
interface Step {
  readonly from: Point
  /** The ways that it may run; one of them does. */
  readonly ways: readonly Point[]
}

/** The slope of lines in the middle of the photo, and how much it changes across it. */
interface Slope {
  readonly slope: number
  readonly change: number
}

/** Of a line's height: the next line stands further off. */
const NEIGHBOUR_REACH = 0.6
/** Of a line's height, to the text below. */
const LINE_REACH = 4
/** Steps that run otherwise than most count little. */
const USUAL_ERROR = 0.02
/** Photos taken from the side change the slope by this; more of it is an error of the reader. */
const USUAL_CHANGE = 0.2
const LOOKS = 3
/** Either way, up to ten degrees. */
const SLOPES = 44
const SLOPE_STEP = 0.004
/** Of a line's height: how far the texts of a line stand above each other. */
const SPREAD = 0.15
const ROUNDS = 12
/** Of a step: a slip with a single line of goods has hardly a column. */
const START_TRUST = 0.1

export function findSheet(areas: readonly Corners[]): Sheet {
  const boxes = areas.map(boundingBox)
  const left = Math.min(...boxes.map((box) => box.left))
  const top = Math.min(...boxes.map((box) => box.top))
  const size = Math.max(
    1,
    Math.max(...boxes.map((box) => box.right)) - left,
    Math.max(...boxes.map((box) => box.bottom)) - top,
  )
  const middle = { x: left + size / 2, y: top + size / 2 }
  const scaled = boxes.map((box) => ({
    left: (box.left - middle.x) / size,
    right: (box.right - middle.x) / size,
    top: (box.top - middle.y) / size,
    bottom: (box.bottom - middle.y) / size,
  }))
  // What lies far from the middle finds its neighbours only once the slope is known.
  let across: Slope = { slope: findUsualSlope(scaled), change: 0 }
  for (let look = 0; look < LOOKS; look++) across = fitSlope(stepsAcross(scaled, across), across)
  const down = fitSlope(stepsDown(scaled), { slope: -across.slope, change: 0 })
  return {
    toSheet({ x: photoX, y: photoY }) {
      const [x, y] = [(photoX - middle.x) / size, (photoY - middle.y) / size]
      // x = (X + d·Y) / depth and y = (a·X + Y) / depth, solved for X and Y.
      const [xx, xy] = [1 - x * across.change, down.slope - x * down.change]
      const [yx, yy] = [across.slope - y * across.change, 1 - y * down.change]
      const area = xx * yy - xy * yx
      return { x: ((x * yy - y * xy) / area) * size, y: ((y * xx - x * yx) / area) * size }
    },
    toPhoto({ x: sheetX, y: sheetY }) {
      const [x, y] = [sheetX / size, sheetY / size]
      const depth = x * across.change + y * down.change + 1
      return {
        x: ((x + down.slope * y) / depth) * size + middle.x,
        y: ((across.slope * x + y) / depth) * size + middle.y,
      }
    },
  }
}

export interface Box {
  readonly left: number
  readonly right: number
  readonly top: number
  readonly bottom: number
}

export function boundingBox(corners: readonly Point[]): Box {
  const xs = corners.map(({ x }) => x)
  const ys = corners.map(({ y }) => y)
  return {
    left: Math.min(...xs),
    right: Math.max(...xs),
    top: Math.min(...ys),
    bottom: Math.max(...ys),
  }
}

/**
 * The slope at which most texts stand in lines with others. From a code to the price far beside it, a neighbour alone may
 * as well be that of the next line.
 */
function findUsualSlope(boxes: readonly Box[]): number {
  const spread = median(boxes.map(({ top, bottom }) => bottom - top)) * SPREAD
  const centers = boxes.map(centerOf)
  const shareInLines = (slope: number) => {
    const heights = centers.map(({ x, y }) => y - slope * x).sort((a, b) => a - b)
    const steps = heights.slice(1).map((height, at) => (height - (heights[at] ?? 0)) / spread)
    return steps.reduce((sum, step) => sum + 1 / (1 + step ** 2), 0)
  }
  // The flattest comes first.
  const slopes = Array.from(
    { length: 2 * SLOPES + 1 },
    (_, at) => Math.ceil(at / 2) * (at % 2 === 0 ? SLOPE_STEP : -SLOPE_STEP),
  )
  const shares = slopes.map(shareInLines)
  return slopes[shares.indexOf(Math.max(...shares))] ?? 0
}

/** The texts themselves tell little: the box around a short one hardly leans with it. */
function stepsAcross(boxes: readonly Box[], { slope, change }: Slope): readonly Step[] {
  const sorted = [...boxes].sort((a, b) => a.left - b.left)
  return sorted.flatMap((box, index) => {
    const reach = (box.bottom - box.top) * NEIGHBOUR_REACH
    const from = centerOf(box)
    const rise = (slope - change * from.y) / (1 - change * from.x)
    const next = sorted.slice(index + 1).find((other) => {
      const { x, y } = centerOf(other)
      return other.left > box.right && Math.abs(y - from.y - rise * (x - from.x)) < reach
    })
    if (!next) return []
    const to = centerOf(next)
    return [{ from, ways: [{ x: to.x - from.x, y: to.y - from.y }] }]
  })
}

/** Columns are flush left, centred or flush right. Turned by a quarter, so that one fit serves both. */
function stepsDown(boxes: readonly Box[]): readonly Step[] {
  const sorted = [...boxes].sort((a, b) => a.top - b.top)
  return sorted.flatMap((box, index) => {
    const height = box.bottom - box.top
    const next = sorted
      .slice(index + 1)
      .find(
        (other) =>
          other.top > box.bottom - height / 2 &&
          Math.min(other.right, box.right) > Math.max(other.left, box.left),
      )
    if (!next || next.top - box.bottom > height * LINE_REACH) return []
    const from = centerOf(box)
    const x = centerOf(next).y - from.y
    const shifts = [next.left - box.left, centerOf(next).x - from.x, next.right - box.right]
    return [{ from: { x: from.y, y: from.x }, ways: shifts.map((y) => ({ x, y })) }]
  })
}

/**
 * Along a line through (x, y), dy / dx = (slope − change · y) / (1 − change · x). Solved for both unknowns over all
 * steps, again and again, each time trusting those more that fit.
 */
function fitSlope(steps: readonly Step[], start: Slope): Slope {
  let found = start
  for (let round = 0; round < ROUNDS; round++) {
    const sums = {
      aa: START_TRUST,
      ab: 0,
      bb: (USUAL_ERROR / USUAL_CHANGE) ** 2,
      ar: START_TRUST * start.slope,
      br: 0,
    }
    for (const { from, ways } of steps) {
      const errors = ways.map(({ x: dx, y: dy }) => {
        const change = (from.x * dy - from.y * dx) / dx
        return { change, rise: dy / dx, error: found.slope + found.change * change - dy / dx }
      })
      const best = errors.reduce((a, b) => (Math.abs(b.error) < Math.abs(a.error) ? b : a))
      const trust = 1 / (1 + (best.error / USUAL_ERROR) ** 2)
      sums.aa += trust
      sums.ab += trust * best.change
      sums.bb += trust * best.change ** 2
      sums.ar += trust * best.rise
      sums.br += trust * best.change * best.rise
    }
    const area = sums.aa * sums.bb - sums.ab ** 2
    found = {
      slope: (sums.ar * sums.bb - sums.br * sums.ab) / area,
      change: (sums.aa * sums.br - sums.ab * sums.ar) / area,
    }
  }
  return found
}

function centerOf({ left, right, top, bottom }: Box): Point {
  return { x: (left + right) / 2, y: (top + bottom) / 2 }
}
