/** What the catalogue receives when a line that sells a new product is submitted. */

import {
  allCells,
  buildSkuAllocationKey,
  deriveLineUnitPrice,
  matrixPricingToSkuRows,
  resolveActivePrice,
} from '@corvane/shared/catalog'
import {
  isWritableUnitPrice,
  resolveCreateCostPrice,
  type StoredPrice,
} from '@corvane/shared/money'
import { canonicalizeProductCodeIdentity } from '@corvane/shared/recognition'
import { ValidationError } from '@corvane/shared/records'
import { type CartItem, ensureCartSkuState } from '../../cart/line'
import { buildQuickAddIdentifierFields } from '../../cart/purchaseDraft/cartLine'
import { normalizeSalesProductCatalogDraft } from '../../cart/salesDraft/normalise'
import type { SalesNewProductDraft } from '../../cart/salesDraft/record'
import { DEFAULT_COLOR, DEFAULT_SIZE } from '../lineSnapshots'
import { assertDraftSpecReady, describedFields, type ProductCreationInput } from './creationInput'

/**
 * Here the cost is a definite number, whereas the prices collected from the draft may lack one.
 */
export interface SalesDraftCreationInput extends ProductCreationInput {
  readonly costPrice: number
}

/**
 * Unlike the creation input it may have null for a price, as nothing is filled in from the sale.
 */
export interface SalesDraftOpeningStockInput {
  readonly productBusinessId: string
  readonly colorName: string
  readonly sizeName: string
  readonly initialQty: number
  readonly costPrice: number | null
  readonly retailPrice: number | null
}

/**
 * The names are missing for a product that isn't split, and then the creation input goes without
 * them too.
 */
interface SkuPrices {
  readonly colorName?: string | undefined
  readonly sizeName?: string | undefined
  readonly costPrice: StoredPrice
  readonly retailPrice: StoredPrice
}

/** One for each colour and size of the product, whether or not any of it is sold. */
export function buildSalesDraftCreationInputs(
  line: CartItem,
  tenantId: string,
): readonly SalesDraftCreationInput[] {
  // A line that sells a product from the catalogue has no draft and creates nothing.
  const draft = line.salesNewProductDraft
  if (!draft) return []
  const label = `销售新品 ${draft.productCode}`
  const skuState = ensureCartSkuState(line)
  // The check gets the completed SKU state, not the one on the line, and runs before any price is
  // worked out.
  assertDraftSpecReady(label, { ...line, skuState, salesDraft: draft })
  const { specMode } = line
  const product = { ...productFieldsOf(draft), tenantId, specMode }
  const skus = specMode === 'single' ? [pricesOfSingle(line)] : pricesOfCells(line)
  return skus.map(({ costPrice, retailPrice, ...names }) => {
    // One invalid price fails the whole product, so there is never a list with some of its SKUs
    // missing. The cost isn't refused here but goes through `resolveCreateCostPrice`.
    if (!isWritableUnitPrice(retailPrice)) throw new ValidationError(`${label} 的档案售价无效`)
    return { ...product, ...names, costPrice: resolveCreateCostPrice(costPrice), retailPrice }
  })
}

/** Only SKUs that the shop already has pieces of. */
export function buildSalesDraftOpeningStockInputs(
  line: CartItem,
): readonly SalesDraftOpeningStockInput[] {
  const draft = line.salesNewProductDraft
  if (!draft) return []
  const { productBusinessId, productCode } = draft
  const catalogDraft = normalizeSalesProductCatalogDraft(line)
  const { pricing, spuCostPrice: costPrice, spuRetailPrice: retailPrice } = catalogDraft
  // Shaped like a matrix row, so that both kinds of product go through the same filter and mapping
  // below. The default names are spelt out here, although the creation input of a single product
  // has none.
  const single = {
    colorName: DEFAULT_COLOR,
    sizeName: DEFAULT_SIZE,
    inventory: catalogDraft.singleOpeningQuantity,
    costPrice,
    retailPrice,
  }
  // A split product whose draft has no pricing matrix gives no opening stock.
  const cells = pricing ? matrixPricingToSkuRows(pricing, productCode) : []
  // A quantity of 0 or less yields no entry, so the result may be empty even for a new product.
  return (line.specMode === 'single' ? [single] : cells)
    .filter(({ inventory }) => inventory > 0)
    .map(({ inventory: initialQty, colorName, sizeName, ...prices }) => ({
      productBusinessId,
      colorName,
      sizeName,
      initialQty,
      costPrice: prices.costPrice,
      retailPrice: prices.retailPrice,
    }))
}

function productFieldsOf(draft: SalesNewProductDraft) {
  // Pack fields that the draft leaves out become explicit values: not priced by the pack, and null
  // for ratio and unit.
  const { productBusinessId, productCode, isPackPrice, packRatio, packUnitName } = draft
  return {
    ...describedFields(draft),
    identifierFields: buildQuickAddIdentifierFields(canonicalizeProductCodeIdentity(productCode)),
    productBusinessId,
    isPackPrice: isPackPrice ?? false,
    packRatio: packRatio ?? null,
    packUnitName: packUnitName ?? null,
  }
}

/** What the catalogue lacks is taken from the sale. */
function pricesOfSingle(line: CartItem): SkuPrices {
  const { spuCostPrice, spuRetailPrice } = normalizeSalesProductCatalogDraft(line)
  // The sale's unit price steps in only where the draft has no retail price; a 0 in the draft is
  // kept, as `??` passes over null and undefined alone.
  const retailPrice = spuRetailPrice ?? deriveLineUnitPrice(line)
  return { costPrice: spuCostPrice, retailPrice }
}

/**
 * With a pricing matrix its rows set which SKUs there are, sold or not. Without one the line's own
 * cells do, with no cost and with the retail price they carry from the archive.
 */
function pricesOfCells(line: CartItem): readonly SkuPrices[] {
  const { pricing, spuRetailPrice } = normalizeSalesProductCatalogDraft(line)
  // By the same key that is built from colour and size id below, so that a matrix row finds its
  // sold cell.
  const sold = new Map(allCells(line.skuState).map((cell) => [cell.key, cell]))
  const rows = pricing
    ? matrixPricingToSkuRows(pricing, '')
    : [...sold.values()].map((cell) => ({
        ...cell,
        costPrice: null,
        retailPrice: cell.archiveRetailPrice,
      }))
  return rows.map(({ colorId, sizeId, colorName, sizeName, costPrice, retailPrice }) => {
    // A row that isn't among the line's cells finds nothing here and has to get its price from the
    // draft.
    const dealPrice = resolveActivePrice(sold.get(buildSkuAllocationKey(colorId, sizeId)))
    // The most specific price wins: the row's, the product's, then the one it is sold at. With
    // none for the row, 59 for the product and a sale at 50 the result is 59; without the 59 it is
    // 50. If all are missing, 0 goes on to the check in `buildSalesDraftCreationInputs`.
    const retail = retailPrice ?? spuRetailPrice ?? dealPrice ?? 0
    return { colorName, sizeName, costPrice, retailPrice: retail }
  })
}
