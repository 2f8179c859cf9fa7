/** Gathers the products that a keyword may mean. Which of them it means best is for the ranking to say. */

import { CODE_SEPARATOR } from '@corvane/shared/catalog'
import {
  assembleProductSearchRecallCandidates,
  buildProductSearchRecallPlan,
  canonicalizeProductBarcodeIdentity,
  keywordContainsCjk,
  normalizeCjkSearchKeyword,
  type ProductSearchIntent,
  type ProductSearchRecallGroup,
  productCodeEqualityProbeValues,
  rankCjkTier3Candidates,
  resolveProductSearchIntentByItemNoRecall,
  type SearchInputSource,
  shouldExpandProductHomophoneRecall,
  shouldStopProductSearchRecallAfterH,
} from '@corvane/shared/recognition'
import { Q, type Query } from '@nozbe/watermelondb'
import type { Product } from '../../database/models'
import { fetchFields } from '../../database/queries/fields'
import { latestByTenant } from '../../database/queries/versionedRows'
import {
  PRODUCT_ROW_FIELDS,
  type ProductRow,
  type ProductSearchContext,
} from '../products/productRow'
import { QueryBuilder } from './queryBuilder'
import { holdsText } from './rareTexts'
import { fetchRowsThatSoundLike } from './soundRecall'
import { buildTextContainsOr } from './textConditions'

/** The most rows that one query gives: of more, the newest. */
export const PRODUCT_RECALL_SQL_FETCH_CAP = 300

export interface RecallRequest {
  /** Conditions on all products. */
  readonly scope: readonly Q.Clause[]
  readonly intent: ProductSearchIntent
  /** How many products are wanted at least. */
  readonly limit: number
  readonly inputSource: SearchInputSource
}

export async function resolveProductSearchRecall(
  context: ProductSearchContext,
  { scope, intent, limit, inputSource }: RecallRequest,
): Promise<readonly ProductRow[]> {
  const { hProbe, nTerms } = intent
  const { groups, maxTotalCandidates } = buildProductSearchRecallPlan(intent, { limit })
  const products = latestByTenant(context.database, 'products', context.tenantId, ...scope)
  const fetch: Fetch = (...clauses) => fetchFields(products.extend(...clauses), PRODUCT_ROW_FIELDS)
  const recalled = [...(await recallExact(fetch, intent))]
  const answered = new Set<string>()
  let hasNLiteralHit = false
  for (const group of groups) {
    const { kind } = group
    if (shouldStopProductSearchRecallAfterH(hProbe !== '', kind, recalled.length, nTerms.length)) {
      break
    }
    const found =
      kind === 'h'
        ? await recallCodes(context, fetch, group)
        : await recallTexts(context, fetch, group, answered)
    hasNLiteralHit ||= kind !== 'h' && found.length > 0
    recalled.push(...found)
  }
  const areEnough = () => new Set(recalled.map(({ id }) => id)).size >= limit
  const soundsCount = () =>
    shouldExpandProductHomophoneRecall({ nTerms, hasNLiteralHit, inputSource })
  // Who looks for dresses among a customer's goods, and he has none, doesn't mean shirts.
  if (soundsCount() && inputSource === 'keyboard' && scope.length > 0) {
    hasNLiteralHit = await isNamedInCatalogue(context, nTerms)
  }
  // Whatever only sounds like the keyword ranks behind what was found by now.
  if (soundsCount()) {
    const most = 4 * limit
    for (const { value } of nTerms) {
      if (!areEnough()) recalled.push(...(await recallSameSound(fetch, value, most)))
      if (!areEnough()) recalled.push(...(await recallSimilarSound(products, value, most)))
    }
  }
  return assembleProductSearchRecallCandidates({ candidates: recalled, maxTotalCandidates, hProbe })
}

/** Asks the catalogue which reading of the keyword's numbers it knows. */
export function resolveProductSearchIntentByCatalog(
  { database, tenantId }: ProductSearchContext,
  intent: ProductSearchIntent,
): Promise<ProductSearchIntent> {
  return resolveProductSearchIntentByItemNoRecall(intent, (itemNos) => {
    const hasItemNos = itemNos.map((itemNo) => buildTextContainsOr(['code', 'barcode'], itemNo))
    return latestByTenant(database, 'products', tenantId, ...hasItemNos).fetchCount()
  })
}

/** Wherever the search itself looks. */
async function isNamedInCatalogue(
  { database, tenantId }: ProductSearchContext,
  terms: ProductSearchIntent['nTerms'],
): Promise<boolean> {
  const isNamed = Q.or(...terms.map(({ value }) => buildTextContainsOr(['code', 'pinyin'], value)))
  const named = latestByTenant(database, 'products', tenantId, isNamed, Q.take(1))
  return (await fetchFields(named, ['id'])).length > 0
}

type Fetch = (...clauses: readonly Q.Clause[]) => Promise<readonly ProductRow[]>

function newest(most: number): readonly Q.Clause[] {
  return [Q.sortBy('created_at', Q.desc), Q.take(Math.min(PRODUCT_RECALL_SQL_FETCH_CAP, most))]
}

/** What has the very code or barcode that was entered is found however many newer products resemble it. */
async function recallExact(
  fetch: Fetch,
  { rawKeyword, cleanedKeyword, hProbe }: ProductSearchIntent,
): Promise<readonly ProductRow[]> {
  const entered = [hProbe, cleanedKeyword, rawKeyword.trim()].filter((text) => text !== '')
  const barcodes = entered.flatMap((text) => [text, canonicalizeProductBarcodeIdentity(text)])
  const codes = entered.flatMap(productCodeEqualityProbeValues)
  return fetch(Q.or(Q.where('code', Q.oneOf(codes)), Q.where('barcode', Q.oneOf(barcodes))))
}

/** At the counter people say the style number alone: these products come before all that merely hold it. */
async function recallCodes(
  context: ProductSearchContext,
  fetch: Fetch,
  { probes, fields, maxCandidates }: ProductSearchRecallGroup,
): Promise<readonly ProductRow[]> {
  const found: ProductRow[] = []
  for (const probe of probes) {
    found.push(...(await fetch(isOfStyle(probe), ...newest(maxCandidates))))
    found.push(
      ...(await fetch(...(await holdsText(context, fields, probe)), ...newest(maxCandidates))),
    )
  }
  return found
}

/** As ranges, which the index of the codes answers. */
function isOfStyle(styleNumber: string): Q.Clause {
  const beginnings = productCodeEqualityProbeValues(styleNumber).map(
    (spelling) => spelling + CODE_SEPARATOR,
  )
  return Q.or(
    ...beginnings.map((beginning) =>
      Q.and(Q.where('code', Q.gte(beginning)), Q.where('code', Q.lt(`${beginning}\u{10ffff}`))),
    ),
  )
}

/**
 * A probe that found all there is need not be asked again, be it in other capitals or for fewer fields: each
 * question reads the whole catalogue.
 */
async function recallTexts(
  context: ProductSearchContext,
  fetch: Fetch,
  { probes, fields, maxCandidates }: ProductSearchRecallGroup,
  answered: Set<string>,
): Promise<readonly ProductRow[]> {
  const found: ProductRow[] = []
  for (const probe of probes) {
    const question = probe.toLowerCase()
    if (answered.has(question)) continue
    const isWritten = await holdsText(context, fieldsWith(fields, probe), probe)
    const rows = await fetch(...isWritten, ...newest(maxCandidates))
    if (rows.length < Math.min(PRODUCT_RECALL_SQL_FETCH_CAP, maxCandidates)) answered.add(question)
    found.push(...rows)
  }
  return found
}

/** No Chinese stands in pinyin that isn't in the name as well. */
function fieldsWith(fields: readonly string[], probe: string): readonly string[] {
  return keywordContainsCjk(probe) ? fields.filter((field) => field !== 'pinyin') : fields
}

async function recallSameSound(
  fetch: Fetch,
  term: string,
  most: number,
): Promise<readonly ProductRow[]> {
  const inPinyin = QueryBuilder.buildPinyinFallback('products', term)
  if (!inPinyin) return []
  const rows = await fetch(inPinyin.clause, ...newest(PRODUCT_RECALL_SQL_FETCH_CAP))
  return inPinyin.filter(rows).slice(0, most)
}

async function recallSimilarSound(
  products: Query<Product>,
  term: string,
  most: number,
): Promise<readonly ProductRow[]> {
  const rows = await fetchRowsThatSoundLike(products, PRODUCT_ROW_FIELDS, term)
  const named = rows.map((row) => ({ ...row, label: row.code }))
  return rankCjkTier3Candidates(named, normalizeCjkSearchKeyword(term), most)
}
