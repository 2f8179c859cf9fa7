import { scanOneBarcode } from '../../ocr/scan/CameraHost'
import { provideBarcodeScanner } from '../../products/form/barcodeScanner'

/** Gives the camera to those who can do without it. */
export function connectCamera(): void {
  provideBarcodeScanner(scanOneBarcode)
}
