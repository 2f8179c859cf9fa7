/*
 * Shows which words of a text count as codes or names once season labels are gone, and how they
 * score against a product.
 */
import { describe, expect, it } from 'vitest'
import { calculateSimilarityScore, extractChineseTokens, extractSearchTokens } from './codeMatching'

describe('matching a text with products', () => {
  it.each([
    ['2024春款 K123', ['K123']],
    ['23SS-01', []],
    ['2023款号 K9', ['2023', 'K9']],
    ['2023款 K9', ['K9']],
    ['K24 24春款', ['K24']],
    ['AB-12-3 b7', ['AB-12-3', 'b7']],
    ['', []],
  ])('finds the codes in %j', (text, tokens) => {
    expect(extractSearchTokens(text)).toEqual(tokens)
  })

  it.each([
    ['2024秋冬新款连衣裙', ['连衣裙']],
    ['新款', []],
    ['连衣裙现货 红色T恤爆款', ['连衣裙', '红色']],
  ])('finds the names in %j', (text, names) => {
    expect(extractChineseTokens(text)).toEqual(names)
  })

  // Half the codes found gives 40, plus 5 for a prefix: 45. A full code match with its name would
  // reach 105 and is capped at 100; a name without a code hit scores 0.
  it.each([
    ['K123', 'K123-B', undefined, 85],
    ['K123 B77', 'K123-B', undefined, 45],
    ['B', 'K123-B', undefined, 80],
    ['K123连衣裙', 'K123', '夏季连衣裙', 100],
    ['K9连衣裙', 'K123', '连衣裙', 0],
    ['连衣裙', 'K123', '连衣裙', 0],
  ])('%j fits %s %s by %d', (query, code, name, score) => {
    expect(calculateSimilarityScore(query, code, name)).toBe(score)
  })
})
