/*
 * Checks when a keyword settles on one product and when the choice is left open. A table drives
 * the strict rule, in which a rival code blocks the choice; a second case drives the looser one,
 * which tries the strict rule first and then a lone match.
 */
import { describe, expect, it } from 'vitest'
import { findAutoResolvableProductMatch, findUnambiguousExactProductMatch } from './exactCode'

describe('a product is taken without asking', () => {
  it.each([
    { keyword: 'k12', codes: ['K12', 'B7'], taken: 'K12', why: 'its code is the keyword' },
    { keyword: 'K12', codes: ['K12__红', 'B7'], taken: 'K12__红', why: 'its style number is' },
    { keyword: 'K12', codes: ['K12', 'K12__红'], taken: 'K12', why: 'a whole code beats a style' },
    { keyword: 'K12', codes: ['K12', 'K123'], taken: undefined, why: 'K123 may be meant' },
    { keyword: 'K12', codes: ['K12__红', 'K12__蓝'], taken: undefined, why: 'both are K12' },
    { keyword: '连衣裙', codes: ['连衣裙', '红连衣裙'], taken: undefined, why: 'names overlap' },
    { keyword: '连衣裙', codes: ['连衣裙', '衬衣'], taken: '连衣裙', why: 'names differ' },
    { keyword: ' ', codes: ['K12'], taken: undefined, why: 'nothing was said' },
  ])('$keyword among $codes: $why', ({ keyword, codes, taken }) => {
    const matches = codes.map((code) => ({ code }))
    expect(findUnambiguousExactProductMatch(keyword, matches)?.code).toBe(taken)
  })

  it('when it is the only match of a style number, but not of a Chinese name', () => {
    expect(findAutoResolvableProductMatch('K12', [{ code: 'AK125' }])).toEqual({ code: 'AK125' })
    // The lone match's style number is K12, not 连衣, so the strict rule finds nothing, and a
    // keyword with Chinese gets no second chance.
    expect(findAutoResolvableProductMatch('连衣', [{ code: 'K12__连衣裙' }])).toBeUndefined()
    expect(findAutoResolvableProductMatch('', [{ code: 'K12' }])).toBeUndefined()
  })
})
