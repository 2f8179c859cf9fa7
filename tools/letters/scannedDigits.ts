/** Digits that people have written by hand, as outlines that can be drawn like those of a font. */

import { readFileSync } from 'node:fs'
import { z } from 'zod'
import { createRandom } from '../../apps/server/src/seeds/random'
import type { Hand } from './drawLetters'

const SIZE = 28
/** From there on it is ink. */
const INK = 0.4

type Scan = readonly number[]
type Point = readonly [x: number, y: number]

export function readScans(file: string): readonly Scan[] {
  const { data } = z
    .object({ data: z.array(z.number()) })
    .parse(JSON.parse(readFileSync(file, 'utf8')))
  return Array.from({ length: Math.floor(data.length / SIZE ** 2) }, (_, at) =>
    data.slice(at * SIZE ** 2, (at + 1) * SIZE ** 2),
  )
}

/** The letters of a font, with a scan for each digit, as high as its nought. */
export function withScans(font: Hand, scans: readonly (readonly Scan[])[], seed: number): Hand {
  const random = createRandom(seed)
  const nought = font.glyphForCodePoint('0'.charCodeAt(0)).bbox
  return {
    unitsPerEm: font.unitsPerEm,
    glyphForCodePoint(codePoint) {
      const own = scans[codePoint - '0'.charCodeAt(0)]
      return own
        ? outline(random.pick(own), nought.maxY - nought.minY)
        : font.glyphForCodePoint(codePoint)
    },
  }
}

function outline(scan: Scan, height: number): ReturnType<Hand['glyphForCodePoint']> {
  const pieces = Array.from({ length: SIZE ** 2 }, (_, at) =>
    inkBetween(scan, at % SIZE, Math.floor(at / SIZE)),
  ).filter((piece) => piece.length > 2)
  const points = pieces.flat()
  const [xs, ys] = [points.map(([x]) => x), points.map(([, y]) => y)]
  const [left, top, bottom] = [Math.min(...xs), Math.min(...ys), Math.max(...ys)]
  const scale = height / (bottom - top)
  const place = ([x, y]: Point) => [(x - left) * scale, (bottom - y) * scale]
  return {
    bbox: { minX: 0, minY: 0, maxX: (Math.max(...xs) - left) * scale, maxY: height },
    path: {
      commands: pieces.flatMap((piece) => [
        ...piece.map(
          (point, at) => ({ command: at === 0 ? 'moveTo' : 'lineTo', args: place(point) }) as const,
        ),
        { command: 'closePath', args: [] } as const,
      ]),
    },
  }
}

/** What is ink of the square between four neighbours. */
function inkBetween(scan: Scan, x: number, y: number): readonly Point[] {
  const valueAt = ([column, row]: Point) =>
    column < SIZE && row < SIZE ? (scan[row * SIZE + column] ?? 0) : 0
  const corners: readonly Point[] = [
    [x, y],
    [x + 1, y],
    [x + 1, y + 1],
    [x, y + 1],
  ]
  return corners.flatMap((corner, at) => {
    const next = corners[(at + 1) % 4] ?? corner
    const [own, other] = [valueAt(corner), valueAt(next)]
    const start = own >= INK ? [corner] : []
    if (own >= INK === other >= INK) return start
    const share = (INK - own) / (other - own)
    const border: Point = [
      corner[0] + (next[0] - corner[0]) * share,
      corner[1] + (next[1] - corner[1]) * share,
    ]
    return [...start, border]
  })
}
