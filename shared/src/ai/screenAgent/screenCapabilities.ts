/** What the agent may change on the product lines and product forms of each screen. */

import { ownValue } from '../../sync/rows/ownValue'
import type { ProductLinePriceRole } from './productLineValues'
import type { ScreenAgentCollectionRef, ScreenAgentScreenId } from './protocol'

/**
 * Read by `findUnavailableEdit`, which refuses a requested edit whose flag is false or whose price
 * role isn't listed.
 */
export interface ProductLineEditCapabilities {
  /** The line carries a quantity of this document. */
  readonly transactionQuantity: boolean
  /**
   * True for salesDraft alone; on the other screens an `openingStockPlan` is refused.
   */
  readonly openingStock: boolean
  readonly productFields: boolean
  /**
   * The roles that a `pricingPlan` may name. An empty list also makes `addExistingProduct` refuse
   * a unit price.
   */
  readonly priceRoles: readonly ProductLinePriceRole[]
}

/**
 * Spread first in an entry, so that fields after it win: salesDraft takes `PRODUCT_DRAFT` and then
 * turns `openingStock` on, while purchaseDraft keeps it off.
 */
const DOCUMENT_LINE = { transactionQuantity: true, openingStock: false, productFields: false }
const PRODUCT_DRAFT = { transactionQuantity: false, openingStock: false, productFields: true }

/**
 * Typed by every screen id, so a new id doesn't compile until its edits are stated here.
 * `screenParts` puts the entry into the screen's definition.
 */
export const PRODUCT_LINE_EDIT_CAPABILITIES: Readonly<
  Record<ScreenAgentScreenId, ProductLineEditCapabilities>
> = {
  inventoryTransfer: { ...DOCUMENT_LINE, priceRoles: [] },
  inventoryCheck: { ...DOCUMENT_LINE, priceRoles: [] },
  purchase: { ...DOCUMENT_LINE, priceRoles: ['purchaseCost', 'archiveRetail'] },
  purchaseOcr: { ...DOCUMENT_LINE, priceRoles: ['purchaseCost'] },
  purchaseDraft: { ...PRODUCT_DRAFT, priceRoles: ['catalogCost', 'archiveRetail'] },
  sales: { ...DOCUMENT_LINE, priceRoles: ['saleDeal', 'catalogCost', 'archiveRetail'] },
  salesDraft: {
    ...PRODUCT_DRAFT,
    openingStock: true,
    priceRoles: ['catalogCost', 'archiveRetail'],
  },
  salesReturnExchange: { ...DOCUMENT_LINE, priceRoles: ['saleDeal'] },
  purchaseReturn: { ...DOCUMENT_LINE, priceRoles: ['purchaseCost'] },
}

export interface ProductFormEditCapabilities {
  /** The stock that the form's colour × size matrix edits. */
  readonly inventoryMode: 'opening-stock' | 'none'
  readonly includeCostPrice: boolean
}

export type ProductFormMode = 'standalone' | 'purchase-draft' | 'sales-draft'

/**
 * The modes differ in stock alone: 'purchase-draft' has none to edit, and the cost price is
 * included in all three.
 */
export const PRODUCT_FORM_EDIT_CAPABILITIES: Readonly<
  Record<ProductFormMode, ProductFormEditCapabilities>
> = {
  standalone: { inventoryMode: 'opening-stock', includeCostPrice: true },
  'purchase-draft': { inventoryMode: 'none', includeCostPrice: true },
  'sales-draft': { inventoryMode: 'opening-stock', includeCostPrice: true },
}

/** What an addition puts into the cells that the user did not name. */
export const UNRESOLVED_SPEC_ADD: Readonly<Record<ScreenAgentCollectionRef, 'book' | 'zero'>> = {
  inventoryCheck: 'book',
  purchaseReturn: 'zero',
  salesExchangeReturn: 'zero',
  salesExchangeOut: 'zero',
  inventoryTransfer: 'zero',
}

export function productFormEditCapabilities(mode: ProductFormMode): ProductFormEditCapabilities {
  return PRODUCT_FORM_EDIT_CAPABILITIES[mode]
}

/**
 * Takes any string, not just a known collection, so a caller has to handle `undefined` beside
 * 'book' and 'zero'.
 */
export function resolveUnresolvedSpecDefault(collectionRef: string): 'book' | 'zero' | undefined {
  return ownValue(UNRESOLVED_SPEC_ADD, collectionRef)
}
