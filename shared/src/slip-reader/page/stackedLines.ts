/** Large digits that stand closely below each other are found as one text, which nobody can read. */

import { around, findInk, widen } from '../ink/ink'
import { cornersOf } from '../table/slipGrid'
import { median } from './median'
import type { Corners, Picture } from './picture'
import { type Box, boundingBox, type Sheet } from './sheet'

/** Of the usual height: two lines that run together are higher. */
const TALL = 1.8
/** Of the height of an area, around the letters in it. */
const LETTER_HEIGHT = 0.62
const MARGIN = 0.25

/** `areas` are those of an upright picture. */
export function separateLines(picture: Picture, areas: readonly Corners[]): readonly Corners[] {
  const usual = median(areas.map((area) => sidesOf(area).height))
  const letterHeight = usual * LETTER_HEIGHT
  return areas.flatMap((area) => {
    const { width, height } = sidesOf(area)
    if (height < usual * TALL) return [area]
    const sheet = layFlat(area)
    const box = { left: 0, right: width, top: 0, bottom: height }
    const lines: Box[] = []
    const { marks } = findInk(picture, sheet, box, letterHeight)
    for (const mark of [...marks].sort((a, b) => a.top + a.bottom - b.top - b.bottom)) {
      const last = lines.at(-1)
      if (last && (mark.top + mark.bottom) / 2 < last.bottom)
        lines[lines.length - 1] = around([last, mark])
      else lines.push(mark)
    }
    if (lines.length < 2) return [area]
    return lines
      .map((line) => cornersOf(widen(line, letterHeight * MARGIN), sheet))
      .filter((line) => !areas.some((other) => other !== area && covers(other, line)))
  })
}

/** One of the lines may have been found by itself, too. */
function covers(area: Corners, line: Corners): boolean {
  const { left, right, top, bottom } = boundingBox(area)
  const own = boundingBox(line)
  const [x, y] = [(own.left + own.right) / 2, (own.top + own.bottom) / 2]
  return x > left && x < right && y > top && y < bottom
}

function sidesOf([topLeft, topRight, , bottomLeft]: Corners) {
  return {
    width: Math.hypot(topRight.x - topLeft.x, topRight.y - topLeft.y),
    height: Math.hypot(bottomLeft.x - topLeft.x, bottomLeft.y - topLeft.y),
  }
}

function layFlat(area: Corners): Pick<Sheet, 'toPhoto'> {
  const [topLeft, topRight, , bottomLeft] = area
  const { width, height } = sidesOf(area)
  return {
    toPhoto: ({ x, y }) => ({
      x:
        topLeft.x +
        ((topRight.x - topLeft.x) * x) / width +
        ((bottomLeft.x - topLeft.x) * y) / height,
      y:
        topLeft.y +
        ((topRight.y - topLeft.y) * x) / width +
        ((bottomLeft.y - topLeft.y) * y) / height,
    }),
  }
}
