/** Which codes of a camera frame count: a single frame may be misread. */

import {
  extractProductBarcodeIdentity,
  observeConfirmedScanCodes,
  type ScanConfirmState,
  type ScannedCode,
} from '@corvane/shared/recognition'

export interface CapturedCode extends ScannedCode {
  readonly scannedAt: number
}

export function confirmHangtagFrameFromRawCodes(
  state: ScanConfirmState,
  rawCodes: readonly ScannedCode[],
  scannedAt: number,
): { readonly next: ScanConfirmState; readonly captured: readonly CapturedCode[] } {
  const codes = mapRawCodesToObservations(rawCodes)
  if (codes.length === 0) return { next: state, captured: [] }
  const { next, confirmed } = observeConfirmedScanCodes(state, codes, scannedAt)
  return { next, captured: confirmed.map((code) => ({ ...code, scannedAt })) }
}

function mapRawCodesToObservations(rawCodes: readonly ScannedCode[]): readonly ScannedCode[] {
  return rawCodes
    .map(({ value, type }) => ({ value: value.trim(), type }))
    .filter(({ value }) => value !== '')
}

/** Distinct, in the order of the codes. What is no product's barcode is left out. */
export function collectUsableScanIdentities(codes: readonly ScannedCode[]): readonly string[] {
  const identities = codes.flatMap(({ value }) => {
    const result = extractProductBarcodeIdentity(value)
    return result.status === 'usable' ? [result.identity] : []
  })
  return [...new Set(identities)]
}
