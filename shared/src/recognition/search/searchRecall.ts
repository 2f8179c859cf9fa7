/** Plans which products a search fetches for a keyword, and cuts what it fetched to a bounded list. */

import { isWholeProductCodeExactMatch } from '../text/exactCode'
import {
  canonicalizeProductCodeIdentityKey,
  isExactProductBarcodeIdentityMatch,
} from '../text/productIdentity'
import type { ProductSearchIntent, ProductSearchTerm } from './searchIntent'

/** Codes and barcodes, then the whole keyword, then the words that name the product. */
export type ProductSearchRecallKind = 'h' | 'full' | 'n'
export type ProductSearchField = 'code' | 'barcode' | 'pinyin'
/**
 * Carried through to the plan unchanged; no group depends on it.
 */
export type ProductSearchStatusFilter = 'active' | 'all'
export type SearchInputSource = 'keyboard' | 'voice'

/**
 * One step of the search. Every probe of a group is looked up in the same fields, in the same way
 * and under the same cap.
 */
export interface ProductSearchRecallGroup {
  readonly kind: ProductSearchRecallKind
  readonly probes: readonly string[]
  readonly fields: readonly ProductSearchField[]
  readonly matchMode: 'exact_then_contains' | 'contains'
  /** For each probe. */
  readonly maxCandidates: number
  /** When more match, the newest products may stand for all. */
  readonly allowCreatedAtTruncation: boolean
}

/**
 * The groups stand in the order in which they are to be searched, and a plan for a blank keyword
 * has none.
 */
export interface ProductSearchRecallPlan {
  readonly groups: readonly ProductSearchRecallGroup[]
  readonly maxTotalCandidates: number
  readonly statusFilter: ProductSearchStatusFilter
}

/**
 * The limit is the number of results wanted. The caps are multiples of it, so that more products
 * are fetched than shown and the ranking has a choice.
 */
export interface ProductSearchRecallOptions {
  readonly limit?: number | undefined
  readonly maxTotalCandidates?: number | undefined
  readonly statusFilter?: ProductSearchStatusFilter | undefined
}

/**
 * The part of a product that decides whether it is kept. The code identifies it; the barcode can
 * only protect it.
 */
export interface ProductSearchRecallCandidate {
  readonly code: string
  readonly barcode: string | null
}

export const PRODUCT_LIST_SEARCH_PLACEHOLDER = '输入款号名称...'
export const CART_PRODUCT_SEARCH_PLACEHOLDER = '搜索商品款号名称'

const DEFAULT_LIMIT = 8
/**
 * These floors hold for small limits: with a limit of 1, h may still fetch 32 for its probe and
 * the total stays 80.
 */
const MIN_TOTAL_CANDIDATES = 80
const MIN_CODE_CANDIDATES = 32

export function buildProductSearchRecallPlan(
  intent: ProductSearchIntent,
  options: ProductSearchRecallOptions = {},
): ProductSearchRecallPlan {
  const { limit = DEFAULT_LIMIT, statusFilter = 'active' } = options
  // Taken apart in a second step because the default depends on the limit. A limit of 200 raises
  // the total to 200, while a total given by the caller stands as it is, even below the limit.
  const { maxTotalCandidates = Math.max(MIN_TOTAL_CANDIDATES, limit) } = options
  // No group may fetch more than the total for a probe, nor less than one product, even if the
  // limit or the total is 0.
  const cap = (candidates: number) => Math.max(1, Math.min(candidates, maxTotalCandidates))
  // h has to come first, as shouldStopProductSearchRecallAfterH judges the later groups by what
  // was found before them. It also gets twice the share of the others and may not be truncated to
  // the newest products, since an exact code may belong to an old one.
  const groups: readonly ProductSearchRecallGroup[] = [
    {
      kind: 'h',
      probes: intent.hProbe === '' ? [] : [intent.hProbe],
      fields: ['code', 'barcode'],
      matchMode: 'exact_then_contains',
      maxCandidates: cap(Math.max(8 * limit, MIN_CODE_CANDIDATES)),
      allowCreatedAtTruncation: false,
    },
    {
      kind: 'full',
      probes: wholeKeywordProbes(intent),
      fields: ['code', 'barcode', 'pinyin'],
      matchMode: 'contains',
      maxCandidates: cap(4 * limit),
      allowCreatedAtTruncation: true,
    },
    {
      kind: 'n',
      probes: nameTermProbes(intent.nTerms),
      fields: ['code', 'pinyin'],
      matchMode: 'contains',
      maxCandidates: cap(4 * limit),
      allowCreatedAtTruncation: true,
    },
  ]
  return {
    groups: groups.filter(({ probes }) => probes.length > 0),
    maxTotalCandidates,
    statusFilter,
  }
}

/**
 * For callers that need the probes without their groups. A probe shared by two groups appears
 * once, at its first place.
 */
export function flattenProductSearchRecallPlan(plan: ProductSearchRecallPlan): string[] {
  return distinctTexts(plan.groups.flatMap(({ probes }) => probes))
}

/** A mere code that found something needs no search by name. */
export function shouldStopProductSearchRecallAfterH(
  hasHProbe: boolean,
  nextGroup: ProductSearchRecallKind,
  recalledCount: number,
  nTermCount = 0,
): boolean {
  // The h group itself is not stopped by this. With name words left, as in T1003红, the search goes
  // on even after the code was found.
  return hasHProbe && nTermCount === 0 && nextGroup !== 'h' && recalledCount > 0
}

/** What was typed is meant as written; what was heard may have been written down as its homophone. */
export function shouldExpandProductHomophoneRecall({
  nTerms,
  hasNLiteralHit,
  inputSource,
}: {
  readonly nTerms: readonly ProductSearchTerm[]
  readonly hasNLiteralHit: boolean
  readonly inputSource: SearchInputSource
}): boolean {
  // Without name words there is nothing to sound out. Otherwise a voice keyword expands even after
  // a literal hit, a typed one only when there was none.
  return nTerms.length > 0 && (!hasNLiteralHit || inputSource === 'voice')
}

/** An exact hit stays in the list however many products resemble the keyword. */
export function isProtectedProductSearchRecallCandidate(
  hProbe: string,
  { code, barcode }: ProductSearchRecallCandidate,
): boolean {
  // A blank probe protects nothing, so a search by name alone keeps its candidates in the order
  // they came.
  const probe = hProbe.trim()
  if (probe === '') return false
  return (
    isWholeProductCodeExactMatch(probe, code) || isExactProductBarcodeIdentityMatch(probe, barcode)
  )
}

/**
 * Deduplicates first, then moves exact hits to the front, then cuts. In another order, duplicates
 * could take up places or the cut could drop an exact hit that came late.
 */
export function assembleProductSearchRecallCandidates<
  Candidate extends ProductSearchRecallCandidate,
>({
  candidates,
  hProbe,
  maxTotalCandidates,
}: {
  readonly candidates: readonly Candidate[]
  readonly hProbe: string
  readonly maxTotalCandidates: number
}): Candidate[] {
  const byKey = new Map<string, Candidate>()
  for (const candidate of candidates) {
    // The first candidate of an identity wins, so the order of the input matters. One whose code
    // gives no key is dropped, even if its barcode matches.
    const key = canonicalizeProductCodeIdentityKey(candidate.code)
    if (key !== '' && !byKey.has(key)) byKey.set(key, candidate)
  }
  const distinct = [...byKey.values()]
  const exact = new Set(
    distinct.filter((candidate) => isProtectedProductSearchRecallCandidate(hProbe, candidate)),
  )
  const others = distinct.filter((candidate) => !exact.has(candidate))
  // Both parts keep the order in which they came, and the cut takes from the end, so the others go
  // before the exact hits. At least one product stays, even for a total of 0.
  return [...exact, ...others].slice(0, Math.max(1, maxTotalCandidates))
}

function wholeKeywordProbes(intent: ProductSearchIntent): string[] {
  const { rawKeyword, normalizedKeyword, cleanedKeyword, hProbe, nTerms } = intent
  // The h group already looks for a mere code, so this group would only repeat it.
  if (hProbe !== '' && nTerms.length === 0) return []
  // The spellings may differ in case or punctuation and are then separate probes. For "lian yi
  // qun" the cleaned form LIAN YI QUN is the code probe and is left out, while the raw one stays.
  return distinctTexts([rawKeyword, normalizedKeyword, cleanedKeyword]).filter(
    (probe) => probe !== hProbe,
  )
}

function nameTermProbes(nTerms: readonly ProductSearchTerm[]): string[] {
  const values = nTerms.map(({ value }) => value)
  // The words are also sought run together: 红色 and 外套 give 红色外套 as a third probe. A single word
  // joined is itself and is removed as a duplicate; no words give no probe.
  return distinctTexts([...values, values.join('')])
}

function distinctTexts(texts: readonly string[]): string[] {
  // Trims before comparing, so texts that differ only in outer spaces count as one. Case still
  // separates them.
  return [...new Set(texts.map((text) => text.trim()).filter((text) => text !== ''))]
}
