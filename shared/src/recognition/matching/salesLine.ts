/** Which product one line of a spoken sale means: a known one, a new one, or one the user must choose. */

import {
  AI_DECISION_CREATE_NEW_OPTION_ID,
  AI_DECISION_NO_MATCH_OPTION_ID,
} from '../../ai/sales/decisionIds'
import { readNumber } from '../../sync/rows/readNumber'
import { findAutoResolvableProductMatch, isExactSalesProductKeywordMatch } from '../text/exactCode'
import { decideVoiceProductMatch } from './productMatch'

type MaybeText = string | null | undefined
/**
 * Numbers may arrive as text, such as '59'. They pass through coalesceNumeric before they reach an
 * option or a resolved line.
 */
type SpokenNumber = number | string | null | undefined

/** Passed on to the card as it came. */
interface ProductDisplay {
  readonly displayMeta?: unknown
  readonly imageUrl?: string | null | undefined
  readonly imageMediaRef?: unknown
}

/**
 * The business id is what options and resolved lines carry on. The plain id serves only to
 * recognise an answer that names it.
 */
export interface SalesProductMatch extends ProductDisplay {
  readonly id: string
  readonly businessId: string
  readonly code: string
  readonly name?: MaybeText
  readonly retailPrice?: SpokenNumber
  readonly barcode?: MaybeText
  /** Larger is more recent. */
  readonly activityRecencyMs?: number | null | undefined
  /**
   * When filled, it takes the place of code and short id under a choice.
   */
  readonly activityHint?: MaybeText
}

interface SpokenDetails {
  readonly unit?: MaybeText
  readonly color?: MaybeText
  readonly size?: MaybeText
  readonly unitPrice?: SpokenNumber
}

export interface SalesProductLine extends SpokenDetails {
  readonly itemId: string
  readonly keyword: string
  readonly quantity: number
  readonly lane?: unknown
  readonly matches: readonly SalesProductMatch[]
}

/** The user's answer to a product card, with what was corrected on it. */
export interface SalesLineReply extends SpokenDetails {
  /**
   * Ties the answer to its line. If several answers name the same line, the first one counts.
   */
  readonly itemId: string
  readonly selectedOptionId: string
  readonly quantity?: number | null | undefined
}

export interface SalesLineRules {
  /** A keyword without a known product may become a new one. */
  readonly allowPendingProductDrafts: boolean
  /**
   * When true, the voice matching decides and may also rule that the product is new. When false,
   * one match is picked if it is clear enough, else all of them stay open.
   */
  readonly useVoiceProductIdentity: boolean
}

export interface SalesOption extends ProductDisplay {
  readonly id: string
  readonly label: string
  readonly subtitle?: string | undefined
  readonly price?: number | undefined
}

/**
 * The spoken details once they are read: null has become undefined and the price is a number.
 */
interface SalesLineValues {
  readonly itemId: string
  readonly keyword: string
  readonly quantity: number
  readonly unit?: string
  readonly color?: string | undefined
  readonly size?: string | undefined
  readonly unitPrice?: number | undefined
}

export type SalesLineItem = SalesLineValues &
  (
    | { readonly status: 'matched'; readonly matchedOption: SalesOption }
    | { readonly status: 'multiple'; readonly options: readonly SalesOption[] }
    | { readonly status: 'not_found' }
  )

/**
 * A known product has a business id, a new one a pending code. The productCode is there for both:
 * the label of the option, or the keyword.
 */
export interface ResolvedSalesLine extends SalesLineValues {
  readonly lane?: unknown
  readonly productCode: string
  readonly productBusinessId?: string
  readonly pendingProductCode?: string
}

/**
 * The item is for the card and the resolved part for the sales screen. Without the latter, the
 * line is unclear or wasn't found.
 */
export interface SalesLineResolution {
  readonly item: SalesLineItem
  readonly resolved?: ResolvedSalesLine
}

/**
 * An answer settles the line before any matching. Otherwise one clear product is taken, no
 * candidate leads to a new product or to 'not_found', and the rest become options to choose from.
 */
export function buildProductResolveItem(
  line: SalesProductLine,
  replies: readonly SalesLineReply[],
  rules: SalesLineRules,
): SalesLineResolution {
  const reply = replies.find(({ itemId }) => itemId === line.itemId)
  // An empty unit in the answer keeps the spoken one, by ||. An empty colour or size replaces what
  // was spoken, as applyReply goes by ??.
  if (reply) return applyReply({ ...line, unit: reply.unit || line.unit }, reply, rules)
  const { chosen, candidates } = narrowMatches(line, rules)
  // A spoken '59' goes before a retail price of '99' on the option. The retail price stays on the
  // option: if no price was said, the line's own unitPrice is undefined.
  if (chosen) return takeProduct(line, matchedOptionOf(chosen, line.unitPrice, chosen.retailPrice))
  // Empty either because nothing was found or because the voice matching ruled out what was found.
  if (candidates.length === 0) return createNewOrNotFound(line, rules)
  const options = sortResolverProductMatches(line.keyword, candidates).map((match) =>
    choiceOptionOf(match, line),
  )
  // Added after sorting, so that it stays last whatever the matches are.
  const createNew = rules.allowPendingProductDrafts ? [createNewOption(line.keyword)] : []
  return { item: { ...valuesOf(line), status: 'multiple', options: [...options, ...createNew] } }
}

/** Cards name products by business id, older ones by the id of the device. */
export function mapResolvedOptionToBusinessId(
  optionId: string,
  matches: readonly SalesProductMatch[],
): string {
  // An id that fits no match is returned as it is, so a product chosen from elsewhere can still be
  // sold.
  return findOptionMatch(optionId, matches)?.businessId || optionId
}

function applyReply(
  line: SalesProductLine,
  reply: SalesLineReply,
  rules: SalesLineRules,
): SalesLineResolution {
  const optionId = reply.selectedOptionId
  // Leaves before the corrections are put in, so the item keeps the spoken quantity, colour, size
  // and price.
  if (optionId === AI_DECISION_NO_MATCH_OPTION_ID) return notFound(line)
  // A quantity of 0 in the answer counts, since only null and undefined fall back to the spoken
  // one. A price that doesn't read as a number falls back too.
  const corrected = {
    ...line,
    quantity: reply.quantity ?? line.quantity,
    color: reply.color ?? line.color,
    size: reply.size ?? line.size,
    unitPrice: coalesceNumeric(reply.unitPrice, line.unitPrice),
  }
  // The corrections go into the new product as well. Where none may be created, this choice ends
  // as 'not_found'.
  if (optionId === AI_DECISION_CREATE_NEW_OPTION_ID) {
    return createNewOrNotFound(corrected, rules)
  }
  const match = findOptionMatch(optionId, line.matches)
  const id = mapResolvedOptionToBusinessId(optionId, line.matches)
  // Nothing is known of this product but its id, so the keyword stands in for its code.
  if (!match) return takeProduct(corrected, { id, label: line.keyword, price: corrected.unitPrice })
  const option = matchedOptionOf(match, reply.unitPrice, match.retailPrice, line.unitPrice)
  // A match with an empty code gets the keyword as its label, which also becomes the productCode
  // of the line.
  return takeProduct(corrected, { ...option, id, label: match.code || line.keyword })
}

/** The one product that is meant, else those to choose from; neither when the product must be new. */
function narrowMatches(
  { keyword, matches }: SalesProductLine,
  { useVoiceProductIdentity }: SalesLineRules,
): {
  readonly chosen?: SalesProductMatch | undefined
  readonly candidates: readonly SalesProductMatch[]
} {
  // When no single match is clear, the card offers all of them, without narrowing.
  if (!useVoiceProductIdentity) {
    return { chosen: findAutoResolvableProductMatch(keyword, matches), candidates: matches }
  }
  // Each match travels inside its candidate, so that the decision hands back the whole record and
  // not just code and barcode.
  const decision = decideVoiceProductMatch(
    'sales',
    keyword,
    matches.map((match) => ({ productCode: match.code, barcode: match.barcode, match })),
  )
  // Drops matches that do exist, so that the caller goes on to a new product or to 'not_found'.
  if (decision.kind === 'new') return { candidates: [] }
  return decision.kind === 'choose'
    ? { candidates: decision.candidates.map(({ match }) => match) }
    : { chosen: decision.product.match, candidates: [] }
}

/** Those that are called just so come first, then those that the shop has traded in last. */
export function sortResolverProductMatches(
  keyword: string,
  matches: readonly SalesProductMatch[],
): SalesProductMatch[] {
  const exactness = ({ code }: SalesProductMatch) =>
    Number(isExactSalesProductKeywordMatch(keyword, code))
  // Sorts a copy, as sort changes its list in place. Recency counts only when exactness is equal,
  // and a missing one counts as 0. Of two inexact codes with 9 and 1, the 9 comes first; full ties
  // keep their order.
  return [...matches].sort(
    (a, b) =>
      exactness(b) - exactness(a) || (b.activityRecencyMs ?? 0) - (a.activityRecencyMs ?? 0),
  )
}

/**
 * The option's id must be a business id by now, because it becomes productBusinessId. Its label
 * becomes productCode.
 */
function takeProduct(line: SalesProductLine, option: SalesOption): SalesLineResolution {
  const values = valuesOf(line)
  return {
    item: { ...values, status: 'matched', matchedOption: option },
    resolved: {
      ...values,
      lane: line.lane,
      productBusinessId: option.id,
      productCode: option.label,
    },
  }
}

function createNewOrNotFound(line: SalesProductLine, rules: SalesLineRules): SalesLineResolution {
  return rules.allowPendingProductDrafts ? createNew(line) : notFound(line)
}

/**
 * The item counts as matched, so a new product asks nothing further. Its resolved part has no
 * business id, which is how it differs from a known product.
 */
function createNew(line: SalesProductLine): SalesLineResolution {
  const values = valuesOf(line)
  const { keyword, lane } = line
  return {
    item: { ...values, status: 'matched', matchedOption: createNewOption(keyword) },
    resolved: { ...values, lane, pendingProductCode: keyword, productCode: keyword },
  }
}

function notFound(line: SalesProductLine): SalesLineResolution {
  return { item: { ...valuesOf(line), status: 'not_found' } }
}

/**
 * The lane and the matches are left behind here; takeProduct and createNew add the lane again for
 * the resolved line.
 */
function valuesOf({ itemId, keyword, quantity, unit, ...line }: SalesProductLine): SalesLineValues {
  return {
    itemId,
    keyword,
    quantity,
    ...(unit && { unit }),
    color: line.color ?? undefined,
    size: line.size ?? undefined,
    unitPrice: coalesceNumeric(line.unitPrice),
  }
}

function findOptionMatch(
  optionId: string,
  matches: readonly SalesProductMatch[],
): SalesProductMatch | undefined {
  return matches.find(({ businessId, id }) => businessId === optionId || id === optionId)
}

function createNewOption(keyword: string): SalesOption {
  return { id: AI_DECISION_CREATE_NEW_OPTION_ID, label: `新建 ${keyword}` }
}

/**
 * Prices are tried in the order given, so each caller decides which one goes first.
 */
function matchedOptionOf(
  match: SalesProductMatch,
  ...prices: readonly SpokenNumber[]
): SalesOption {
  const subtitle = match.code ? `款号 ${match.code}` : undefined
  return optionOf(match, subtitle, prices)
}

/**
 * For code K12 and business id business-K12 the subtitle is '款号 K12 · business', unless there is
 * an activity hint.
 */
function choiceOptionOf(match: SalesProductMatch, line: SalesProductLine): SalesOption {
  const shortId = match.businessId.slice(0, 8)
  const identity = match.code ? `款号 ${match.code} · ${shortId}` : `可选 ${shortId}`
  return optionOf(match, match.activityHint || identity, [line.unitPrice, match.retailPrice])
}

function optionOf(
  { businessId, code, displayMeta, imageUrl, imageMediaRef }: SalesProductMatch,
  subtitle: string | undefined,
  prices: readonly SpokenNumber[],
): SalesOption {
  const price = coalesceNumeric(...prices)
  return { id: businessId, label: code, subtitle, price, displayMeta, imageUrl, imageMediaRef }
}

/** The first value that is a number, or a text that reads as one. */
function coalesceNumeric(...values: readonly SpokenNumber[]): number | undefined {
  // Looks for undefined and not for an empty value, so a price of 0 is taken and ends the search.
  return values.map(readNumber).find((value) => value !== undefined)
}
