import { readFileSync } from 'node:fs'
import { createRequire } from 'node:module'
import { expect, it } from 'vitest'
import { findGlyphName, indexGlyphs } from './iconIndex'
import { IconNames } from './names'

const types = createRequire(import.meta.url).resolve('lucide-react-native')
const exported = readFileSync(types, 'utf8')
const glyphs = indexGlyphs(['ChevronDown', 'AlertTriangle', 'Check', 'BarChart3'])

it.each([
  ['Sales', 'ShoppingCart'],
  ['sa_les', 'ShoppingCart'],
  ['Check', 'CheckCircle2'],
  ['check', 'Check'],
  ['chevron_down', 'ChevronDown'],
  ['alert-triangle', 'AlertTriangle'],
  ['Alert Triangle', 'AlertTriangle'],
  ['bar-chart3', 'BarChart3'],
  ['magnify', 'Search'],
  ['w', 'WeChatPayIcon'],
  ['constructor', undefined],
  ['¥', undefined],
])('%s is drawn as %s', (name, glyph) => {
  expect(findGlyphName(name, glyphs)).toBe(glyph)
})

it('every name of the table has a glyph in the library', () => {
  const drawn = [...new Set<string>(Object.values(IconNames))].filter((name) => !/Pay/i.test(name))
  expect(drawn.filter((glyph) => !new RegExp(`\\b${glyph}\\b`).test(exported))).toEqual([])
})
