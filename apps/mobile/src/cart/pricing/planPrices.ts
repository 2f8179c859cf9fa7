/** Where the price of each role stands on a line, for the whole line and for one of its cells. */

import type { ProductLinePriceRole } from '@corvane/shared/ai'
import {
  applyAllocationUnitPrice,
  applyCellPrice,
  type CartLinePricing,
  changeCell,
  type MatrixPriceField,
  resolveActivePrice,
  resolveCellCost,
  resolveCellRetail,
  type SkuAllocation,
} from '@corvane/shared/catalog'
import { readExplicitPrice } from '@corvane/shared/money'
import { type CartItem, isPurchaseNewProductDraft } from '../line'
import { reducePurchaseDraftOnCartItem } from '../purchaseDraft/cartCommits'
import type { SalesNewProductDraft, SalesProductCatalogDraft } from '../salesDraft/record'
import { applyEnteredPriceToCartLine } from './layers'

/**
 * Pairs what a command starts from with the way to store its result. The figures are read when the
 * object is built, so after a `write` the next command needs a new one.
 */
export interface PlanPrice {
  readonly base: number | undefined
  /** The partner's last price isn't known yet and may replace the base. */
  readonly isBasePending?: boolean | undefined
  /**
   * Undefined makes a markup fail with `markup_cost_missing`.
   */
  readonly markupCost: number | undefined
  /** False when the line has no place for the price. */
  readonly write: (piece: number) => boolean
}

/**
 * Sales lines take a deal price at any time, but the catalogue roles only while they carry a draft
 * of a new product, since that is where those prices are kept.
 */
export function isRoleOfLine(line: CartItem, role: ProductLinePriceRole): boolean {
  switch (line.scene) {
    case 'purchaseReturn':
      return role === 'purchaseCost'
    case 'purchase':
      return (
        role === 'purchaseCost' || (role === 'archiveRetail' && isPurchaseNewProductDraft(line))
      )
    case 'sales':
    case 'salesExchangeOut':
    case 'salesExchangeReturn':
      return (
        role === 'saleDeal' || (role !== 'purchaseCost' && line.salesNewProductDraft !== undefined)
      )
    // Other scenes, such as a transfer, have no role to price.
    default:
      return false
  }
}

/** Of a line without colours and sizes. */
export function priceOfLine(
  line: CartItem,
  role: ProductLinePriceRole,
  dealBasePending: boolean,
): PlanPrice {
  const draft = line.purchaseNewProductDraft ?? line.salesNewProductDraft?.catalogDraft
  const cost = readExplicitPrice(draft?.spuCostPrice)
  // Goods without a cost in a draft are marked up from the price entered on the line.
  const markupCost = cost ?? readExplicitPrice(line.linePricing?.entered)
  const write = (piece: number) => writeLinePrice(line, role, piece)
  if (role === 'archiveRetail') {
    return { base: readExplicitPrice(draft?.spuRetailPrice), markupCost, write }
  }
  if (role === 'catalogCost') return { base: markupCost, markupCost, write }
  // The cost of a new product in a purchase is written to its draft, so a change has to start
  // there and not at the layers of the line.
  if (isPurchaseNewProductDraft(line)) return { base: cost, markupCost, write }
  return { ...dealBase(line.linePricing, dealBasePending), markupCost, write }
}

export function priceOfCell(
  line: CartItem,
  role: ProductLinePriceRole,
  cell: SkuAllocation,
  dealBasePending: boolean,
): PlanPrice {
  const { colorId, sizeId } = cell
  const pricing = (line.purchaseNewProductDraft ?? line.salesNewProductDraft?.catalogDraft)?.pricing
  // Once the draft has cell pricing, that alone decides the cost, and the entered price of the
  // cell is not consulted.
  const cost = pricing ? resolveCellCost(pricing, colorId, sizeId) : readExplicitPrice(cell.entered)
  const price = {
    markupCost: cost,
    write: (piece: number) => writeCellPrice(line, role, cell, piece),
  }
  if (role === 'archiveRetail') {
    const own = readExplicitPrice(cell.archiveRetailPrice)
    return { base: pricing ? resolveCellRetail(pricing, colorId, sizeId) : own, ...price }
  }
  // A deal price lives in the layers of the cell even when the product is new, so `saleDeal`
  // passes the draft by.
  return pricing && role !== 'saleDeal'
    ? { base: cost, ...price }
    : { ...dealBase(cell, dealBasePending), ...price }
}

/**
 * An entered price holds even while the partner's price is pending, because that price only fills
 * the lower `history` layer. Otherwise a pending base stays undefined, so that nothing is reckoned
 * from a figure about to change. With a history of 50 and a catalogue price of 60, the base is 50
 * once nothing is pending.
 */
function dealBase(
  layers: CartLinePricing | undefined,
  isPending: boolean,
): Pick<PlanPrice, 'base' | 'isBasePending'> {
  const entered = readExplicitPrice(layers?.entered)
  if (entered !== undefined) return { base: entered }
  return isPending
    ? { base: undefined, isBasePending: true }
    : { base: resolveActivePrice(layers) ?? undefined }
}

function writeLinePrice(line: CartItem, role: ProductLinePriceRole, value: number): boolean {
  const isRetail = role === 'archiveRetail'
  // This comes before the check of the role: `purchaseCost` of a new product belongs in the draft,
  // while for known goods it is the entered price.
  if (isPurchaseNewProductDraft(line)) {
    const type = isRetail ? 'SET_SPU_RETAIL' : 'SET_SPU_COST'
    reducePurchaseDraftOnCartItem(line, { type, value })
    return true
  }
  if (role === 'saleDeal' || role === 'purchaseCost') {
    applyEnteredPriceToCartLine(line, value)
    return true
  }
  if (isRetail) line.retailPrice = value
  // The retail price has copies on the line, on the sales draft and in its catalogue draft, and
  // they have to change together.
  return changeCatalogDraft(line, isRetail ? { archiveRetailPrice: value } : {}, (draft) => {
    // With cell pricing present, its uniform price changes too and keeps its other field; a draft
    // without pricing stays without.
    const { pricing } = draft
    const field = fieldOf(role)
    return {
      ...draft,
      ...(isRetail
        ? { spuRetailPrice: value, retailManuallyEdited: true }
        : { spuCostPrice: value }),
      pricing: pricing && { ...pricing, uniform: { ...pricing.uniform, [field]: value } },
    }
  })
}

function writeCellPrice(
  line: CartItem,
  role: ProductLinePriceRole,
  { key: allocationKey, colorId, sizeId }: SkuAllocation,
  value: number,
): boolean {
  const isRetail = role === 'archiveRetail'
  if (isPurchaseNewProductDraft(line)) {
    const field = isRetail ? 'archiveRetailPrice' : 'costPrice'
    reducePurchaseDraftOnCartItem(line, {
      type: 'SET_ALLOCATION_PRICE',
      colorId,
      sizeId,
      field,
      value,
    })
    return true
  }
  const { skuState } = line
  if (role === 'saleDeal' || role === 'purchaseCost') {
    line.skuState =
      skuState && applyAllocationUnitPrice({ skuState, allocationKey, unitPrice: value })
    return true
  }
  const pricing = line.salesNewProductDraft?.catalogDraft?.pricing
  // Refused before anything is written, so the cell of the line and the draft can't drift apart.
  if (!pricing?.matrix.allocations[allocationKey]) return false
  // The line's cell carries the retail price as well, whereas a cost is kept in the draft's
  // pricing only.
  if (isRetail && skuState) {
    line.skuState = changeCell(skuState, allocationKey, (cell) => ({
      ...cell,
      archiveRetailPrice: value,
    }))
  }
  const priced = applyCellPrice(pricing, colorId, sizeId, fieldOf(role), value)
  return changeCatalogDraft(line, {}, (draft) => ({ ...draft, pricing: priced }))
}

/**
 * Both writers deal with `saleDeal` and `purchaseCost` before they ask, so `cost` here means the
 * catalogue's cost.
 */
function fieldOf(role: ProductLinePriceRole): MatrixPriceField {
  return role === 'archiveRetail' ? 'archiveRetail' : 'cost'
}

/**
 * Puts `fields` on the sales draft and `change` on the catalogue draft inside it. Both are
 * replaced by copies, so whoever holds the old draft doesn't see it change. Without a catalogue
 * draft the result is false and the draft stays as it was.
 */
function changeCatalogDraft(
  line: CartItem,
  fields: Partial<SalesNewProductDraft>,
  change: (draft: SalesProductCatalogDraft) => SalesProductCatalogDraft,
): boolean {
  const draft = line.salesNewProductDraft
  if (!draft?.catalogDraft) return false
  line.salesNewProductDraft = { ...draft, ...fields, catalogDraft: change(draft.catalogDraft) }
  return true
}
