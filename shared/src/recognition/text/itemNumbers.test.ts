/*
 * Checks how item numbers are picked out of product codes and then used to choose among
 * candidates. Extraction runs over a table of codes, the word classes beneath it are probed at
 * their edges, and matching is tried first on one code and then on a small list of products.
 */
import { describe, expect, it } from 'vitest'
import { ITEM_NO_EXCLUDED_TOKENS } from './excludedTokens'
import {
  codeContainsItemNo,
  extractItemNoTokens,
  isItemNoExcludedToken,
  isItemNoSizeFragment,
  isItemNoTieBreakNoise,
  resolveItemNoCandidates,
} from './itemNumbers'

describe('item numbers', () => {
  it.each([
    ['K318__连衣裙', ['K318']],
    ['ab-12红色', ['AB-12']],
    ['2024春款8815百褶裙', ['8815']],
    ['NIKE 8815 XL', ['8815']],
    ['8815__160', ['8815']],
    ['160连衣裙', ['160']],
    ['连衣裙160', []],
    ['儿童套装110-160', []],
    ['38码女鞋', []],
    ['3件套T恤', []],
    ['2001T恤', ['2001']],
    ['K318V领毛衣', ['K318']],
    ['K318A字母卫衣', ['K318A']],
    ['24春款外套', []],
    ['', []],
  ])('finds those of %s', (code, tokens) => {
    // Position decides for a size-like number: 160连衣裙 begins with 160 and yields it, 连衣裙160 yields
    // nothing.
    expect(extractItemNoTokens(code)).toEqual(tokens)
  })

  it('knows what is printed beside them', () => {
    expect(ITEM_NO_EXCLUDED_TOKENS.size).toBe(570)
    expect(['nike', 'AK-47', '2025'].every(isItemNoExcludedToken)).toBe(true)
    // 2021 and 2029 lie just outside the years 2022 to 2028.
    expect(['2021', '2029', 'K318'].some(isItemNoExcludedToken)).toBe(false)
    expect(['xl', '160', '2~4', '160-170'].every(isItemNoSizeFragment)).toBe(true)
    expect(['170-160', '1000'].some(isItemNoSizeFragment)).toBe(false)
    expect(['2024', 'XL', 'NIKE'].map(isItemNoTieBreakNoise)).toEqual([true, true, false])
  })

  it('finds a whole number in a code, or a part where that is allowed', () => {
    expect(codeContainsItemNo('k318__红', 'K318', 'token')).toBe(true)
    expect(codeContainsItemNo('XK318', 'K318', 'token')).toBe(false)
    expect(codeContainsItemNo('XK318', 'K318', 'substring')).toBe(true)
  })

  it('prefers products that hold all the numbers said', () => {
    const candidates = ['K318__红', 'K318 B7', 'B7'].map((productCode) => ({ productCode }))
    const resolve = (...tokens: string[]) => {
      const { decision, candidates: found } = resolveItemNoCandidates({
        tokens,
        candidates,
        mode: 'token',
      })
      // Filtering keeps the candidate objects themselves, so indexOf can name them by position.
      return { ...decision, found: found.map((product) => candidates.indexOf(product)) }
    }
    expect(resolve('K318', 'B7')).toEqual({ kind: 'all', tokens: ['K318', 'B7'], found: [1] })
    expect(resolve('K318', 'B8')).toEqual({ kind: 'some', tokens: ['K318'], found: [0, 1] })
    // XL is a size and is dropped while K318 remains, so holding K318 alone counts as all.
    expect(resolve('K318', 'XL')).toEqual({ kind: 'all', tokens: ['K318'], found: [0, 1] })
    expect(resolve('C1')).toEqual({ kind: 'none', tokens: [], found: [] })
  })
})
