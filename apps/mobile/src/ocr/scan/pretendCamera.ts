/** For browser tests: pictures of barcodes and hang tags as data addresses, and a camera that sees them. */

import { readFileSync } from 'node:fs'
import { createRequire } from 'node:module'
import type { Page } from '@playwright/test'
import { prepareZXingModule, writeBarcode } from 'zxing-wasm/writer'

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

export function drawTag(page: Page, lines: readonly string[]): Promise<string> {
  return page.evaluate((texts) => {
    const canvas = document.createElement('canvas')
    canvas.width = 600
    canvas.height = 800
    const context = canvas.getContext('2d')
    if (!context) return ''
    context.fillStyle = '#f6f3ea'
    context.fillRect(0, 0, 600, 800)
    context.fillStyle = '#222'
    context.font = '40px sans-serif'
    for (const [row, text] of texts.entries()) context.fillText(text, 80, 150 + row * 110)
    return canvas.toDataURL('image/png')
  }, lines)
}
