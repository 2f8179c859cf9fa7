/** Which product a line of a purchase slip is, and which lines belong together. */

import { codeContainsItemNo, extractItemNoTokens, hasItemNo } from '../text/itemNumbers'
import { extractProductChineseName } from '../text/productIdentity'

type MaybeText = string | null | undefined

export interface PurchaseOcrLineIdentity {
  readonly itemNos: readonly string[]
  readonly chineseName: string
}

export type OcrResolution = 'matched' | 'attention' | 'new_product'

/** Whether a line agrees with a product of the catalogue. */
export interface OcrMatchSignals {
  /** In its code or item number. */
  readonly h: boolean
  /** In its Chinese name. */
  readonly n: boolean
  /** In its price. */
  readonly p: boolean
}

interface PricedItem {
  readonly unitPrice?: number | null | undefined
}

const NO_PRICE = 'none'

export function parsePurchaseOcrLineIdentity(code: MaybeText): PurchaseOcrLineIdentity {
  return {
    itemNos: extractItemNoTokens(code ?? ''),
    chineseName: extractProductChineseName(code),
  }
}

/** W16586 may have been read as W1658 or W6586: readers of handwriting drop a digit rather than invent it. */
export function isItemNoLackingDigit(read: string, itemNo: string): boolean {
  return (
    itemNo.length === read.length + 1 &&
    [...itemNo].some(
      (letter, at) => /\d/.test(letter) && itemNo.slice(0, at) + itemNo.slice(at + 1) === read,
    )
  )
}

export function purchaseOcrCandidateHasItemNo(candidateCode: MaybeText, itemNo: string): boolean {
  return codeContainsItemNo(candidateCode ?? '', itemNo, 'token')
}

/** A name alone identifies a product only if the product's code is nothing but its name. */
export function purchaseOcrNameOnlyIdentityMatches(
  candidateCode: MaybeText,
  chineseName: MaybeText,
): boolean {
  if (!chineseName || hasItemNo(candidateCode ?? '')) return false
  return extractProductChineseName(candidateCode) === chineseName
}

export function purchaseOcrWholeCodesEqual(a: MaybeText, b: MaybeText): boolean {
  return (a ?? '').trim() === (b ?? '').trim()
}

/** One sign that disagrees is for the user to judge; two make it another product. */
export function classifyOcrResolutionFromHnp({ h, n, p }: OcrMatchSignals): OcrResolution {
  if (!h || (!n && !p)) return 'new_product'
  return n && p ? 'matched' : 'attention'
}

/** Lines with their own colour and size are one product whatever they cost; others only at one price. */
export function resolvePurchaseOcrCollapseKey({
  productIdentifier,
  unitPrice,
  hasSkuGranularity,
}: PricedItem & {
  readonly productIdentifier: string
  readonly hasSkuGranularity: boolean
}): string {
  return hasSkuGranularity ? productIdentifier : `${productIdentifier}::${unitPrice ?? NO_PRICE}`
}

export function hasUniformPurchaseOcrUnitPrice(items: readonly PricedItem[]): boolean {
  return new Set(items.map(({ unitPrice }) => unitPrice ?? NO_PRICE)).size <= 1
}

export function shouldCollapsePurchaseOcrConfirmGroup({
  groupItems,
}: {
  readonly groupItems: readonly PricedItem[]
}): boolean {
  return groupItems.length > 1 && hasUniformPurchaseOcrUnitPrice(groupItems)
}
