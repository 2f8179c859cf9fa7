/** Finds the value of a spec axis that one spoken word means, more strictly than a search would. */

import { cleanAttributeName, findNamedAttribute } from '../../catalog/codes/codes'
import { ownValue } from '../../sync/rows/ownValue'
import { normalizeSpokenSizeText } from '../text/sizeWords'
import {
  type CatalogEntry,
  isUnsplitAttributeName,
  SAME_COLOR_SCORE,
  scoreSpokenColorMatch,
  stripColorSuffix,
} from './spokenAttributes'

/** `axis1` is the colour and `axis2` the size, unless the shop has named its axes otherwise. */
export type MatrixAxis = 'axis1' | 'axis2'

/** Only in "apparel" are the axes colours and sizes, with their ways of speaking. */
export type SpecProfile = 'apparel' | 'general'

type MaybeText = string | null | undefined

export type SpecVocabulary = 'color' | 'size' | 'general'

export type SpokenValueMatch =
  | { readonly kind: 'known'; readonly entry: CatalogEntry }
  /** The word may mean any of these, or something new. */
  | { readonly kind: 'unsure'; readonly entries: readonly CatalogEntry[] }
  | { readonly kind: 'unknown'; readonly spoken: string }
  /** Nothing was said, and nothing goes without saying. */
  | { readonly kind: 'unsaid' }

const SPOKEN_SIZES: Readonly<Record<string, string>> = {
  小号: 'S',
  中号: 'M',
  大号: 'L',
  小码: 'S',
  中码: 'M',
  大码: 'L',
  加大号: 'XL',
  加大码: 'XL',
  加大: 'XL',
}

/** What a supplier would print: XL, 38, 175/92A, 160-165. Other names keep their writing. */
const PLAIN_SIZE = /^(?:\d?X{0,4}[SML]|\d[\d./-]*[A-Z]?)$/

export function specVocabulary(profile: SpecProfile, axis: MatrixAxis): SpecVocabulary {
  if (profile === 'general') return 'general'
  return axis === 'axis1' ? 'color' : 'size'
}

/** The name said, 黑 for 黑的, or nothing when it only says that the goods aren't split: 均码, 不分色. */
export function spokenSpecName(text: MaybeText): string {
  const name = cleanAttributeName(text ?? '').replace(/的$/, '')
  return isUnsplitAttributeName(name) ? '' : name
}

export function matchSpokenValue(
  text: MaybeText,
  entries: readonly CatalogEntry[],
  vocabulary: SpecVocabulary,
): SpokenValueMatch {
  const written = cleanAttributeName(text ?? '')
  const identical = findNamedAttribute(entries, written)
  if (identical) return { kind: 'known', entry: identical }
  const spoken = spokenSpecName(text)
  if (spoken === '') {
    const unsplit = entries.find(({ name }) => isUnsplitAttributeName(name))
    const entry = unsplit ?? (written === '' ? soleEntry(entries) : undefined)
    return entry ? { kind: 'known', entry } : { kind: 'unsaid' }
  }
  const known = entries.filter(({ name }) => !isUnsplitAttributeName(name))
  const same = known.filter(({ name }) => isSameSpecValue(spoken, name, vocabulary))
  if (same.length > 0) return oneOf(same, spoken)
  if (vocabulary === 'size') {
    return oneOf(
      known.filter(({ name }) => sizeParts(name).includes(sizeKey(spoken))),
      spoken,
    )
  }
  const shades = vocabulary === 'color' ? known.filter(({ name }) => isShade(name, spoken)) : []
  return shades.length > 0 ? { kind: 'unsure', entries: shades } : { kind: 'unknown', spoken }
}

export function isSameSpecValue(a: string, b: string, vocabulary: SpecVocabulary): boolean {
  return vocabulary === 'size'
    ? sizeKey(a) === sizeKey(b)
    : scoreSpokenColorMatch(a, b) >= SAME_COLOR_SCORE
}

export function nameOfNewValue(spoken: string, vocabulary: SpecVocabulary): string {
  if (vocabulary !== 'size') return spoken
  const size = readSize(spoken)
  return PLAIN_SIZE.test(size) ? size : spoken
}

/** A product that comes in black only is black, said or not. */
function soleEntry(entries: readonly CatalogEntry[]): CatalogEntry | undefined {
  return entries.length === 1 ? entries[0] : undefined
}

function oneOf(entries: readonly CatalogEntry[], spoken: string): SpokenValueMatch {
  if (entries.length === 0) return { kind: 'unknown', spoken }
  const entry = soleEntry(entries)
  return entry ? { kind: 'known', entry } : { kind: 'unsure', entries }
}

/** 酒红 is a red, 红棕 is a brown. */
function isShade(name: string, color: string): boolean {
  return stripColorSuffix(name).endsWith(stripColorSuffix(color))
}

function readSize(text: string): string {
  const size = normalizeSpokenSizeText(text)
  return ownValue(SPOKEN_SIZES, size) ?? size
}

/** XXL and 2XL are one size. */
function sizeKey(text: string): string {
  return readSize(text).replace(/^(X{2,})(?=[SL]$)/, (xs) => `${xs.length}X`)
}

/** People say 175 for 175/92A and XL for XL(180). */
function sizeParts(name: string): string[] {
  return normalizeSpokenSizeText(name)
    .split(/[^A-Z\d.]+/)
    .filter((part) => part !== '')
    .map(sizeKey)
}
