import { describe, expect, it } from 'vitest'
import {
  fitFontSize,
  fitText,
  resolveFittingTextContainerStyle,
  resolveFittingTextDisplayStyle,
} from './fitting'

it.each([
  { maxFont: 13, minFont: 11, box: 100, text: 80, size: 13 },
  { maxFont: 13, minFont: 11, box: 100, text: 110, size: 12 },
  { maxFont: 13, minFont: 11, box: 100, text: 130, size: 11 },
  { maxFont: 13, minFont: 5, box: 50, text: 100, size: 7 },
  { maxFont: 13, minFont: 11, box: 100, text: 80, fixedOverhead: 112, size: 11 },
  { maxFont: 13, minFont: 11, box: 0, text: 80, size: 13 },
])('a text $text wide is drawn at $size in a box of $box', ({ size, box, text, ...limits }) => {
  const widths = { containerWidth: box, textWidth: text }
  expect(fitFontSize({ fixedOverhead: 0, ...limits }, widths)).toBe(size)
})

describe('an amount never loses a digit', () => {
  const rules = { maxFont: 15, minFont: 11, fixedOverhead: 0, minimumFontScale: 1, mayWrap: false }
  const widthAt = (fontSize: number, textWidth: number) => (textWidth * fontSize) / rules.maxFont

  it('where a whole size would be a little too wide', () => {
    const { fontSize } = fitText(rules, { containerWidth: 100, textWidth: 120 })
    expect(widthAt(fontSize, 120)).toBeLessThan(100)
    expect(fontSize).toBeGreaterThan(12)
  })

  it('where it may shrink below the smallest size, and wraps only after that', () => {
    const shrinking = { ...rules, minimumFontScale: 11 / 15, mayWrap: true }
    const tight = fitText(shrinking, { containerWidth: 100, textWidth: 180 })
    expect(tight.isWrapped).toBe(false)
    expect(widthAt(tight.fontSize, 180)).toBeLessThan(100)
    const hopeless = fitText(shrinking, { containerWidth: 100, textWidth: 300 })
    expect(hopeless).toEqual({ fontSize: 11, isWrapped: true })
  })
})

it('no fixed height cuts the letters', () => {
  const low = { style: { height: 14, color: 'red' }, fontSize: 13 }
  const text = { color: 'red', fontSize: 13, lineHeight: 19 }
  expect(resolveFittingTextDisplayStyle(low)).toEqual({ ...text, minHeight: 19 })
  expect(resolveFittingTextDisplayStyle({ ...low, style: { height: 30, color: 'red' } })).toEqual(
    text,
  )
  expect(resolveFittingTextContainerStyle({ height: 14 }, 19)).toEqual({ minHeight: 19 })
  expect(resolveFittingTextContainerStyle({ height: 24 }, 19)).toEqual({ height: 24 })
})
