/** Letters written by hand, for tests. */

import { findInk } from './ink'

export const HEIGHT = 30
type Line = readonly (readonly [x: number, y: number])[]

/** As they are written by hand, in parts of their height. */
const LETTERS: Readonly<Record<string, readonly Line[]>> = {
  1: [
    [
      [0.1, 0],
      [0.08, 1],
    ],
  ],
  2: [
    [
      [0, 0.2],
      [0.15, 0.02],
      [0.4, 0.03],
      [0.5, 0.25],
      [0.4, 0.5],
      [0, 1],
      [0.55, 0.98],
    ],
  ],
  4: [
    [
      [0.35, 0],
      [0, 0.65],
      [0.6, 0.65],
    ],
    [
      [0.45, 0.3],
      [0.43, 1],
    ],
  ],
  6: [
    [
      [0.4, 0],
      [0.1, 0.35],
      [0.02, 0.75],
      [0.2, 1],
      [0.45, 0.92],
      [0.5, 0.7],
      [0.3, 0.52],
      [0.06, 0.68],
    ],
  ],
  7: [
    [
      [0, 0.02],
      [0.55, 0],
      [0.2, 1],
    ],
  ],
  '-': [
    [
      [0, 0.55],
      [0.55, 0.53],
    ],
  ],
  元: [
    [
      [0.15, 0.05],
      [0.65, 0.05],
    ],
    [
      [0, 0.35],
      [0.8, 0.35],
    ],
    [
      [0.3, 0.35],
      [0.05, 1],
    ],
    [
      [0.5, 0.35],
      [0.55, 0.95],
      [0.8, 0.95],
    ],
  ],
  件: [
    [
      [0.2, 0],
      [0, 0.45],
    ],
    [
      [0.12, 0.35],
      [0.12, 1],
    ],
    [
      [0.35, 0.3],
      [0.85, 0.3],
    ],
    [
      [0.3, 0.6],
      [0.9, 0.6],
    ],
    [
      [0.6, 0],
      [0.6, 1],
    ],
  ],
  '√': [
    [
      [0, 0.6],
      [0.2, 1],
      [0.7, 0],
    ],
  ],
  X: [
    [
      [0, 0],
      [0.6, 1],
    ],
    [
      [0.6, 0],
      [0, 1],
    ],
  ],
}
const CROSSED_OUT: readonly Line[] = [
  [
    [-0.15, 0.6],
    [0.7, 0.45],
  ],
  [
    [-0.15, 0.35],
    [0.7, 0.6],
  ],
]

/** The ink of a text whose letters begin `gap` heights apart, with so many strokes through each. */
export function write(text: string, gap: number, strokes = 0) {
  const picture = drawText(text, gap, strokes)
  const area = { left: 0, right: picture.width, top: 5, bottom: 75 }
  const sheet = { toPhoto: <Point>(point: Point) => point }
  return findInk(picture, sheet, area, HEIGHT).marks
}

/** Its letters begin 40 pixels from the left and 25 from the top. */
export function drawText(text: string, gap: number, strokes = 0) {
  const [width, height] = [80 + text.length * HEIGHT, 80]
  const data = new Uint8Array(width * height * 4).fill(220)
  const draw = (lines: readonly Line[], left: number) => {
    for (const line of lines) {
      for (const [at, [x, y]] of line.slice(1).entries()) {
        const [fromX, fromY] = line[at] ?? [x, y]
        for (let part = 0; part <= 1; part += 0.02) {
          const middleX = Math.round(left + (fromX + (x - fromX) * part) * HEIGHT)
          const middleY = Math.round(25 + (fromY + (y - fromY) * part) * HEIGHT)
          for (const [down, across] of [0, 1, 2].flatMap((a) => [0, 1, 2].map((b) => [a, b]))) {
            const pixel = ((middleY + (down ?? 0)) * width + middleX + (across ?? 0)) * 4
            data.fill(40, pixel, pixel + 3)
          }
        }
      }
    }
  }
  for (const [place, letter] of [...text].entries()) {
    draw(LETTERS[letter] ?? [], 40 + place * HEIGHT * gap)
    draw(CROSSED_OUT.slice(0, strokes), 40 + place * HEIGHT * gap)
  }
  return { width, height, data }
}
