/*
 * Checks the search for Chinese names by sound, from its parts up to the ranking: edit distance,
 * the readings of a character, the comparison of whole texts, the alignment of syllables, and the
 * ordering and capping of rows.
 */
import { describe, expect, it } from 'vitest'
import {
  buildCjkPinyinAnchors,
  cjkSyllablesFromLabel,
  expandCjkCharPinyinVariants,
  levenshteinDistance,
  rankCjkRowsBySyllableAlignment,
  rankCjkTier3Candidates,
  scoreCjkBySyllableAlignment,
  scoreCjkLoosePinyinTieBreak,
} from './cjkMatch'

describe('names by their sound', () => {
  it.each([
    ['', 'abc', 3],
    ['abc', '', 3],
    ['hong', 'hong', 0],
    ['hong', 'huan', 3],
  ])('counts the edits between "%s" and "%s"', (a, b, distance) => {
    expect(levenshteinDistance(a, b)).toBe(distance)
  })

  it('hears zh as z and ang as an, in every reading of a character', () => {
    // Each reading is followed by its merged form: chang becomes can, and zhang becomes zan.
    expect(expandCjkCharPinyinVariants('长')).toEqual(['chang', 'can', 'zhang', 'zan'])
    for (const none of ['A', '', '红色', '鹅'])
      expect(expandCjkCharPinyinVariants(none)).toEqual([])
  })

  it('writes ü as v, so that 绿 and 女 can be found', () => {
    expect(cjkSyllablesFromLabel('A12绿色-女')).toEqual(['lv', 'se', 'nv'])
  })

  it('offers each sound once and at most 24 of them', () => {
    expect(buildCjkPinyinAnchors('洪宏A')).toEqual(['hong'])
    expect(buildCjkPinyinAnchors('长重行乐单朝藏传降调都恶干率模强塞省')).toHaveLength(24)
  })

  it.each([
    ['红', { label: '红色' }, 0],
    ['红色', { label: '红' }, 1],
    ['红', { label: '黄' }, null],
    ['红', { label: '黄', pinyin: 'Hong Se' }, 0],
    ['', { label: '红' }, null],
  ])('compares the whole sound of %s with %o', (keyword, row, score) => {
    // 红 against 黄 compares hong with huan, three edits apart where a keyword of four letters
    // allows one. A stored pinyin takes precedence over the label.
    expect(scoreCjkLoosePinyinTieBreak(row, keyword)).toBe(score)
  })

  it('lets the shorter name slide along the longer one', () => {
    expect(scoreCjkBySyllableAlignment({ label: '杭州张三服装' }, '章三')).toMatchObject({
      hitCount: 2,
    })
    expect(scoreCjkBySyllableAlignment({ label: '张三' }, '杭州章三服装')).toMatchObject({
      hitCount: 2,
    })
    // Latin letters yield no syllables, so there is nothing to hit even though the spelling
    // matches the sound.
    expect(scoreCjkBySyllableAlignment({ label: 'ZHANG' }, '张')).toBeNull()
  })

  it('ranks more matching characters first, then the closer sound, then the given order', () => {
    const rows = ['张四海', '李三', '张三丰', '张三', '刘五'].map((label) => ({ label }))
    const ranked = rankCjkRowsBySyllableAlignment(rows, '章三')
    // 张三丰 and 张三 both have two hits and a tie score of 0, so their given order decides. 刘五 has no
    // hit and is left out.
    expect(ranked.map(({ label }) => label)).toEqual(['张三丰', '张三', '张四海', '李三'])
    expect(ranked[0]).toBe(rows[2])
  })

  it('never returns more than 100 homophones', () => {
    const rows = Array.from({ length: 150 }, (_, index) => ({ label: `红${index}` }))
    // The limit of 200 is cut to 100. All rows score alike, so the stable sort keeps their order.
    expect(rankCjkTier3Candidates(rows, '红', 200)).toEqual(rows.slice(0, 100))
    expect(rankCjkTier3Candidates(rows, '红', 5)).toEqual(rows.slice(0, 5))
    expect(rankCjkTier3Candidates(rows, '')).toEqual([])
  })
})
