/** Decides which colour and size of a product a customer's or colleague's words mean. */

import {
  cleanAttributeName,
  DEFAULT_SKU_IDENTIFIERS,
  isSkipSkuAttributeName,
} from '../../catalog/codes/codes'
import { distinctEntries } from '../../catalog/matrix/skuState'
import { levenshteinDistance, scoreCjkLoosePinyinTieBreak } from '../text/cjkMatch'
import { pinyinKey } from '../text/pinyin'
import { normalizeSpokenSizeText } from '../text/sizeWords'

export interface CatalogEntry {
  readonly id: string
  readonly name: string
}

export interface ProductSpecCatalog {
  readonly colors: readonly CatalogEntry[]
  readonly sizes: readonly CatalogEntry[]
}

export interface SkuAttributeRow {
  readonly colorId?: string | null | undefined
  readonly colorName?: string | null | undefined
  readonly sizeId?: string | null | undefined
  readonly sizeName?: string | null | undefined
}

export interface SpokenSkuAttributes {
  readonly colorName?: string | null | undefined
  readonly sizeName?: string | null | undefined
}

/**
 * Go by status, not by score: a product without any real value on the axis resolves with a score
 * of 0, whatever was said.
 */
export type AxisResolution =
  | {
      readonly status: 'resolved'
      readonly entry: CatalogEntry
      readonly score: number
      /** Missing when nothing was said and the product isn't split on this axis. */
      readonly spoken?: string
    }
  | { readonly status: 'unresolved'; readonly spoken: string }
  | { readonly status: 'none' }

export interface SpokenSkuResolution {
  readonly color: AxisResolution
  readonly size: AxisResolution
  /**
   * Tells which axes resolved. An unresolved axis counts here like one that nobody named, so look
   * at color and size themselves to tell these apart.
   */
  readonly kind: 'matrix' | 'color_only' | 'size_only' | 'none'
}

type MaybeText = string | null | undefined

/**
 * Similar spelling gives 55 or 45 and always passes; a match by sound alone gives 40 less its
 * distance, so it passes up to a distance of 20.
 */
export const SPOKEN_COLOR_MATCH_FLOOR = 20
/**
 * Sizes score 0 or 100, so this only keeps out the zeros.
 */
export const SPOKEN_SIZE_MATCH_FLOOR = 20

/** From here on two names are the same colour, at most written or spelled differently. */
export const SAME_COLOR_SCORE = 80

/** Characters that name a colour or a pattern by themselves. */
const BASIC_COLORS =
  /[白黑灰红粉紫黄橙橘桔棕褐咖驼米杏蓝绿青金银卡茶麦槟裸肤肉花彩杂混原透格豹条湖玉石沙珊桃枣栗酱藕蜜糖橄绯黛]/g
const DARK = /[深暗]/
const LIGHT = /[浅淡]/

/**
 * Each axis is decided by itself. That both resolve doesn't mean that the product has a SKU with
 * this colour and this size.
 */
export function resolveSpokenSkuAttributes(
  spoken: SpokenSkuAttributes,
  catalog: ProductSpecCatalog,
): SpokenSkuResolution {
  const color = resolveAxis(spoken.colorName, catalog.colors, COLOR_RULE)
  const size = resolveAxis(spoken.sizeName, catalog.sizes, SIZE_RULE)
  return { color, size, kind: resolutionKind(color, size) }
}

/**
 * Goes from the strictest comparison to the loosest and stops at the first that holds: 红色 and 红
 * give 100 only against themselves, 90 against each other, and 红 and 洪 give 80. Colours that
 * exclude each other are not sorted out here but in scoreColorOfAxis, so 深红 still scores against
 * 深蓝.
 */
export function scoreSpokenColorMatch(spoken: MaybeText, name: MaybeText): number {
  const heard = cleanAttributeName(spoken ?? '')
  const known = cleanAttributeName(name ?? '')
  if (!heard || !known) return 0
  if (heard === known) return 100
  if (stripColorSuffix(heard) === stripColorSuffix(known)) return 90
  if (colorNamePinyinKey(heard) === colorNamePinyinKey(known)) return SAME_COLOR_SCORE
  return scoreSimilarColor(stripColorSuffix(heard), stripColorSuffix(known))
}

export function scoreSpokenSizeMatch(spoken: MaybeText, name: MaybeText): number {
  const heard = normalizeSpokenSizeText(spoken)
  // Without the check for an empty text, two missing sizes would count as equal.
  return heard !== '' && heard === normalizeSpokenSizeText(name) ? 100 : 0
}

/** The colours and sizes of a product's SKUs, in the order first met. */
export function deriveProductSpecCatalog(
  rows: readonly SkuAttributeRow[] | null | undefined,
): ProductSpecCatalog {
  return {
    colors: namedEntries((rows ?? []).map(({ colorId, colorName }) => [colorId, colorName])),
    sizes: namedEntries((rows ?? []).map(({ sizeId, sizeName }) => [sizeId, sizeName])),
  }
}

/** 红色 and 红 are one colour; 色 alone stays. */
export function stripColorSuffix(name: string): string {
  const cleaned = cleanAttributeName(name)
  return cleaned.endsWith('色') ? cleaned.slice(0, -1).trim() || cleaned : cleaned
}

/**
 * The suffix goes first, so that 黄色 and 皇 get the same key.
 */
export function colorNamePinyinKey(name: string): string {
  return pinyinKey(stripColorSuffix(name))
}

export function findColorAttributeByName<Attribute extends { readonly name: string }>(
  name: string,
  attributes: readonly Attribute[],
): Attribute | null {
  const wanted = cleanAttributeName(name)
  if (!wanted) return null
  // Each pass goes through the whole list before a looser one starts. In a single pass a homophone
  // near the front would win over the exact name behind it.
  return (
    attributes.find((attribute) => cleanAttributeName(attribute.name) === wanted) ??
    attributes.find((attribute) => stripColorSuffix(attribute.name) === stripColorSuffix(wanted)) ??
    attributes.find(
      (attribute) => colorNamePinyinKey(attribute.name) === colorNamePinyinKey(wanted),
    ) ??
    null
  )
}

export function hasColorWord(text: string): boolean {
  // BASIC_COLORS is global, and test() would go on from where its last match ended; search()
  // starts at the front each time.
  return text.includes('色') || text.search(BASIC_COLORS) >= 0
}

export function isSameColorName(a: string, b: string): boolean {
  return (
    stripColorSuffix(a) === stripColorSuffix(b) || colorNamePinyinKey(a) === colorNamePinyinKey(b)
  )
}

/** The names by which a product says that it isn't split on an axis, or that has one value only. */
export function isUnsplitAttributeName(name: string): boolean {
  return isSkipSkuAttributeName(name) || isDefaultAttributeName(name)
}

function isDefaultAttributeName(name: string): boolean {
  return name === DEFAULT_SKU_IDENTIFIERS.COLOR_NAME || name === DEFAULT_SKU_IDENTIFIERS.SIZE_NAME
}

interface AxisRule {
  readonly score: (spoken: string, name: string) => number
  readonly floor: number
}

const COLOR_RULE: AxisRule = { score: scoreColorOfAxis, floor: SPOKEN_COLOR_MATCH_FLOOR }
const SIZE_RULE: AxisRule = { score: scoreSpokenSizeMatch, floor: SPOKEN_SIZE_MATCH_FLOOR }

function resolveAxis(
  text: MaybeText,
  entries: readonly CatalogEntry[],
  rule: AxisRule,
): AxisResolution {
  const spoken = cleanAttributeName((text ?? '').trim())
  // Saying 不分色 is treated like saying nothing: it finds the value that stands for "not split", if
  // the product has one, and never picks a real colour or size.
  if (!spoken || isUnsplitAttributeName(spoken)) {
    const entry = entries.find(({ name }) => isSkipSkuAttributeName(name))
    return entry ? { status: 'resolved', entry, score: 100 } : { status: 'none' }
  }
  const [first, ...others] = entries
    .filter(({ name }) => !isUnsplitAttributeName(name))
    .map((entry) => ({ entry, score: rule.score(spoken, entry.name) }))
  // All values are placeholders, so there is nothing to choose between. The first is taken, and
  // spoken keeps the word that it doesn't reflect: 红 on a product in 均色 gives 均色.
  if (!first) {
    const [entry] = entries
    return entry ? { status: 'resolved', entry, score: 0, spoken } : { status: 'none' }
  }
  // Only a higher score takes the lead, so of equal ones the first in the catalog wins.
  const best = others.reduce((leader, next) => (next.score > leader.score ? next : leader), first)
  return best.score >= rule.floor
    ? { status: 'resolved', ...best, spoken }
    : { status: 'unresolved', spoken }
}

/**
 * Takes back a similarity that rests on the wrong character: 深红 and 深蓝 get 55 for their common 深,
 * which becomes 0 here. From SAME_COLOR_SCORE on the score stands, since homophones may well be
 * written with different characters.
 */
function scoreColorOfAxis(spoken: string, name: string): number {
  const score = scoreSpokenColorMatch(spoken, name)
  return score < SAME_COLOR_SCORE && areDifferentColors(spoken, name) ? 0 : score
}

/** 深蓝 is spelled like 深红 and like 浅蓝, but nobody who asks for one of those wants it. */
function areDifferentColors(a: string, b: string): boolean {
  // Shades come first because 深蓝 and 浅蓝 share 蓝 and would pass the comparison below.
  if ((DARK.test(a) && LIGHT.test(b)) || (LIGHT.test(a) && DARK.test(b))) return true
  // Names are different only if both hold known colour characters and have none in common. 大红 and
  // 红 share one, and 率 holds none, so neither is ruled out against 红 or 绿.
  const colorsOfA: readonly string[] = a.match(BASIC_COLORS) ?? []
  const colorsOfB: readonly string[] = b.match(BASIC_COLORS) ?? []
  return (
    colorsOfA.length > 0 &&
    colorsOfB.length > 0 &&
    !colorsOfA.some((color) => colorsOfB.includes(color))
  )
}

function scoreSimilarColor(heard: string, known: string): number {
  const distance = levenshteinDistance(heard, known)
  const sharesCharacter = [...heard].some((character) => known.includes(character))
  // One edit gives 55 and two give 45, but only with a character in common: 蓝 and 红 are one edit
  // apart, too. Since this is at least 0, a large sound distance can't push the result below 0.
  const bySpelling = sharesCharacter && distance <= 2 ? 65 - 10 * distance : 0
  const soundDistance = scoreCjkLoosePinyinTieBreak({ label: known }, heard)
  return soundDistance === null ? bySpelling : Math.max(bySpelling, 40 - soundDistance)
}

function resolutionKind(color: AxisResolution, size: AxisResolution): SpokenSkuResolution['kind'] {
  const hasColor = color.status === 'resolved'
  const hasSize = size.status === 'resolved'
  if (hasColor && hasSize) return 'matrix'
  if (hasColor) return 'color_only'
  return hasSize ? 'size_only' : 'none'
}

function namedEntries(pairs: readonly (readonly [MaybeText, MaybeText])[]): CatalogEntry[] {
  // Only the default names are dropped. Values that say "not split" are not tested for, because
  // resolveAxis looks for them when nothing was said.
  return distinctEntries(pairs.filter(([, name]) => !isDefaultAttributeName(name ?? '')))
}
