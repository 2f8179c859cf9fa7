import wasmFile from 'zxing-wasm/reader/zxing_reader.wasm'
import type { CodeInSight } from './cameraTypes'

/** The reader is large, and comes with the first picture that is searched for codes. */
export async function readCodes(picture: ImageData | Blob): Promise<readonly CodeInSight[]> {
  const { prepareZXingModule, readBarcodes } = await import('zxing-wasm/reader')
  prepareZXingModule({ overrides: { locateFile: () => wasmFile } })
  const codes = await readBarcodes(picture, { maxNumberOfSymbols: 8 })
  return codes
    .filter(({ isValid }) => isValid)
    .map(({ text, format }) => ({ value: text, type: format }))
}
