/** By what a spoken product is looked for in the catalogue, whatever database holds it. */

import {
  canonicalizeProductBarcodeIdentity,
  productCodeEqualityProbeValues,
} from '../text/productIdentity'
import { parseSpokenProductIdentity, type VoiceProductScene } from './productMatch'

/** A product fits by any one of them. */
export interface VoiceProductProbes {
  readonly codes: readonly string[]
  readonly barcode: string | undefined
  /** For LIKE. */
  readonly codePatterns: readonly string[]
  /** A part of the code, in which a name may stand. */
  readonly name: string | undefined
  /** For LIKE, also where it has to be the same. */
  readonly pinyinPattern: string | undefined
}

/** Undefined when nothing was named. A sale also finds by barcode and by a part of the name. */
export function probeSpokenProduct(
  scene: VoiceProductScene,
  spokenText: string,
): VoiceProductProbes | undefined {
  const identity = parseSpokenProductIdentity(spokenText)
  const { raw, codeKey, itemNoKeys, itemNoRecallKeys, chineseName, namePinyin } = identity
  if (codeKey === '') return undefined
  const isSale = scene === 'sales'
  const sound = itemNoKeys.length === 0 && namePinyin ? namePinyin : undefined
  return {
    codes: productCodeEqualityProbeValues(raw),
    barcode: (isSale && canonicalizeProductBarcodeIdentity(raw)) || undefined,
    codePatterns: itemNoRecallKeys.map(containing),
    name: (sound && isSale && chineseName) || undefined,
    pinyinPattern: sound && isSale ? containing(sound) : sound,
  }
}

/** What isn't a letter or digit may be written in other ways. */
function containing(key: string): string {
  return `%${key.replace(/[^0-9a-z]/gi, '_')}%`
}
