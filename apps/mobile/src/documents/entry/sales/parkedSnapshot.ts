/** A sale that is put aside for a customer who comes back, as it is stored and as it comes back into the cart. */

import { buildProductPrimaryDisplay, generateId } from '@corvane/shared/catalog'
import { formatCurrencyCompact } from '@corvane/shared/money'
import {
  DEFAULT_CUSTOMER,
  formatCheckoutLabels,
  isCheckoutCatalogLineOrderable,
  parseStoredJson,
} from '@corvane/shared/records'
import type { Database } from '@nozbe/watermelondb'
import { z } from 'zod'
import type { CartItem } from '../../../cart/line'
import {
  normalizeSalesDraftCartItem,
  projectSalesDraftOpeningQuantity,
} from '../../../cart/salesDraft/normalise'
import { SALES_DRAFT_TTL_MS } from '../../../cart/salesDraft/parkedOrder'
import { reconcilePersistedSalesDraftCartItems } from '../../../cart/salesDraft/restore'
import { validateCartItemSpecState } from '../../../cart/spec/dealState'
import { calculateCartStats } from '../../../cart/stats'
import { isEphemeralBusinessId } from '../../../cart/tempIds'
import { settlementFields } from '../frame/formFields'
import { catalogStateOf, readCatalogueRows } from './catalogueRows'
import { type SalesCheckout, salesCheckoutSchema } from './checkout'

interface Workspace {
  readonly tenantId: string
  readonly shopId: string
}

/**
 * Parsing a whole checkout with this keeps the settlement fields alone, since z.object drops the
 * keys it does not name.
 */
const settlementSchema = z.object(settlementFields)

/** Plain data: it is stored as JSON, and other devices read it. */
export interface SalesDraftSnapshot extends Workspace {
  readonly draftId: string
  readonly createdAt: number
  readonly updatedAt: number
  /**
   * parkSale copies this into the column of the row, and the column is what the list and the
   * removal compare with the server time.
   */
  readonly expiresAt: number
  readonly customer: SalesCheckout['selectedCustomer']
  /**
   * The discount is stored as text: 20 becomes "20".
   */
  readonly settlement: Omit<z.infer<typeof settlementSchema>, 'discount'> & {
    readonly discount: string
  }
  readonly items: readonly CartItem[]
  readonly customerOrderRequestId?: string | undefined
  readonly originalOrderId?: string | undefined
  readonly summary: SalesDraftSummary
}

export type SalesDraftSummary = z.infer<typeof summarySchema>

/**
 * Not ok means that lines were stored and none of them can be sold. restoreParkedOrder hands
 * either message on to the user as it is.
 */
export type RestoredLines =
  | {
      readonly ok: true
      readonly items: readonly CartItem[]
      readonly reminderMessage?: string | undefined
    }
  | { readonly ok: false; readonly code: 'none_orderable'; readonly message: string }

/**
 * Writes nothing itself. Each call makes a new draftId, so a sale that is parked again becomes a
 * new row, and parkSale takes the earlier one off the list. It passes its own now, the later of
 * the device's and the server's time; the default is the device's clock alone.
 */
export function buildSalesDraftSnapshot(
  { tenantId, shopId }: Workspace,
  lines: readonly CartItem[],
  checkout: SalesCheckout,
  now = Date.now(),
): SalesDraftSnapshot {
  const { selectedCustomer: customer, customerOrderRequestId, originalOrderId } = checkout
  const { totalItems, totalQuantity, displayQuantity, totalAmount } = calculateCartStats(
    lines,
    'sales',
  )
  // No customer, or a name of nothing but spaces, gives the default name. The title is put
  // together once, here: one A100 without a customer reads 散户 · 1款 · ¥99.
  const name = customer?.name.trim() || DEFAULT_CUSTOMER.NAME
  return {
    draftId: generateId(),
    createdAt: now,
    updatedAt: now,
    expiresAt: now + SALES_DRAFT_TTL_MS,
    tenantId,
    shopId,
    customer,
    settlement: { ...settlementSchema.parse(checkout), discount: String(checkout.discount) },
    items: lines,
    ...(customerOrderRequestId && { customerOrderRequestId }),
    ...(originalOrderId && { originalOrderId }),
    summary: {
      itemCount: totalItems,
      totalQuantity,
      displayQuantity,
      totalAmount,
      displayTitle: `${name} · ${totalItems}款 · ${formatCurrencyCompact(totalAmount)}`,
    },
  }
}

/**
 * A summary without displayQuantity can still be read; without one of the others it can't, and the
 * list leaves the sale out.
 */
const summarySchema = z.object({
  itemCount: z.number(),
  totalQuantity: z.number(),
  displayQuantity: z.number().optional(),
  totalAmount: z.number(),
  displayTitle: z.string(),
})

/**
 * A settlement that can't be read falls back to its defaults, but a single line without a text id
 * and a numeric quantity makes the whole sale unreadable. Lines that pass keep all their fields.
 * Keys that are not named here, such as draftId or summary, are dropped, so they can't slip into
 * the checkout below.
 */
const snapshotSchema = z.object({
  customer: salesCheckoutSchema.shape.selectedCustomer,
  settlement: settlementSchema.catch(settlementSchema.parse({})),
  items: z.array(
    z.custom<CartItem>(
      (line) => z.object({ id: z.string(), quantity: z.number() }).safeParse(line).success,
    ),
  ),
  customerOrderRequestId: salesCheckoutSchema.shape.customerOrderRequestId,
  originalOrderId: salesCheckoutSchema.shape.originalOrderId,
})

export function readDraftSummary(json: string): SalesDraftSummary | undefined {
  return summarySchema.safeParse(parseStoredJson(json)).data
}

/** What a stored sale puts into the cart and the checkout; nothing when it can't be read. */
export function readDraftSnapshot(json: string) {
  const { data: snapshot } = snapshotSchema.safeParse(parseStoredJson(json))
  if (!snapshot) return undefined
  // What remains in origin is the request and the original order, which the checkout keeps under
  // the same names.
  const { items, customer: selectedCustomer, settlement, ...origin } = snapshot
  const checkout: Partial<SalesCheckout> = {
    ...settlement,
    selectedCustomer,
    ...origin,
  }
  return { items, checkout }
}

/** Goods may have been deleted or taken off sale meanwhile. */
export async function partitionSalesDraftItemsForRestore(
  database: Database,
  tenantId: string,
  stored: readonly CartItem[],
): Promise<RestoredLines> {
  // Without this, a sale that was parked with no lines would end as none_orderable below.
  if (stored.length === 0) return { ok: true, items: [] }
  const lines = reconcilePersistedSalesDraftCartItems(stored).map(withOpeningStock)
  // One read for all lines; rowsOf then answers at once, so the filters below need not wait.
  const rowsOf = await readCatalogueRows(database, tenantId, lines.map(catalogueIdsOf))
  const isOrderable = (line: CartItem): boolean => {
    // Goods that were entered during the sale have no row in the catalogue yet; their draft stands
    // in for it.
    if (line.isNewProductDraft && line.salesNewProductDraft) return true
    const ids = catalogueIdsOf(line)
    const { product, sku } = rowsOf(ids)
    if (!product) return false
    // A line without a SKU has none to lose. A SKU that is named but not found counts as deleted.
    const isSkuGone = ids.skuBusinessId !== undefined && (sku?.isDeleted ?? true)
    // A traded line skips the check of the catalogue state, but not the one above: its product
    // must still have a row.
    return line.wasTraded || isCheckoutCatalogLineOrderable(catalogStateOf(product, isSkuGone))
  }
  const isSettled = (line: CartItem) =>
    line.linePricing !== undefined && validateCartItemSpecState(line, { requireSettled: true }).ok
  const items = lines.filter((line) => isSettled(line) && isOrderable(line))
  // The comparison is by identity, which works because the filter above hands on the same objects.
  const skipped = lines
    .filter((line) => !items.includes(line))
    .map(({ productCode, skuBusinessId: sku }) => buildProductPrimaryDisplay({ productCode, sku }))
  const labels = formatCheckoutLabels(skipped)
  if (items.length === 0) {
    const message = `挂单中没有可恢复的商品：${labels}。请手动重新添加。`
    return { ok: false, code: 'none_orderable', message }
  }
  if (skipped.length === 0) return { ok: true, items }
  // Of three lines with one deleted, two come back and the reminder names the third.
  return {
    ok: true,
    items,
    reminderMessage: `以下商品无法恢复，已跳过：${labels}。可手动重新添加。`,
  }
}

/**
 * Other lines pass unchanged. For new goods the stock is worked out from the normalised draft,
 * replacing the figure that was stored.
 */
function withOpeningStock(line: CartItem): CartItem {
  if (!line.salesNewProductDraft) return line
  const draft = normalizeSalesDraftCartItem(line)
  const { salesNewProductDraft, specMode } = draft
  return { ...draft, inventory: projectSalesDraftOpeningQuantity(salesNewProductDraft, specMode) }
}

/** Of the catalogue only: a line may hold ids that are to become some. */
function catalogueIdsOf({ productBusinessId, skuBusinessId }: CartItem) {
  // A temporary id is treated as no SKU. Looked up, it would find no row, and the line would be
  // skipped as gone.
  const hasSku = skuBusinessId && !isEphemeralBusinessId(skuBusinessId)
  return { productBusinessId, skuBusinessId: hasSku ? skuBusinessId : undefined }
}
