/** What one opening of the camera has already taken in. */

import { extractProductBarcodeIdentity, type ScannedCode } from '@corvane/shared/recognition'
import { collectUsableScanIdentities } from './frameCodes'

/** A hang tag to photograph, a field to fill with one barcode, or goods to put into a cart one after the other. */
export type CameraMode = 'hangtagParallel' | 'barcodeFill' | 'barcodeCartAdd'

/** Goods that stay before the camera are counted again after this time. */
const SAME_CODE_PAUSE_MS = 2000

export type FillStep = 'ignore' | 'warn' | { readonly identity: string }

/** Takes one barcode for a field; warns once of codes that belong to no product. */
export function createBarcodeFill(): (code: ScannedCode) => FillStep {
  let isCaptured = false
  let isWarned = false
  return ({ value }) => {
    if (isCaptured) return 'ignore'
    const result = extractProductBarcodeIdentity(value)
    if (result.status === 'usable') {
      isCaptured = true
      return { identity: result.identity }
    }
    if (isWarned || result.reason === 'empty' || result.reason === 'unusable') return 'ignore'
    isWarned = true
    return 'warn'
  }
}

/** Gives the barcodes that were not taken just before; they count as taken from then on. */
export function createFreshIdentities(): (
  codes: readonly ScannedCode[],
  now: number,
) => readonly string[] {
  const takenAt = new Map<string, number>()
  return (codes, now) => {
    const fresh = collectUsableScanIdentities(codes).filter(
      (identity) => now - (takenAt.get(identity) ?? -Infinity) >= SAME_CODE_PAUSE_MS,
    )
    for (const identity of fresh) takenAt.set(identity, now)
    return fresh
  }
}
