import jsQR from 'jsqr'
import type { PrintedImage, PrintedItem } from './paper'

/** What a phone reads from the codes on the paper: from left to right, then down. */
export function readCodes(items: readonly PrintedItem[]): readonly string[] {
  return items.flatMap((item) => {
    if (item.kind === 'qr') return item.payload
    return item.kind === 'image' ? readImage(item) : []
  })
}

/** One code, or one in each half. */
function readImage(image: PrintedImage): readonly string[] {
  const { widthDots } = image
  const half = Math.floor(widthDots / 2)
  const halves = [read(image, 0, half), read(image, half, widthDots)].flatMap((text) => text ?? [])
  return halves.length > 0 ? halves : [read(image, 0, widthDots) ?? '(unreadable)']
}

function read({ rows }: PrintedImage, from: number, to: number): string | undefined {
  const width = to - from
  const pixels = new Uint8ClampedArray(width * rows.length * 4)
  rows.forEach((row, y) => {
    for (let x = 0; x < width; x += 1) {
      const dot = from + x
      const isBlack = ((row[dot >> 3] ?? 0) >> (7 - (dot & 7))) & 1
      pixels.fill(isBlack ? 0 : 255, (y * width + x) * 4, (y * width + x) * 4 + 3)
      pixels[(y * width + x) * 4 + 3] = 255
    }
  })
  return jsQR(pixels, width, rows.length)?.data
}
