/** Gathers what was said of new products, row by row, into one wish for each product. */

import { isValidSpecQuantity } from '@corvane/shared/catalog'
import {
  canonicalizeProductCodeIdentity,
  canonicalizeProductCodeIdentityKey,
} from '@corvane/shared/recognition'
import { groupBy } from '@corvane/shared/records'
import { ownValue } from '@corvane/shared/sync'
import type { SalesProductIntent } from './spoken'

export interface PendingSalesHandoffItem {
  readonly pendingProductCode: string
  /**
   * A missing quantity means one piece; 0 is refused.
   */
  readonly quantity?: number | undefined
  /**
   * May be missing; 0 is accepted as a price.
   */
  readonly unitPrice?: number | undefined
  readonly colorName?: string | undefined
  readonly sizeName?: string | undefined
}

/**
 * The first axis is the colour, the second the size. Built by skuOf, both are trimmed and neither
 * is empty.
 */
export interface MentionedSku {
  readonly axis1Value: string
  readonly axis2Value: string
}

export interface CoalescedSalesHandoffItem {
  /**
   * The key by which rows were grouped. `lastMentionedSku` can be stored under it and given to the
   * next call.
   */
  readonly canonicalProductCode: string
  readonly intent: SalesProductIntent
  readonly lastMentionedSku?: MentionedSku | undefined
  /** Which rows it was made of. */
  readonly sourceIndexes: readonly number[]
}

export interface SkippedSalesHandoffItem {
  /**
   * Counts in the list as it was passed in, skipped rows included.
   */
  readonly index: number
  readonly item: PendingSalesHandoffItem
  readonly reason: SkipReason
}

type SkipReason =
  'missing_product_code' | 'invalid_quantity' | 'invalid_unit_price' | 'incomplete_specification'

interface Row {
  readonly index: number
  readonly code: string
  readonly item: PendingSalesHandoffItem
  readonly sku: MentionedSku | undefined
}

type SoldCell = MentionedSku & { quantity: number; salePrice?: number; archiveRetailPrice?: number }

/** Earlier speech may have named a colour and size, which a bare quantity then means. */
export function coalescePendingSalesHandoffItems(
  items: readonly PendingSalesHandoffItem[],
  {
    lastMentionedSkuByProductCode: mentionedBefore = {},
  }: { readonly lastMentionedSkuByProductCode?: Readonly<Record<string, MentionedSku>> } = {},
): {
  readonly items: readonly CoalescedSalesHandoffItem[]
  readonly skipped: readonly SkippedSalesHandoffItem[]
} {
  const rows: Row[] = []
  const skipped: SkippedSalesHandoffItem[] = []
  // A faulty row is set aside with its reason and doesn't stop the others, not even those of the
  // same product.
  for (const [index, item] of items.entries()) {
    const code = canonicalizeProductCodeIdentityKey(item.pendingProductCode)
    const reason = findFault(code, item)
    if (reason) skipped.push({ index, item, reason })
    else rows.push({ index, code, item, sku: skuOf(item.colorName, item.sizeName) })
  }
  const products = [...groupBy(rows, ({ code }) => code)].map(([code, ofProduct]) => {
    const before = ownValue(mentionedBefore, code)
    // An earlier mention goes through the same check as a row, so half a pair counts as none.
    return coalesce(code, ofProduct, skuOf(before?.axis1Value, before?.axis2Value))
  })
  return { items: products, skipped }
}

function findFault(code: string, item: PendingSalesHandoffItem): SkipReason | undefined {
  // The defaults let a row pass that names no quantity or price. The first fault found is the one
  // reported.
  const { quantity = 1, unitPrice = 0, colorName, sizeName } = item
  if (code === '') return 'missing_product_code'
  if (!isValidSpecQuantity(quantity) || quantity === 0) return 'invalid_quantity'
  if (!Number.isFinite(unitPrice) || unitPrice < 0) return 'invalid_unit_price'
  // Colour and size must come together or not at all; a name made of blanks counts as missing.
  return Boolean(colorName?.trim()) === Boolean(sizeName?.trim())
    ? undefined
    : 'incomplete_specification'
}

/** A row that says only how many joins the colour and size that were mentioned last, even behind it. */
function coalesce(
  canonicalProductCode: string,
  rows: readonly Row[],
  mentionedBefore: MentionedSku | undefined,
): CoalescedSalesHandoffItem {
  // Taken from all rows before any is counted. With 2 bare pieces, then 3 in red/M, then 1 in
  // blue/L, the bare ones join blue/L: red/M gets 3 and blue/L gets 3.
  const lastMentionedSku = rows.flatMap(({ sku }) => sku ?? []).at(-1) ?? mentionedBefore
  const cells = new Map<string, SoldCell>()
  let quantity = 0
  let price: number | undefined
  for (const { item, sku = lastMentionedSku } of rows) {
    const { quantity: pieces = 1, unitPrice } = item
    // The last price named holds for the product as a whole; a row without one doesn't clear it.
    price = unitPrice ?? price
    // Happens only if no row and no earlier speech named a colour and size, and then it is so for
    // every row. Bare pieces and cells therefore never mix.
    if (!sku) {
      quantity += pieces
      continue
    }
    // JSON keeps the two names apart, where plain joining could make different pairs look alike.
    const key = JSON.stringify([sku.axis1Value, sku.axis2Value])
    const cell = cells.get(key) ?? { ...sku, quantity: 0 }
    // Pieces add up, while a price replaces the cell's earlier one only if this row names it.
    cells.set(key, { ...cell, quantity: cell.quantity + pieces, ...pricesOf(unitPrice) })
  }
  const productCode = canonicalizeProductCodeIdentity(rows[0]?.item.pendingProductCode)
  const sold =
    cells.size > 0
      ? { specMode: 'multi' as const, matrixQuantities: [...cells.values()] }
      : { quantity }
  return {
    canonicalProductCode,
    intent: { productCode, ...sold, ...pricesOf(price) },
    lastMentionedSku,
    sourceIndexes: rows.map(({ index }) => index),
  }
}

function skuOf(
  colorName: string | undefined,
  sizeName: string | undefined,
): MentionedSku | undefined {
  const axis1Value = colorName?.trim()
  const axis2Value = sizeName?.trim()
  return axis1Value && axis2Value ? { axis1Value, axis2Value } : undefined
}

/** A new product is sold at its retail price. */
function pricesOf(price: number | undefined) {
  // Without a price there are no keys at all, so spreading the result can't wipe out a price set
  // before.
  return price === undefined ? {} : { salePrice: price, archiveRetailPrice: price }
}
