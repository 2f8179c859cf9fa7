/** Pack units by name, and what lists of packed goods show and watch. */

import { pinyinKey } from '../../recognition/text/pinyin'
import type { PackFields } from './pack'
import { formatCountedTextParts } from './packTexts'

export const PACK_UNIT_PRESETS = [
  '盒',
  '包',
  '箱',
  '袋',
  '组',
  '打',
  '套',
  '卷',
  '捆',
  '扎',
] as const

export interface ReadPackDisplayContext {
  readonly isPackPrice: boolean
  readonly packRatio: number | null
  readonly packUnitName: string | null
}

/** A product's pack fields as the product queries return them. */
export interface ProductPackRow {
  readonly productIsPackPrice: boolean
  readonly packRatio: number | null
  readonly packUnitName: string | null
}

export const EMPTY_READ_PACK: ReadPackDisplayContext = Object.freeze({
  isPackPrice: false,
  packRatio: null,
  packUnitName: null,
})

export function normalizePackUnitName(name: unknown): string {
  return typeof name === 'string' ? name.replace(/\s+/g, '').toLowerCase() : ''
}

export function packUnitPinyinKey(name: unknown): string {
  return pinyinKey(normalizePackUnitName(name))
}

/** Speech and recognition write homophones: 合 is meant as 盒. */
export function isSamePackUnitName(a: unknown, b: unknown): boolean {
  const unitA = normalizePackUnitName(a)
  const unitB = normalizePackUnitName(b)
  if (!unitA || !unitB) return false
  return unitA === unitB || packUnitPinyinKey(unitA) === packUnitPinyinKey(unitB)
}

export function toReadPackDisplayContext(
  row: ProductPackRow | null | undefined,
): ReadPackDisplayContext {
  if (!row) return EMPTY_READ_PACK
  const { productIsPackPrice, packRatio, packUnitName } = row
  return { isPackPrice: productIsPackPrice, packRatio, packUnitName }
}

type Context = PackFields | null | undefined

export function countedQuantityGloss(quantity: number, context: Context): string | undefined {
  return formatCountedTextParts(quantity, context ?? EMPTY_READ_PACK).gloss
}

export function unwrapCountedGloss(gloss: string): string {
  return gloss.startsWith('(=') && gloss.endsWith(')') ? gloss.slice(2, -1) : gloss
}

/** None below 0: it would read as goods that are there. */
export function scopedCountedMetricGloss(
  scope: 'inventory' | 'netSales',
  quantity: number,
  context: Context,
): string | undefined {
  const gloss = countedQuantityGloss(quantity, context)
  if (gloss === undefined || quantity < 0) return undefined
  return (scope === 'inventory' ? '存' : '净') + unwrapCountedGloss(gloss)
}

export function inventoryMetricGloss(
  quantity: number,
  context: Context,
  maySeeStock: boolean,
): string | undefined {
  return maySeeStock ? scopedCountedMetricGloss('inventory', quantity, context) : undefined
}

/** Puts the pieces that fill no pack on a line of their own. */
export function formatCountedGlossMultiline(gloss: string): string {
  return gloss.replace('+', '\n+')
}

/** Changes whenever a row of the list would show other pack texts. */
export function readPackDisplayMapExtraData(
  contexts: Readonly<Record<string, ReadPackDisplayContext>>,
): string {
  return Object.entries(contexts)
    .map(([productBusinessId, { isPackPrice, packRatio, packUnitName }]) =>
      [productBusinessId, packRatio ?? '', packUnitName ?? '', isPackPrice ? 1 : 0].join(':'),
    )
    .sort()
    .join('|')
}

export function stableProductBusinessIdsKey(productBusinessIds: readonly string[]): string {
  return [...new Set(productBusinessIds)].filter(Boolean).sort().join('\0')
}
