/** What the catalogue is to receive when a line of the sales cart sells a product that doesn't exist yet. */

import type { MatrixPricingState, SkuState } from '@corvane/shared/catalog'
import type { MediaReference } from '@corvane/shared/records'

/** The quantities sold and their prices stay on the cart line. */
export interface SalesNewProductDraft {
  readonly productBusinessId: string
  readonly productCode: string
  /** Missing in a draft stored by an early version. */
  readonly catalogDraft?: SalesProductCatalogDraft | undefined
  readonly categoryId?: string | undefined
  readonly barcode?: string | undefined
  readonly description?: string | undefined
  /** One picture at most. */
  readonly images?: readonly MediaReference[] | undefined
  readonly isPackPrice?: boolean | undefined
  readonly packRatio?: number | null | undefined
  readonly packUnitName?: string | null | undefined
  /** The three below come from early versions, which kept no catalogue draft. */
  readonly archiveRetailPrice?: number | null | undefined
  readonly matrixStash?: SkuState | undefined
  readonly singleQuantityStash?: number | undefined
}

export interface SalesProductCatalogDraft {
  readonly spuCostPrice: number | null
  readonly spuRetailPrice: number | null
  readonly retailManuallyEdited: boolean
  readonly singleOpeningQuantity: number
  /** While the product is kept by colour and size; the quantity of a cell is its opening stock. */
  readonly pricing: MatrixPricingState | null
  readonly pricingStash: MatrixPricingState | null
}
