type ScanBarcode = () => Promise<string | undefined>

let scan: ScanBarcode | undefined

/** Called once at start by the feature that has the camera; without it barcodes are typed. */
export function provideBarcodeScanner(provided: ScanBarcode): void {
  scan = provided
}

export function getBarcodeScanner(): ScanBarcode | undefined {
  return scan
}
