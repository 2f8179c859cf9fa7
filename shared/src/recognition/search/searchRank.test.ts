/*
 * Checks the order of search results from the whole sort down to single tiers of the rank key. The
 * intents come from the real keyword parser, so a change in how keywords are read can fail these
 * cases too. Ages are counted back from one fixed time, which is passed wherever a grade depends
 * on the clock.
 */
import { describe, expect, it } from 'vitest'
import { DAY_MS } from '../../catalog/businessDates'
import { buildProductSearchIntent } from './searchIntent'
import {
  buildProductSearchRankingCache,
  buildProductSearchRankKey,
  compareUnifiedProductSearchResults,
  type ProductRankable,
  sortUnifiedProductSearchResults,
} from './searchRank'
import type { ProductSearchRankSignals } from './searchSceneRank'

/**
 * Date.UTC counts months from zero, so 5 is June.
 */
const NOW = Date.UTC(2025, 5, 1)
const daysAgo = (days: number) => NOW - days * DAY_MS
/**
 * The id is derived from the code, so products with different codes get different cache keys.
 */
const product = (productCode: string, signals?: ProductSearchRankSignals): ProductRankable => ({
  id: `id of ${productCode}`,
  productCode,
  signals,
})

describe('the results of a search', () => {
  it.each([
    ['K31', ['K31', 'K31__风衣', 'A2__K31', 'K318', 'AK31', 'B7']],
    ['K318连衣裙', ['K318连衣裙', 'K318__连衣裙', 'K318__风衣', 'Z1__连衣裙']],
    ['连衣裙', ['连衣裙', 'Z1__连衣裙', 'K1__真丝连衣裙', 'K1__连一群', 'K1__衬衣']],
    ['lianyiqun', ['K1__连衣裙', 'K1__真丝连衣裙', 'A1__衬衣']],
    ['lyq', ['K1__连衣裙', 'A1__衬衣']],
    ['红色 外套', ['A1__红色外套', 'A1__外套红色', 'A1__红色风衣', 'A1__毛衣']],
  ])('for "%s" come in the order %j', (keyword, codes) => {
    // Reversed, because the sort is stable: products that wrongly tie on everything would
    // otherwise keep the expected order and pass.
    const products = codes.map((code) => product(code)).reverse()
    const ranked = sortUnifiedProductSearchResults(products, buildProductSearchIntent(keyword))
    expect(ranked.map(({ productCode }) => productCode)).toEqual(codes)
  })

  it('without a keyword come by their recent business, then their age, then their code', () => {
    // A's sale counts in the scene tier, which is compared before the age tier where B's creation
    // date counts. D and C have no signals, tie on the whole key and fall back to their codes.
    const products = [
      product('D'),
      product('C'),
      product('B', { createdAt: daysAgo(7) }),
      product('A', { lastSaleAtMs: daysAgo(40) }),
    ]
    const ranked = sortUnifiedProductSearchResults(
      products,
      buildProductSearchIntent(''),
      'sales',
      NOW,
    )
    expect(ranked.map(({ productCode }) => productCode)).toEqual(['A', 'B', 'C', 'D'])
  })

  it('tell why they stand where they stand', () => {
    const intent = buildProductSearchIntent('红色')
    // One of the two characters of 红色 is found, hence partial(1/2) and one hit. The 988 is 1000
    // less an alignment tie score of 12. Without signals the last two tiers are 0.
    expect(buildProductSearchRankKey(product('红T'), intent, 'sales', NOW)).toEqual({
      key: [0, 0, 0, 0, 1, 1, 988, 0, 0],
      reasons: [
        'wholeCode=none',
        'h=none',
        'nLiteral=none',
        'nPinyin=none',
        'cjk=partial(1/2)',
        'cjkHit=1',
        'cjkTie=988',
        'scene=none',
        'createdAt=none',
      ],
    })
  })

  it('are compared by one clock', () => {
    const intent = buildProductSearchIntent('')
    const [older, newer] = [
      product('A', { createdAt: daysAgo(20) }),
      product('B', { createdAt: daysAgo(3) }),
    ]
    // By then the products are 385 and 368 days old and share an age grade, so the code decides
    // and A comes first. By the clock of the cache, 20 days against 3, B comes first.
    const aYearLater = NOW + 365 * DAY_MS
    const cache = buildProductSearchRankingCache([older, newer], intent, 'sales', NOW)
    const compare = (...clock: [typeof cache | undefined, number?]) =>
      compareUnifiedProductSearchResults(older, newer, intent, 'sales', ...clock)
    // Both clocks are given here, and that of the cache wins.
    expect(compare(cache, aYearLater)).toBeGreaterThan(0)
    expect(compare(undefined, aYearLater)).toBeLessThan(0)
    expect(() => compare(undefined)).toThrow(
      'compareUnifiedProductSearchResults requires cache or nowMs',
    )
  })
})

describe('what a screen is about ranks first', () => {
  // In the purchase rows that name inventory and inbound, the tier equals the larger of the two. A
  // missing inbound date grades 2 there, one from yesterday 0. A scene without a grade of its own,
  // such as inventoryCheck, ignores the sale.
  it.each<[string, ProductSearchRankSignals, number, string]>([
    ['sales', { lastSaleAtMs: daysAgo(3) }, 3, 'scene=sales=week'],
    ['selection', { lastInboundAtMs: daysAgo(30) }, 2, 'scene=selection=month'],
    ['ocr', { lastSaleAtMs: daysAgo(91) }, 0, 'scene=ocr=older'],
    ['inventoryCheck', { lastSaleAtMs: daysAgo(3) }, 0, 'scene=none'],
    [
      'purchase',
      { inventory: 3, lastInboundAtMs: daysAgo(20) },
      2,
      'scene=purchase:inventory=2,inbound=2',
    ],
    ['purchase', { inventory: 100 }, 2, 'scene=purchase:inventory=0,inbound=2'],
    [
      'purchase',
      { inventory: -4, lastInboundAtMs: daysAgo(1) },
      3,
      'scene=purchase:inventory=3,inbound=0',
    ],
    [
      'purchase',
      { inventory: 100, linkedToPreferredSupplier: true },
      3,
      'scene=purchase:preferredSupplier',
    ],
    ['purchaseReturn', {}, 0, 'scene=purchaseReturn=none'],
    ['salesExchangeOut', { inventory: 5 }, 1, 'scene=salesExchangeOut:activity=0,stock=1'],
  ])('%s with %j: %d', (scene, signals, tier, reason) => {
    const { key, reasons } = buildProductSearchRankKey(
      product('A', signals),
      buildProductSearchIntent(''),
      scene,
      NOW,
    )
    // Index 7 is the scene tier in the fixed layout of nine; the age tier follows at 8.
    expect([key[7], reasons[7]]).toEqual([tier, reason])
  })
})
