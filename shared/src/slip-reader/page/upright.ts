/** Photos lie on their side or upside down as often as the phone did. */

import { median } from './median'
import type { Corners, Picture, Point } from './picture'
import { boundingBox } from './sheet'

/** Quarters by which a picture is to be turned, against the clock. */
export type Turns = 0 | 1 | 2 | 3

const SAMPLES = 5
/** Text that is read the wrong way round never gets there. */
const LEGIBLE = 0.85

/** `read` tells how certain a line is when it runs from the first corner to the second. */
export async function findTurns(
  areas: readonly Corners[],
  read: (corners: Corners) => Promise<number>,
): Promise<Turns> {
  const lines = areas
    .map((corners) => {
      const { left, right, top, bottom } = boundingBox(corners)
      return { corners, width: right - left, height: bottom - top }
    })
    .sort((a, b) => Math.max(b.width, b.height) - Math.max(a.width, a.height))
    // The longest may be a crease or a seam.
    .slice(0, SAMPLES * 2)
  const lying = lines.filter(({ width, height }) => height > width)
  const isOnSide = lying.length > lines.length / 2
  const samples = (isOnSide ? lying : lines).slice(0, SAMPLES)
  let best: { readonly turns: Turns; readonly certainty: number } = { turns: 0, certainty: 0 }
  for (const turns of isOnSide ? ([1, 3] as const) : ([0, 2] as const)) {
    let sum = 0
    for (const { corners } of samples) sum += await read(turnCorners(corners, turns))
    const certainty = sum / samples.length
    if (certainty > best.certainty) best = { turns, certainty }
    if (certainty >= LEGIBLE) break
  }
  return best.turns
}

/** Recognisers that read whole pages give the corners as the text runs, whichever way that is. */
export function layUpright<Block extends { readonly bbox: Corners }>(
  blocks: readonly Block[],
): readonly Block[] {
  const quarters = blocks.map(
    ({ bbox: [start, end] }) => Math.atan2(end.y - start.y, end.x - start.x) / (Math.PI / 2),
  )
  const turns = Math.round(median(quarters))
  const [cos, sin] = [
    Math.round(Math.cos((turns * Math.PI) / 2)),
    Math.round(Math.sin((turns * Math.PI) / 2)),
  ]
  const turn = ({ x, y }: Point): Point => ({ x: x * cos + y * sin, y: y * cos - x * sin })
  return blocks.map((block) => {
    const [a, b, c, d] = block.bbox
    return { ...block, bbox: [turn(a), turn(b), turn(c), turn(d)] }
  })
}

function turnCorners([a, b, c, d]: Corners, turns: Turns): Corners {
  const turned: readonly Corners[] = [
    [a, b, c, d],
    [b, c, d, a],
    [c, d, a, b],
    [d, a, b, c],
  ]
  return turned[turns] ?? [a, b, c, d]
}

export function turnPicture(picture: Picture, turns: Turns): Picture {
  if (turns === 0) return picture
  const { width, height, data } = picture
  const [turnedWidth, turnedHeight] = turns === 2 ? [width, height] : [height, width]
  const turned = new Uint8Array(data.length)
  for (let y = 0; y < turnedHeight; y++) {
    for (let x = 0; x < turnedWidth; x++) {
      const fromX = turns === 1 ? width - 1 - y : turns === 2 ? width - 1 - x : y
      const fromY = turns === 1 ? x : turns === 2 ? height - 1 - y : height - 1 - x
      const from = (fromY * width + fromX) * 4
      const to = (y * turnedWidth + x) * 4
      for (let colour = 0; colour < 4; colour++) turned[to + colour] = data[from + colour] ?? 0
    }
  }
  return { width: turnedWidth, height: turnedHeight, data: turned }
}
