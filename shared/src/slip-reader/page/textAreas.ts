/** From the map that says of each pixel how likely it belongs to text to the lines of text on it. */

import type { Corners, Point } from './picture'

export interface LikelihoodMap {
  readonly width: number
  readonly height: number
  readonly values: Float32Array
}

const LIKELY = 0.3
/** Of a whole line; shadows and creases stay below. */
const LIKELY_LINE = 0.5
const SMALLEST_SIDE = 3
/** The map shows the core of a line; the letters reach further. */
const GROWTH = 1.6

export function findTextAreas(map: LikelihoodMap): readonly Corners[] {
  return connectedShapes(map).flatMap(({ points, likelihood }) => {
    if (likelihood < LIKELY_LINE) return []
    const area = smallestRectangle(convexHull(points))
    return area && Math.min(area.width, area.height) >= SMALLEST_SIDE ? [grow(area)] : []
  })
}

interface Shape {
  /** Of its outline at least. */
  readonly points: readonly Point[]
  readonly likelihood: number
}

function connectedShapes({ width, height, values }: LikelihoodMap): readonly Shape[] {
  const seen = new Uint8Array(width * height)
  const isText = (at: number) => (values[at] ?? 0) > LIKELY
  const shapes: Shape[] = []
  for (let start = 0; start < values.length; start++) {
    if (seen[start] || !isText(start)) continue
    const open = [start]
    const points: Point[] = []
    let sum = 0
    let count = 0
    seen[start] = 1
    for (let at = open.pop(); at !== undefined; at = open.pop()) {
      const x = at % width
      const y = (at - x) / width
      sum += values[at] ?? 0
      count++
      const neighbours = [
        x > 0 ? at - 1 : -1,
        x < width - 1 ? at + 1 : -1,
        y > 0 ? at - width : -1,
        y < height - 1 ? at + width : -1,
      ]
      if (neighbours.some((next) => next < 0 || !isText(next))) points.push({ x, y })
      for (const next of neighbours) {
        if (next < 0 || seen[next] || !isText(next)) continue
        seen[next] = 1
        open.push(next)
      }
    }
    shapes.push({ points, likelihood: sum / count })
  }
  return shapes
}

/** Around the points, one after the other. */
function convexHull(points: readonly Point[]): readonly Point[] {
  const sorted = [...points].sort((a, b) => a.x - b.x || a.y - b.y)
  const chain = (ordered: readonly Point[]) => {
    const hull: Point[] = []
    for (const point of ordered) {
      while (hull.length >= 2 && !turnsLeft(hull.at(-2), hull.at(-1), point)) hull.pop()
      hull.push(point)
    }
    return hull.slice(0, -1)
  }
  return [...chain(sorted), ...chain(sorted.reverse())]
}

function turnsLeft(a: Point | undefined, b: Point | undefined, c: Point): boolean {
  return !a || !b || (b.x - a.x) * (c.y - a.y) - (b.y - a.y) * (c.x - a.x) > 0
}

interface Rectangle {
  readonly center: Point
  /** Along the text. */
  readonly width: number
  readonly height: number
  /** Of the text, from the horizontal. */
  readonly angle: number
}

/** One of its sides lies along a side of the hull. */
function smallestRectangle(hull: readonly Point[]): Rectangle | undefined {
  let smallest: Rectangle | undefined
  hull.forEach((point, index) => {
    const next = hull[(index + 1) % hull.length] ?? point
    const area = boundAt(hull, Math.atan2(next.y - point.y, next.x - point.x))
    if (!smallest || area.width * area.height < smallest.width * smallest.height) smallest = area
  })
  return smallest && layFlat(smallest)
}

function boundAt(points: readonly Point[], angle: number): Rectangle {
  const [cos, sin] = [Math.cos(angle), Math.sin(angle)]
  const along = points.map(({ x, y }) => x * cos + y * sin)
  const across = points.map(({ x, y }) => y * cos - x * sin)
  const [left, right] = [Math.min(...along), Math.max(...along)]
  const [top, bottom] = [Math.min(...across), Math.max(...across)]
  const [middle, level] = [(left + right) / 2, (top + bottom) / 2]
  return {
    center: { x: middle * cos - level * sin, y: middle * sin + level * cos },
    width: right - left + 1,
    height: bottom - top + 1,
    angle,
  }
}

/** Text runs from left to right; a column of letters is left standing. */
function layFlat({ center, width, height, angle }: Rectangle): Rectangle {
  const turns = Math.round(angle / (Math.PI / 2))
  const rest = angle - turns * (Math.PI / 2)
  return turns % 2 === 0
    ? { center, width, height, angle: rest }
    : { center, width: height, height: width, angle: rest }
}

function grow({ center, width, height, angle }: Rectangle): Corners {
  const more = (width * height * GROWTH) / (2 * (width + height))
  const [halfWidth, halfHeight] = [width / 2 + more, height / 2 + more]
  const [cos, sin] = [Math.cos(angle), Math.sin(angle)]
  const corner = (x: number, y: number): Point => ({
    x: center.x + x * cos - y * sin,
    y: center.y + x * sin + y * cos,
  })
  return [
    corner(-halfWidth, -halfHeight),
    corner(halfWidth, -halfHeight),
    corner(halfWidth, halfHeight),
    corner(-halfWidth, halfHeight),
  ]
}
