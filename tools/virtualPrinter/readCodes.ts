import { readFileSync } from 'node:fs'
import { createRequire } from 'node:module'
import { prepareZXingModule, readBarcodes } from 'zxing-wasm/reader'
import type { PrintedImage, PrintedItem } from './paper'

/** What a phone reads from the codes on the paper: from left to right, then down. */
export async function readCodes(items: readonly PrintedItem[]): Promise<readonly string[]> {
  const read = items.map((item) => {
    if (item.kind === 'qr') return [item.payload]
    return item.kind === 'image' ? readImage(item) : []
  })
  return (await Promise.all(read)).flat()
}

async function readImage({ widthDots, rows }: PrintedImage): Promise<readonly string[]> {
  const wasmFile = createRequire(__filename).resolve('zxing-wasm/reader/zxing_reader.wasm')
  prepareZXingModule({ overrides: { wasmBinary: new Uint8Array(readFileSync(wasmFile)).buffer } })
  const data = new Uint8ClampedArray(widthDots * rows.length * 4).fill(255)
  rows.forEach((row, y) => {
    for (let x = 0; x < widthDots; x += 1) {
      const isBlack = ((row[x >> 3] ?? 0) >> (7 - (x & 7))) & 1
      const pixel = (y * widthDots + x) * 4
      if (isBlack) data.fill(0, pixel, pixel + 3)
    }
  })
  const picture = { data, width: widthDots, height: rows.length, colorSpace: 'srgb' } as const
  const codes = await readBarcodes(picture, { formats: ['QRCode'] })
  if (codes.length === 0) return ['(unreadable)']
  const leftOf = ({ position }: (typeof codes)[number]) => position.topLeft.x
  return [...codes].sort((one, other) => leftOf(one) - leftOf(other)).map(({ text }) => text)
}
