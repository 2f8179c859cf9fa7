/** Which product of the catalogue a row of a slip is, if any. */

import {
  type PackFields,
  readPackDisplayRatio,
  type SpecMode,
  toPiecePrice,
} from '@corvane/shared/catalog'
import { toCents } from '@corvane/shared/money'
import {
  classifyOcrResolutionFromHnp,
  extractItemNoTokens,
  extractProductChineseName,
  isMixedPriceOcrRow,
  type OcrMatchSignals,
  type OcrResolution,
  type PendingOcrRow,
  purchaseOcrCandidateHasItemNo,
  purchaseOcrNameOnlyIdentityMatches,
  purchaseOcrWholeCodesEqual,
} from '@corvane/shared/recognition'
import { resolveSearchProductPurchasePrice } from '../../cart/adding/searchPrices'
import type { SearchProduct } from '../../queries/products/searchProduct'

export interface OcrMatchedProduct {
  readonly productBusinessId: string
  readonly productCode: string
  readonly specMode: SpecMode
  /** What a piece cost last: from this supplier, or in the catalogue. */
  readonly comparisonPrice: number | undefined
  readonly readPack: PackFields
}

export type OcrMatchReason =
  | 'exact_match'
  | 'price_diff'
  | 'no_last_purchase_price'
  | 'name_diff'
  | 'hnp_match_not_unique'
  | 'lost_digit'

export interface OcrMatch {
  readonly resolution: OcrResolution
  readonly reason?: OcrMatchReason | undefined
  /** Of a row that is, or may be, in the catalogue. */
  readonly matchedProduct?: OcrMatchedProduct | undefined
}

export interface OcrCandidate extends SearchProduct {
  readonly score?: number | undefined
  /** The code of the row, if a digit was lost in it. */
  readonly readAs?: string | undefined
}

export interface MatchQuestion {
  readonly code: string
  readonly row: Pick<PendingOcrRow, 'unitPrice' | 'skuBreakdown' | 'quantity'>
  /** Best first. */
  readonly candidates: readonly OcrCandidate[]
  readonly supplierId: string
  /** What the supplier took last time, by product. */
  readonly lastDeals: Readonly<Record<string, number | null | undefined>>
}

/** One certain product is the row; several, or one that almost fits, are for the user to judge. */
export function selectBestOcrCandidate(question: MatchQuestion): OcrMatch {
  const judged = question.candidates.map((candidate) => judge(candidate, question))
  const [match, ...others] = judged.filter(({ resolution }) => resolution === 'matched')
  if (match && others.length > 0) {
    return { ...match, resolution: 'attention', reason: 'hnp_match_not_unique' }
  }
  const likely = match ?? judged.find(({ resolution }) => resolution === 'attention')
  return likely ?? { resolution: 'new_product' }
}

/** The product as the user binds it to a row. */
export function toMatchedProduct(
  candidate: OcrCandidate,
  { supplierId, lastDeals }: Pick<MatchQuestion, 'supplierId' | 'lastDeals'>,
): OcrMatchedProduct {
  const { productBusinessId, productCode, specMode, readPack, skus } = candidate
  const comparisonPrice = resolveSearchProductPurchasePrice({
    product: candidate,
    skuBusinessId: skus.length === 1 ? skus[0]?.id : undefined,
    preferredSupplierId: supplierId || candidate.supplierId,
    lastDeal: lastDeals[productBusinessId],
  })
  return { productBusinessId, productCode, specMode, comparisonPrice, readPack }
}

/**
 * The pieces of what the slip counts as one, where that is a pack. Wholesalers write pieces also of goods that this
 * shop prices by the pack: the nearer price tells, and tells anew once the user has corrected it.
 */
export function readSlipPackRatio(
  { unitPrice }: Pick<PendingOcrRow, 'unitPrice'>,
  { readPack, comparisonPrice }: Pick<OcrMatchedProduct, 'readPack' | 'comparisonPrice'>,
): number | undefined {
  const ratio = readPackDisplayRatio(readPack)
  if (ratio === undefined || unitPrice === undefined || comparisonPrice === undefined) return ratio
  const distance = (piecePrice: number) => Math.abs(Math.log(piecePrice / comparisonPrice))
  return distance(toPiecePrice(unitPrice, ratio)) <= distance(unitPrice) ? ratio : undefined
}

function judge(candidate: OcrCandidate, question: MatchQuestion): OcrMatch {
  const matchedProduct = toMatchedProduct(candidate, question)
  const { comparisonPrice } = matchedProduct
  const { row } = question
  const isSamePrice =
    row.unitPrice !== undefined &&
    comparisonPrice !== undefined &&
    !isMixedPriceOcrRow(row) &&
    toCents(toPiecePrice(row.unitPrice, readSlipPackRatio(row, matchedProduct))) ===
      toCents(comparisonPrice)
  // Which of two codes stands on the paper, only the user can see.
  if (candidate.readAs) return { resolution: 'attention', reason: 'lost_digit', matchedProduct }
  const signals = { ...compareCodes(question.code, candidate.productCode), p: isSamePrice }
  const resolution = classifyOcrResolutionFromHnp(signals)
  if (resolution === 'new_product') return { resolution }
  return { resolution, reason: reasonOf(signals, comparisonPrice), matchedProduct }
}

function compareCodes(code: string, candidateCode: string): Pick<OcrMatchSignals, 'h' | 'n'> {
  if (purchaseOcrWholeCodesEqual(code, candidateCode)) return { h: true, n: true }
  const itemNos = extractItemNoTokens(code)
  const name = extractProductChineseName(code)
  return {
    h:
      itemNos.length > 0
        ? itemNos.some((itemNo) => purchaseOcrCandidateHasItemNo(candidateCode, itemNo))
        : purchaseOcrNameOnlyIdentityMatches(candidateCode, name),
    n: name === extractProductChineseName(candidateCode),
  }
}

function reasonOf({ n, p }: OcrMatchSignals, comparisonPrice: number | undefined): OcrMatchReason {
  if (n && p) return 'exact_match'
  if (!n) return 'name_diff'
  return comparisonPrice === undefined ? 'no_last_purchase_price' : 'price_diff'
}
