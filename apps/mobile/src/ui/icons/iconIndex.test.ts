import { readdirSync, readFileSync } from 'node:fs'
import { join } from 'node:path'
import { expect, it } from 'vitest'
import { findGlyphName, indexGlyphs } from './iconIndex'
import { IconNames } from './names'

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

const drawn = [
  ...readFileSync(join(import.meta.dirname, 'glyphs.ts'), 'utf8').matchAll(/default as (\w+)/g),
].map(([, glyph = '']) => glyph)

it('every name of the table has a glyph', () => {
  const wanted = [...new Set<string>(Object.values(IconNames))].filter((name) => !/Pay/i.test(name))
  expect(wanted.filter((glyph) => !drawn.includes(glyph))).toEqual([])
})

/** `icon="Add"`, `icon: 'Add'` and `<AppIcon name={isMore ? 'Add' : 'Remove'}`. */
const NAMED =
  /(?:[iI]con(?:=\{?|: | = )|<AppIcon\s+name=\{?)(?:[^,{}\n'"]*\? )?['"]([\w-]{3,})['"](?: : '([\w-]{3,})')?/g

it('every icon that a screen names is drawn', () => {
  const sources = join(import.meta.dirname, '../..')
  const index = indexGlyphs(drawn)
  const named = readdirSync(sources, { recursive: true, encoding: 'utf8' })
    .filter((file) => /(?<!\.(test|browser|bench))\.tsx?$/.test(file))
    .flatMap((file) => [...readFileSync(join(sources, file), 'utf8').matchAll(NAMED)])
    .flatMap(([, name, other]) => [name, other].filter((icon) => icon !== undefined))
  expect(named.length).toBeGreaterThan(100)
  expect(named.filter((name) => findGlyphName(name, index) === undefined)).toEqual([])
})
