/*
 * Follows a search from its plan to the list it keeps. The first cases check which probes each
 * group gets and how the limits become caps, the next ones when to stop early and when to search
 * by sound, and the last how candidates are deduplicated and cut. Nothing is fetched: the
 * candidates are written out by hand.
 */
import { describe, expect, it } from 'vitest'
import { buildProductSearchIntent } from './searchIntent'
import {
  assembleProductSearchRecallCandidates,
  buildProductSearchRecallPlan,
  flattenProductSearchRecallPlan,
  shouldExpandProductHomophoneRecall,
  shouldStopProductSearchRecallAfterH,
} from './searchRecall'

describe('the plan of a search', () => {
  it.each([
    ['T1003', { h: ['T1003'] }],
    ['T1003红', { h: ['T1003'], full: ['T1003红'], n: ['红'] }],
    ['红色 外套', { full: ['红色 外套', '红色外套'], n: ['红色', '外套', '红色外套'] }],
    [' ', {}],
  ])('"%s" looks for %j', (keyword, probes) => {
    // Groups without probes are dropped from the plan, so a blank keyword leaves none, and a mere
    // code leaves only h.
    const { groups } = buildProductSearchRecallPlan(buildProductSearchIntent(keyword))
    expect(Object.fromEntries(groups.map((group) => [group.kind, group.probes]))).toEqual(probes)
  })

  it('lists a probe of two groups once', () => {
    // 红色外套 is a probe of both full and n; it keeps the place where it first appeared.
    const plan = buildProductSearchRecallPlan(buildProductSearchIntent('红色 外套'))
    expect(flattenProductSearchRecallPlan(plan)).toEqual(['红色 外套', '红色外套', '红色', '外套'])
  })

  // The caps stand in the order h, full, n. The default limit of 8 gives 64, 32 and 32; a limit of
  // 20 would give 160 for h, but the total of 80 cuts it. A limit of 0 still leaves at least one
  // for each group.
  it.each([
    [{}, 80, [64, 32, 32]],
    [{ limit: 20 }, 80, [80, 80, 80]],
    [{ limit: 0 }, 80, [32, 1, 1]],
    [{ maxTotalCandidates: 10 }, 10, [10, 10, 10]],
    [{ limit: 200 }, 200, [200, 200, 200]],
  ])('with %j fetches at most %d products, %j of its groups', (options, total, caps) => {
    const plan = buildProductSearchRecallPlan(buildProductSearchIntent('T1003红'), options)
    expect(plan.maxTotalCandidates).toBe(total)
    expect(plan.groups.map((group) => group.maxCandidates)).toEqual(caps)
  })
})

it('a mere code that found something is not searched by name', () => {
  expect(shouldStopProductSearchRecallAfterH(true, 'full', 3)).toBe(true)
  expect(shouldStopProductSearchRecallAfterH(true, 'full', 0)).toBe(false)
  // The fourth argument is the number of name words; one is enough to keep the search going.
  expect(shouldStopProductSearchRecallAfterH(true, 'full', 3, 1)).toBe(false)
  expect(shouldStopProductSearchRecallAfterH(false, 'full', 3)).toBe(false)
})

it.each([
  ['voice', true, true],
  ['keyboard', true, false],
  ['keyboard', false, true],
] as const)(
  'a name from the %s, found as written: %s, is sought by sound: %s',
  (inputSource, hasNLiteralHit, expands) => {
    const nTerms = [{ value: '红' }]
    const search = { hasNLiteralHit, inputSource }
    expect(shouldExpandProductHomophoneRecall({ ...search, nTerms })).toBe(expands)
    expect(shouldExpandProductHomophoneRecall({ ...search, nTerms: [] })).toBe(false)
  },
)

describe('the products that a search keeps', () => {
  // K3180 and k3180 share an identity, so the second is dropped. The product without a code is
  // dropped too, although its barcode equals the probe.
  const product = (code: string, barcode: string | null = null) => ({ code, barcode })
  const keep = (hProbe: string, maxTotalCandidates: number) =>
    assembleProductSearchRecallCandidates({
      candidates: [
        product('K3180'),
        product('AK318'),
        product('k3180'),
        product('', 'K318'),
        product('K318'),
        product('Z9', '0012345678905'),
      ],
      hProbe,
      maxTotalCandidates,
    }).map(({ code }) => code)

  it('never lose an exact code or barcode to products that resemble it', () => {
    // K318 moves from fifth place to the front, despite the probe's lower case and trailing space.
    // The place left goes to the first of the others.
    expect(keep('k318 ', 2)).toEqual(['K318', 'K3180'])
    // The barcode has a leading zero more than the probe, and the two still count as the same.
    expect(keep('012345678905', 1)).toEqual(['Z9'])
  })

  it('hold each code once, and at least one product', () => {
    expect(keep('', 10)).toEqual(['K3180', 'AK318', 'K318', 'Z9'])
    expect(keep('', 0)).toEqual(['K3180'])
  })
})
