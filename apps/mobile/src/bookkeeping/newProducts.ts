/** Products that a sale or purchase creates on its way, because the catalogue doesn't have them yet. */

import { canonicalizeProductCodeIdentity } from '@corvane/shared/recognition'
import type { CartItem } from '../cart/line'
import {
  buildQuickAddIdentifierFields,
  resolveDraftDealQuotedPrice,
} from '../cart/purchaseDraft/cartLine'
import { resolveDraftProductRetailPrice } from '../cart/purchaseDraft/submission'
import { normalizeSalesProductCatalogDraft } from '../cart/salesDraft/normalise'
import { assertCanWriteSyncTable } from '../services/rights/writeOptions'
import { DEFAULT_COLOR, DEFAULT_SIZE } from './lineSnapshots'
import type { NewProduct } from './product/creation'
import { newProductsOf } from './product/creationInput'
import { buildNewProductDraftCreationInputs } from './product/purchaseDraftCreation'
import {
  buildSalesDraftCreationInputs,
  buildSalesDraftOpeningStockInputs,
} from './product/salesDraftCreation'

/**
 * The permissions come along with the items because the right to create products is checked here,
 * once it is known whether there are any.
 */
interface Submission {
  readonly tenantId: string
  readonly permissions: readonly string[]
  readonly items: readonly CartItem[]
}

/** With the pieces that the shop already had of them. */
export function newProductsSold(sale: Submission): readonly NewProduct[] {
  const products = sale.items.flatMap((line) => {
    const { salesNewProductDraft: draft, productCode, quantity } = line
    if (!draft) return []
    const stock = buildSalesDraftOpeningStockInputs(line)
    // Each input takes its cost price as unitPrice and the quantity of the whole line, whatever
    // its colour and size. The pieces that the shop already had are kept apart, as initialQty of
    // the SKUs below.
    const inputs = buildSalesDraftCreationInputs(line, sale.tenantId).map((sku) => {
      return { ...sku, unitPrice: sku.costPrice, quantity }
    })
    const skus = inputs.map(({ colorName, sizeName, costPrice, retailPrice }) => {
      // An input may lack a colour or size, so the defaults stand in before the names are
      // compared. Without a match initialQty stays undefined.
      const opening = stock.find(
        (sku) =>
          sku.colorName === (colorName ?? DEFAULT_COLOR) &&
          sku.sizeName === (sizeName ?? DEFAULT_SIZE),
      )
      return { colorName, sizeName, costPrice, retailPrice, initialQty: opening?.initialQty }
    })
    const { spuCostPrice, spuRetailPrice } = normalizeSalesProductCatalogDraft(line)
    // Without a price for the whole product, the dearest SKU sets it: 80 and 95 give 95. A price
    // of 0 is kept.
    const retailPrice = spuRetailPrice ?? Math.max(...skus.map((sku) => sku.retailPrice))
    const prices = { costPrice: spuCostPrice, retailPrice }
    return newProductsOf(productCode, prices, inputs, skus)
  })
  // Throws before anything is returned, so the caller gets no products to prepare when the right
  // is missing.
  assertMayCreate(sale, products)
  return products
}

/** Their stock comes with the purchase, and they know who supplies them. */
export function newProductsBought(
  purchase: Submission & { readonly supplierId: string },
): readonly NewProduct[] {
  const { supplierId, tenantId } = purchase
  const products = purchase.items.flatMap((line) => {
    const { isNewProductDraft, purchaseNewProductDraft: draft, productCode } = line
    // Both are needed: a draft left on a line that isn't marked as new creates nothing.
    if (isNewProductDraft !== true || !draft) return []
    // What the line already has goes first; otherwise the fields are built from its product code.
    const identifierFields = line.identifierFields ?? buildQuickAddIdentifierFields(productCode)
    const inputs = buildNewProductDraftCreationInputs(line, { identifierFields, tenantId })
    // In a purchase the unit price of an input is what the goods cost, hence the new name.
    const skus = inputs.map(({ colorName, sizeName, unitPrice: costPrice, retailPrice }) => {
      return { colorName, sizeName, costPrice, retailPrice }
    })
    const costPrice = resolveDraftDealQuotedPrice(draft)
    const prices = { costPrice, retailPrice: resolveDraftProductRetailPrice(line) }
    // Only the supplier's price falls back to the dearest SKU: with costs of 30 and 35 and no deal
    // price it is 35, while the product's own cost price stays open.
    const supplierPrice = costPrice ?? Math.max(...skus.map((sku) => sku.costPrice))
    const { isPackPrice, packRatio, packUnitName } = line
    const supplier = { supplierId, supplierPrice, isPackPrice, packRatio, packUnitName }
    // One line may yield several products, and all of them get the same supplier with the line's
    // pack terms.
    return newProductsOf(productCode, prices, inputs, skus).map((product) => ({
      ...product,
      suppliers: [supplier],
    }))
  })
  assertMayCreate(purchase, products)
  return products
}

/** The document names a new product as the catalogue will. */
export function withStoredProductCode(line: CartItem): CartItem {
  // Goods that the catalogue already has keep their code untouched, and the same object is
  // returned.
  if (line.isNewProductDraft !== true) return line
  const productCode = canonicalizeProductCodeIdentity(line.productCode)
  const draft = line.salesNewProductDraft
  // The line and its sales draft get the same code, so products built from either agree. A line
  // without such a draft stays without one, and the line passed in isn't changed.
  return { ...line, productCode, salesNewProductDraft: draft && { ...draft, productCode } }
}

function assertMayCreate({ permissions }: Submission, products: readonly NewProduct[]): void {
  // A sale or purchase without new products needs no right to create them, so staff without it can
  // still submit ordinary goods.
  if (products.length === 0) return
  assertCanWriteSyncTable(permissions, { table: 'products', label: '新增商品' })
}
