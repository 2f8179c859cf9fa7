import wasmFile from 'zxing-wasm/reader/zxing_reader.wasm'
import type { CodeInSight, WantedCodes } from './cameraTypes'

/** Always the same object: for another one the library would load its reader anew, with every frame of the camera. */
const OVERRIDES = { locateFile: () => wasmFile }

/** The reader is large, and comes with the first picture that is searched for codes. */
export async function readCodes(
  picture: ImageData | Blob,
  wanted: WantedCodes,
): Promise<readonly CodeInSight[]> {
  const { prepareZXingModule, readBarcodes } = await import('zxing-wasm/reader')
  prepareZXingModule({ overrides: OVERRIDES })
  const codes = await readBarcodes(picture, {
    maxNumberOfSymbols: 8,
    formats: wanted === 'qr' ? ['QRCode'] : [],
  })
  return codes
    .filter(({ isValid }) => isValid)
    .map(({ text, format }) => ({ value: text, type: format }))
}
