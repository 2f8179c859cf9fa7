/** Which product of the catalogue a row of a slip is, if any. */

import {
  type PackFields,
  readPackDisplayRatio,
  type SpecMode,
  toPiecePrice,
} from '@corvane/shared/catalog'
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
  /** How the slip counts and prices it. */
  readonly pack: Omit<PackFields, 'isPackPrice'> & { readonly isPackPrice: boolean }
}

export type OcrMatchReason =
  'exact_match' | 'price_diff' | 'no_last_purchase_price' | 'name_diff' | 'hnp_match_not_unique'

export interface OcrMatch {
  readonly resolution: OcrResolution
  readonly reason?: OcrMatchReason | undefined
  /** Of a row that is, or may be, in the catalogue. */
  readonly matchedProduct?: OcrMatchedProduct | undefined
}

export interface OcrCandidate extends SearchProduct {
  readonly score?: number | undefined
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
  { row, supplierId, lastDeals }: Omit<MatchQuestion, 'candidates' | 'code'>,
): OcrMatchedProduct {
  const { productBusinessId, productCode, specMode, readPack, skus } = candidate
  const comparisonPrice = resolveSearchProductPurchasePrice({
    product: candidate,
    skuBusinessId: skus.length === 1 ? skus[0]?.id : undefined,
    preferredSupplierId: supplierId || candidate.supplierId,
    lastDeal: lastDeals[productBusinessId],
  })
  const isPackPrice = countsPacks(row.unitPrice, readPack, comparisonPrice)
  const { packRatio, packUnitName } = readPack
  return {
    productBusinessId,
    productCode,
    specMode,
    comparisonPrice,
    pack: { isPackPrice, packRatio, packUnitName },
  }
}

/** What the slip asks for a piece. */
function piecePriceOf(
  unitPrice: number | undefined,
  { pack }: Pick<OcrMatchedProduct, 'pack'>,
): number | undefined {
  return unitPrice === undefined ? undefined : toPiecePrice(unitPrice, readPackDisplayRatio(pack))
}

function judge(candidate: OcrCandidate, question: MatchQuestion): OcrMatch {
  const matchedProduct = toMatchedProduct(candidate, question)
  const { comparisonPrice } = matchedProduct
  const price = piecePriceOf(question.row.unitPrice, matchedProduct)
  const isSamePrice =
    price !== undefined &&
    comparisonPrice !== undefined &&
    !isMixedPriceOcrRow(question.row) &&
    Math.round(price * 100) === Math.round(comparisonPrice * 100)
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

/** Wholesalers write pieces also of goods that this shop prices by the pack: the nearer price tells. */
function countsPacks(
  unitPrice: number | undefined,
  pack: PackFields,
  comparisonPrice: number | undefined,
): boolean {
  const ratio = readPackDisplayRatio(pack)
  if (ratio === undefined) return false
  if (unitPrice === undefined || comparisonPrice === undefined) return true
  const distance = (piecePrice: number) => Math.abs(Math.log(piecePrice / comparisonPrice))
  return distance(toPiecePrice(unitPrice, ratio)) <= distance(unitPrice)
}
