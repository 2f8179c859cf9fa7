/*
 * Checks how spoken colours and sizes are scored, and which value of a product they end up on. The
 * two resolve helpers leave the other axis empty and boil the result down to a name or a status,
 * so that a table row can hold either. Colours may match by spelling or sound, sizes only when
 * they are equal once normalized.
 */
import { describe, expect, it } from 'vitest'
import { normalizeAttributeSizeChars, normalizeSpokenSizeText } from '../text/sizeWords'
import {
  deriveProductSpecCatalog,
  findColorAttributeByName,
  isSameColorName,
  resolveSpokenSkuAttributes,
  scoreSpokenColorMatch,
  scoreSpokenSizeMatch,
} from './spokenAttributes'

const entries = (...names: string[]) => names.map((name) => ({ id: name, name }))

function resolveColor(spoken: string | undefined, ...colors: string[]) {
  const { color } = resolveSpokenSkuAttributes(
    { colorName: spoken },
    { colors: entries(...colors), sizes: [] },
  )
  return color.status === 'resolved' ? color.entry.name : color.status
}

function resolveSize(spoken: string | undefined, ...sizes: string[]) {
  const { size } = resolveSpokenSkuAttributes(
    { sizeName: spoken },
    { colors: [], sizes: entries(...sizes) },
  )
  return size.status === 'resolved' ? size.entry.name : size.status
}

describe('spoken colours', () => {
  it.each([
    ['红色', '红色', 100],
    ['红色', '红', 90],
    ['红', '洪', 80],
    ['酒红', '深红', 55],
    ['蓝', '红', 0],
    [undefined, '红', 0],
  ])('scores %s against %s', (spoken, name, score) => {
    expect(scoreSpokenColorMatch(spoken, name)).toBe(score)
  })

  // A shared character isn't enough: 深红 and 深蓝 are one edit apart, but 红 and 蓝 rule each other
  // out. 深红 does land on 酒红, since both hold 红. With 均色 as its only value, a product takes any
  // colour.
  it.each([
    ['深红', ['深蓝', '白'], 'unresolved'],
    ['浅蓝', ['深蓝', '白'], 'unresolved'],
    ['卡其', ['咖啡', '白'], 'unresolved'],
    ['黑色', ['灰色'], 'unresolved'],
    ['金色', ['银色'], 'unresolved'],
    ['湖色', ['黄色', '灰色'], 'unresolved'],
    ['桔色', ['军绿'], 'unresolved'],
    ['条纹', ['豹纹'], 'unresolved'],
    ['深红', ['深蓝', '酒红'], '酒红'],
    ['大红', ['黑', '红'], '红'],
    ['绿', ['率'], '率'],
    ['不分色', ['红', '不分色'], '不分色'],
    [undefined, ['红'], 'none'],
    ['红', ['均色'], '均色'],
  ])('books %s of a product in %s on: %s', (spoken, colors, expected) => {
    expect(resolveColor(spoken, ...colors)).toBe(expected)
  })

  it('finds a colour by its exact name before a similar one', () => {
    // The list runs from the weakest match to the best, so each shorter slice takes away the
    // better one: first the exact name, then the one that differs by 色, and what remains is the
    // homophone.
    const colors = entries('皇', '黄色', '黄')
    expect(findColorAttributeByName('黄', colors)?.name).toBe('黄')
    expect(findColorAttributeByName('黄', colors.slice(0, 2))?.name).toBe('黄色')
    expect(findColorAttributeByName('黄', colors.slice(0, 1))?.name).toBe('皇')
    expect(findColorAttributeByName(' ', colors)).toBeNull()
    expect(isSameColorName('红色', '蓝色')).toBe(false)
  })
})

describe('spoken sizes', () => {
  it.each([
    ['xl 码', 'XL'],
    ['175到180', '175-180'],
    ['三十八码', '38'],
    ['三叉', '3XL'],
    ['ＸＬ', 'XL'],
    ['大码', '大码'],
    ['6½', '6½'],
    [undefined, ''],
  ])('writes %s as %s', (spoken, size) => {
    expect(normalizeSpokenSizeText(spoken)).toBe(size)
  })

  it('never joins a digit of the code to a spoken size', () => {
    // 四十 is read as 40 by itself and put behind the 3.
    expect(normalizeAttributeSizeChars('3四十')).toBe('340')
  })

  it('takes a size only when it is the same', () => {
    expect(scoreSpokenSizeMatch('l', 'XL')).toBe(0)
    expect(resolveSize('三十八码', '37', '38')).toBe('38')
    expect(resolveSize('39', '37', '38')).toBe('unresolved')
    expect(resolveSize('XL', '均码')).toBe('均码')
  })
})

it('derives the colours and sizes of a product from its SKUs', () => {
  // 红 comes twice and is kept once, 均色 is no real colour, and S has no ID to be booked on.
  const rows = [
    { colorId: 'r', colorName: '红', sizeId: 'm', sizeName: 'M' },
    { colorId: 'r', colorName: '红', sizeId: 'l', sizeName: 'L' },
    { colorId: 'x', colorName: '均色', sizeId: null, sizeName: 'S' },
  ]
  expect(deriveProductSpecCatalog(rows)).toEqual({
    colors: [{ id: 'r', name: '红' }],
    sizes: [
      { id: 'm', name: 'M' },
      { id: 'l', name: 'L' },
    ],
  })
})
