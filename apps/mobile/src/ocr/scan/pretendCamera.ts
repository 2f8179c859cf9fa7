/** For browser tests: pictures of barcodes and hang tags as data addresses, and a camera that sees them. */

import { readFileSync } from 'node:fs'
import { createRequire } from 'node:module'
import type { Page } from '@playwright/test'
import { prepareZXingModule, writeBarcode } from 'zxing-wasm/writer'
import { printText } from '../../../../../tools/printText'
import { photograph } from '../../../../server/src/ocr/testPhoto'

/** How long a busy machine may take to read a photo. */
export const READING_MS = 45_000

export async function drawBarcode(digits: string): Promise<string> {
  const wasmFile = createRequire(__filename).resolve('zxing-wasm/writer/zxing_writer.wasm')
  prepareZXingModule({ overrides: { wasmBinary: new Uint8Array(readFileSync(wasmFile)).buffer } })
  const { image } = await writeBarcode(digits, { format: 'EAN13', scale: 4 })
  const picture = Buffer.from((await image?.arrayBuffer()) ?? new ArrayBuffer(0))
  return `data:image/png;base64,${picture.toString('base64')}`
}

/** From now on the camera of the page sees nothing else. */
export async function holdBeforeCamera(page: Page, digits: string): Promise<void> {
  const picture = await drawBarcode(digits)
  await page.evaluate(async (address) => {
    const image = new Image()
    image.src = address
    await image.decode()
    navigator.mediaDevices.getUserMedia = async () => {
      const canvas = document.createElement('canvas')
      canvas.width = 1280
      canvas.height = 720
      const context = canvas.getContext('2d')
      const draw = () => {
        context?.fillRect(0, 0, 1280, 720)
        context?.drawImage(image, 300, 200)
      }
      draw()
      setInterval(draw, 50)
      return canvas.captureStream()
    }
  }, picture)
}

export function photographTag(lines: readonly string[]): Promise<string> {
  const texts = lines.map((text, row) => printText({ text, x: 80, y: 150 + row * 110, size: 40 }))
  return photograph(`<svg xmlns="http://www.w3.org/2000/svg" width="600" height="800">
    <rect width="100%" height="100%" fill="#f6f3ea"/>${texts.join('')}</svg>`)
}
