/*
 * Hands the camera's barcode scanner to the product form, and the hangtag reader only where the
 * device can recognize text.
 */
import { resolveHangtagCodeOutcome } from '@corvane/shared/recognition'
import { photographHangtag, scanOneBarcode } from '../../ocr/scan/CameraHost'
import { readHangtag } from '../../ocr/scan/readHangtag'
import { canRecognizeText } from '../../platform/textReader'
import { provideBarcodeScanner } from '../../products/form/barcodeScanner'
import { type HangtagReader, provideHangtagReader } from '../../products/form/hangtagCode'

/** Gives the camera to those who can do without it. */
export function connectCamera(): void {
  provideBarcodeScanner(scanOneBarcode)
  if (canRecognizeText) {
    provideHangtagReader({ isReady: () => true, readCodes: readCodesOfTag })
  }
}

const readCodesOfTag: HangtagReader['readCodes'] = async ({ hint, knownNames }) => {
  const photo = await photographHangtag(hint)
  // Undefined means that no photo was taken, while an empty list means that the photo showed no
  // code.
  if (photo === undefined) return undefined
  const outcome = resolveHangtagCodeOutcome(await readHangtag(photo))
  if (outcome.kind === 'single') return [outcome.code]
  if (outcome.kind === 'none') return []
  // Only several candidates are filtered by the known names; a single code is returned even if it
  // is among them.
  return outcome.candidates.filter((code) => !knownNames.includes(code))
}
