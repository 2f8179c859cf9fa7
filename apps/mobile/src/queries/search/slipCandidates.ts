/** Which products of the catalogue a line of a photographed purchase slip may mean. */

import { parseProductCode } from '@corvane/shared/catalog'
import {
  extractItemNoTokens,
  isItemNoLackingDigit,
  isSameStoredProductCode,
  type PurchaseOcrLineIdentity,
  parsePurchaseOcrLineIdentity,
  productCodeEqualityProbeValues,
  purchaseOcrNameOnlyIdentityMatches,
  resolveItemNoCandidates,
} from '@corvane/shared/recognition'
import { Q } from '@nozbe/watermelondb'
import { fetchFields } from '../../database/queries/fields'
import { latestByTenant } from '../../database/queries/versionedRows'
import { createLogger } from '../../log/logger'
import { PurchaseOcrCatalogQueryError } from '../errors'
import { enrichWithSkuAndInventory } from '../products/enrichment'
import type { ProductSearchContext } from '../products/productRow'
import type { SearchProduct } from '../products/searchProduct'
import { attachOcrComparisonPrice, type ComparisonPrice } from '../products/suppliers'
import { fetchProductsByOrderedBusinessIds } from './browse'
import { buildTextContainsClause } from './textConditions'

export interface SlipSearch {
  /** What stands on the slip for the product: an item number, a name, or both. */
  readonly proposedCode: string
  /**
   * Has no part in finding candidates; it only goes along to the enrichment.
   */
  readonly shopId?: string | undefined
  /** Who wrote the slip: the candidates come from the whole catalogue, with this supplier's prices. */
  readonly supplierId?: string | undefined
  /**
   * 20 if left out. It cuts after the scoring, so the best ones stay.
   */
  readonly limit?: number | undefined
  /** By the user, who drops no letters. */
  readonly isTyped?: boolean | undefined
}

export interface SlipCandidate extends SearchProduct, ComparisonPrice {
  /**
   * 120 for the code that the line states, 100 if the main part of the code is the item number, 90
   * for whatever else fits. What scores 0 is left out.
   */
  readonly score: number
  /**
   * "exact" only if the code equals the trimmed line character by character. A score of 120 can
   * therefore go with "code", as for the line K318/连衣裙 and the product k318__连衣裙.
   */
  readonly matchType: 'exact' | 'code'
  /** The code on the slip, if a digit was lost in it; without that it means no product. */
  readonly readAs?: string | undefined
}

/** Two letters with a digit among them are like too many codes. */
const SHORTEST_READ = 3

const log = createLogger('ProductSearchService')

/** Best first. */
export async function fetchPurchaseOcrCatalogCandidates(
  context: ProductSearchContext,
  line: SlipSearch,
): Promise<readonly SlipCandidate[]> {
  const proposedCode = line.proposedCode.trim()
  if (proposedCode === '') return []
  try {
    const search = { ...line, proposedCode }
    const candidates = await findCandidates(context, search)
    // The guess at a lost digit comes only after a plain search without results, so it can't push
    // aside a product that fits as written.
    if (candidates.length > 0 || line.isTyped) return candidates
    // Awaited here, because a rejected promise that is merely returned would slip past the catch
    // below.
    return await findWithLostDigit(context, search)
  } catch (error) {
    log.error('fetchPurchaseOcrCatalogCandidates error', { options: line, error })
    // Callers can tell a failed lookup from a line that means nothing, which gives an empty list.
    throw new PurchaseOcrCatalogQueryError('fetchPurchaseOcrCatalogCandidates failed', {
      cause: error,
    })
  }
}

/**
 * Works in two steps: it fetches only id and code of whatever might fit and scores that, then
 * loads the best in full, with stock and comparison prices.
 */
async function findCandidates(
  context: ProductSearchContext,
  { proposedCode, shopId, supplierId, limit = 20 }: SlipSearch,
): Promise<readonly SlipCandidate[]> {
  const { database, tenantId } = context
  const identity = parsePurchaseOcrLineIdentity(proposedCode)
  // A coarse sieve: by containing the text, XK318 gets through for K318, and only the scoring
  // drops it.
  const mayMeanIt = Q.or(...buildPurchaseOcrCatalogCodeClauses(proposedCode, identity))
  const coded = await fetchFields(latestByTenant(database, 'products', tenantId, mayMeanIt), [
    'businessId',
    'code',
  ])
  // A short item number stands in thousands of codes, and only a few of their products are shown.
  const best = scoreProducts(coded, proposedCode, identity).slice(0, limit)
  // A Map keeps the order of insertion, so its keys pass the ids on with the best first. Nothing
  // sorts them again later in this function.
  const scores = new Map(best.map(({ businessId, score }) => [businessId, score]))
  const rows = await fetchProductsByOrderedBusinessIds(context, [...scores.keys()])
  const products = await enrichWithSkuAndInventory(context, rows, shopId)
  const compared = await attachOcrComparisonPrice(context, products, supplierId)
  return compared.map((product) => ({
    ...product,
    score: scores.get(product.productBusinessId) ?? 0,
    matchType: product.productCode === proposedCode ? 'exact' : 'code',
  }))
}

/**
 * Looks for codes with one character more than the item number, settles on a single reading of it
 * and searches again with that. A line with several item numbers is given up, as it wouldn't be
 * clear which of them lost the digit.
 */
async function findWithLostDigit(
  context: ProductSearchContext,
  line: SlipSearch,
): Promise<readonly SlipCandidate[]> {
  const [itemNo, ...others] = parsePurchaseOcrLineIdentity(line.proposedCode).itemNos
  if (!itemNo || itemNo.length < SHORTEST_READ || others.length > 0) return []
  // How many characters stand before the first digit: 1 for W991. No digit is sought before or
  // among them.
  const letters = /^\D*/.exec(itemNo)?.[0].length ?? 0
  // Each place from the first digit to behind the last. W991 gives 1 to 4, and so the patterns
  // %W_991%, %W9_91%, %W99_1% and %W991_%; the first of them finds W1991.
  const places = Array.from({ length: itemNo.length - letters + 1 }, (_, at) => letters + at)
  const patterns = places.map((at) => `%${itemNo.slice(0, at)}_${itemNo.slice(at)}%`)
  const mayMeanIt = Q.or(...patterns.map((pattern) => Q.where('code', Q.like(pattern))))
  const { database, tenantId } = context
  const coded = await fetchFields(latestByTenant(database, 'products', tenantId, mayMeanIt), [
    'code',
  ])
  // "_" stands for any character and the pattern may hit the middle of a longer number, so the
  // whole item numbers are taken out of the codes and tested again. Sorting makes the choice below
  // independent of the order of the rows.
  const readings = coded
    .flatMap(({ code }) => extractItemNoTokens(code))
    .filter((own) => isItemNoLackingDigit(itemNo, own))
    .sort()
  // A thin one is lost most often.
  const reading = readings.find((own) => countOnes(own) > countOnes(itemNo)) ?? readings[0]
  if (!reading) return []
  // Put in capitals first, since the replacement needs the same spelling: w199/风衣 becomes W1991/风衣
  // and keeps its name.
  const readAs = line.proposedCode.toUpperCase().replace(itemNo, reading)
  // Score and match are judged by the corrected line, so 1658 can bring up 16586 as "exact". Only
  // readAs shows that the slip said something else.
  const found = await findCandidates(context, { ...line, proposedCode: readAs })
  return found.map((candidate) => ({ ...candidate, readAs }))
}

/**
 * Text cut at each 1 has one piece more than it has ones: W1991 gives three pieces, so 2, and W991
 * gives 1. W1991 is thus preferred as a reading of W991.
 */
function countOnes(itemNo: string): number {
  return itemNo.split('1').length - 1
}

/** At least one of them has to hold. */
function buildPurchaseOcrCatalogCodeClauses(
  proposedCode: string,
  { itemNos, chineseName }: PurchaseOcrLineIdentity,
): readonly (Q.Where | Q.Or)[] {
  // The name is searched for only if the line has no item number. With both, the number alone
  // decides what is fetched.
  const named = itemNos.length === 0 && chineseName ? [chineseName] : itemNos
  return [
    Q.where('code', Q.oneOf(productCodeEqualityProbeValues(proposedCode))),
    ...named.map((text) => buildTextContainsClause('code', text)),
  ]
}

interface CodedProduct {
  readonly businessId: string
  readonly code: string
}

/** Those that the line can mean, the likeliest first. */
function scoreProducts(
  products: readonly CodedProduct[],
  proposedCode: string,
  { itemNos, chineseName }: PurchaseOcrLineIdentity,
) {
  const candidates = products.map(({ businessId, code }) => ({
    businessId,
    productCode: code.trim(),
  }))
  const numbered = resolveItemNoCandidates({ tokens: itemNos, candidates, mode: 'token' })
  const [itemNo] = numbered.decision.tokens
  // Compares by identity: it works only with the very objects that were given to the resolver, so
  // scoreOf must get them before they are copied below.
  const alike = new Set(numbered.candidates)
  const scoreOf = (candidate: (typeof candidates)[number]): number => {
    const { productCode } = candidate
    // Comes first, so the same code gets 120 whatever the item numbers say.
    if (isSameStoredProductCode(productCode, proposedCode)) return 120
    if (itemNos.length === 0) {
      return purchaseOcrNameOnlyIdentityMatches(productCode, chineseName) ? 90 : 0
    }
    if (!alike.has(candidate)) return 0
    return parseProductCode(productCode).primary === itemNo ? 100 : 90
  }
  // Equal scores are ordered by code and then by id, so a limit cuts at the same place each time.
  return candidates
    .map((candidate) => ({ ...candidate, score: scoreOf(candidate) }))
    .filter(({ score }) => score > 0)
    .sort(
      (one, other) =>
        other.score - one.score ||
        one.productCode.localeCompare(other.productCode) ||
        one.businessId.localeCompare(other.businessId),
    )
}
