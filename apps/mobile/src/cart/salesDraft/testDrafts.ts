/** For tests: a line of the sales cart that sells a product which doesn't exist yet. */

import { calculateSkuStateQuantity, createSingleSkuState } from '@corvane/shared/catalog'
import { matrixOf } from '@corvane/shared/catalog/testMatrix'
import type { CartItem } from '../line'
import { pricingStateFromMatrix } from '../purchaseDraft/matrixPricing'
import { lineOf } from '../testLines'
import { finalizeSalesDraftEdit } from './lineEdits'
import type { SalesProductCatalogDraft } from './record'

/**
 * Taken from matrixOf, so the cells given here follow whatever that helper accepts.
 */
type Cells = Parameters<typeof matrixOf>[0]

/**
 * One fixed id for all drafts that don't name another: two calls without an id give two lines of
 * the same product.
 */
export const NEW_PRODUCT = '50000000-0000-4000-8000-0000000000aa'

/** Cells of what is sold and of the opening stock; without any the product has no colours and sizes. */
export function salesDraftLine({
  sold,
  stock = {},
  catalog = {},
  ...fields
}: Partial<CartItem> & {
  readonly sold?: Cells
  readonly stock?: Cells
  readonly catalog?: Partial<SalesProductCatalogDraft>
}): CartItem {
  const productCode = fields.productCode ?? 'K1'
  const productBusinessId = fields.productBusinessId ?? NEW_PRODUCT
  const skuState = sold ? matrixOf(sold) : createSingleSkuState()
  // The defaults step in only for a price left out; a null is passed on, for a product without
  // that price.
  const { spuRetailPrice = 99, spuCostPrice = 40 } = catalog
  // Sold cells enter with 0 and the stock then overrides them. Selling 红/M and 红/L with a stock of
  // 2 for 红/M gives 2 and 0, so each sold cell has its row in the product's grid.
  const grid = matrixOf({ ...(sold && mapToZero(sold)), ...stock })
  const prices = { costPrice: spuCostPrice, retailPrice: spuRetailPrice }
  // The caller's fields are spread last and win over the values set here, just as catalog does
  // inside the draft.
  const line = lineOf({
    productCode,
    productBusinessId,
    isNewProductDraft: true,
    specMode: sold ? 'multi' : 'single',
    skuState,
    quantity: sold ? calculateSkuStateQuantity(skuState) : 1,
    salesNewProductDraft: {
      productBusinessId,
      productCode,
      catalogDraft: {
        spuCostPrice,
        spuRetailPrice,
        retailManuallyEdited: true,
        singleOpeningQuantity: 0,
        pricing: sold ? pricingStateFromMatrix(grid, prices) : null,
        pricingStash: null,
        ...catalog,
      },
    },
    ...fields,
  })
  // A setup that doesn't hold together fails here with a clear message, and not later in the test
  // that uses it.
  const finished = finalizeSalesDraftEdit(line)
  if (!finished) throw new Error('the line contradicts its draft')
  return finished
}

/**
 * Keeps the names of the cells and drops their quantities and prices.
 */
function mapToZero(cells: Cells): Cells {
  return Object.fromEntries(Object.keys(cells).map((name) => [name, 0]))
}
