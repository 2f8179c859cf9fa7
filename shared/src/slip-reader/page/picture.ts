/** Pixels, and the pieces that are cut out of them. */

export interface Picture {
  readonly width: number
  readonly height: number
  /** Red, green, blue and opacity of each pixel. */
  readonly data: Uint8Array | Uint8ClampedArray
}

export interface Point {
  readonly x: number
  readonly y: number
}

/** The corners from the top left on, as the text runs. */
export type Corners = readonly [Point, Point, Point, Point]

/** What a model takes: one plane for each colour, blue first. */
export interface ModelInput {
  readonly width: number
  readonly height: number
  readonly values: Float32Array
}

export interface Scale {
  readonly mean: readonly [number, number, number]
  readonly deviation: readonly [number, number, number]
}

/** Straightens what lies between the corners, and brings it to the size that a model wants. */
export function cutOut(
  picture: Picture,
  [topLeft, topRight, , bottomLeft]: Corners,
  { width, height, filled = width }: { width: number; height: number; filled?: number },
  { mean, deviation }: Scale,
): ModelInput {
  const values = new Float32Array(3 * width * height)
  const across = { x: (topRight.x - topLeft.x) / filled, y: (topRight.y - topLeft.y) / filled }
  const down = { x: (bottomLeft.x - topLeft.x) / height, y: (bottomLeft.y - topLeft.y) / height }
  const plane = width * height
  const { width: sourceWidth, height: sourceHeight, data } = picture
  for (let row = 0; row < height; row++) {
    for (let column = 0; column < filled; column++) {
      const x = topLeft.x + across.x * (column + 0.5) + down.x * (row + 0.5) - 0.5
      const y = topLeft.y + across.y * (column + 0.5) + down.y * (row + 0.5) - 0.5
      // Between four pixels. Beyond the edge the picture goes on as it ends.
      const left = clamp(Math.floor(x), sourceWidth - 1)
      const top = clamp(Math.floor(y), sourceHeight - 1)
      const shareX = clamp(x - left, 1)
      const shareY = clamp(y - top, 1)
      const next = left < sourceWidth - 1 ? 4 : 0
      const below = top < sourceHeight - 1 ? 4 * sourceWidth : 0
      const at = row * width + column
      for (let colour = 0; colour < 3; colour++) {
        const pixel = (top * sourceWidth + left) * 4 + 2 - colour
        const upper = between(data[pixel], data[pixel + next], shareX)
        const lower = between(data[pixel + below], data[pixel + below + next], shareX)
        const light = between(upper, lower, shareY) / 255
        values[colour * plane + at] = (light - (mean[colour] ?? 0)) / (deviation[colour] ?? 1)
      }
    }
  }
  return { width, height, values }
}

function between(one = 255, other = 255, share: number): number {
  return one + (other - one) * share
}

function clamp(value: number, most: number): number {
  return Math.min(most, Math.max(0, value))
}
