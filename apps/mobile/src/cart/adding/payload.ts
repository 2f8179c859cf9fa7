/** A product on its way into a cart: the fields of a line that is still to be made or found. */

import type {
  MarkupSetting,
  MatrixSkuState,
  PartnerQuoteLookup,
  SkuBreakdown,
  SkuState,
  SpecQuantityPlan,
} from '@corvane/shared/catalog'
import type { CartItem } from '../line'
import type { ProductPack } from '../packs'
import type { PricedProduct } from './searchPrices'

type LineFields = Omit<CartItem, 'id' | 'scene'>

export type SearchPayload = { [Field in keyof LineFields]?: LineFields[Field] | undefined } & Pick<
  CartItem,
  'productBusinessId' | 'productCode' | 'specMode'
>

/** A product as the search found it. */
export interface ProductSearchRow
  extends PricedProduct,
    Pick<CartItem, 'productBusinessId' | 'productCode' | 'imageUrl' | 'imageMediaRef'> {
  /** Its default SKU. */
  readonly skuId?: string | undefined
  readonly inventory?: number | undefined
}

export interface SearchPayloadContext extends ProductPack {
  readonly product: ProductSearchRow
  readonly specMode: CartItem['specMode']
  /** What the user said, typed or copied, per piece. */
  readonly enteredUnitPrice?: number | undefined
  readonly supplierId?: string | undefined
  readonly supplierName?: string | undefined
  readonly skuBusinessId?: string | undefined
  readonly refinementColorName?: string | undefined
  readonly refinementSizeName?: string | undefined
  /** In pieces. */
  readonly requestedQuantity?: number | undefined
  readonly hintMatchPolicy?: string | undefined
  readonly preset?: PresetSkus | undefined
  readonly partnerHistory?: PartnerQuoteLookup | undefined
  readonly isPackPrice?: boolean | undefined
  readonly imageUrl?: CartItem['imageUrl']
  readonly imageMediaRef?: CartItem['imageMediaRef']
}

/** What the caller has found out about the SKUs already. */
export interface PresetSkus {
  readonly skuState?: SkuState | undefined
  readonly skuBreakdown?: SkuBreakdown | undefined
  readonly defaultSkuBusinessId?: string | undefined
  readonly lockedColorIds?: readonly string[] | undefined
  readonly lockedSizeIds?: readonly string[] | undefined
}

/** What is done with the product is said by the fields below; the others become the line. */
export interface CartAddPayload extends SearchPayload {
  /** The one line that may take the product. */
  readonly targetItemId?: string | undefined
  /** Adds exactly the quantity of the payload to goods without colours: none for a placeholder. */
  readonly quantityMode?: 'increment' | 'placeholder' | undefined
  /** Cells to add, with their prices. */
  readonly plannedMatrix?: PlannedMatrixCommand | undefined
  /** The cells couldn't be told: the line is only opened. */
  readonly unresolvedMatrixFallback?: boolean | undefined
  /** What was counted; for a new line only. */
  readonly initialQuantityPlan?: SpecQuantityPlan | undefined
  readonly countsFromZero?: CartItem['countsFromZero']
  /** Needed to draft a new product. */
  readonly purchasePricingConfig?: MarkupSetting | undefined
}

export interface PlannedMatrixCommand {
  readonly quantityMode: 'increment'
  readonly totalQuantity: number
  readonly skuState: MatrixSkuState
  /** Cells whose price in the plan replaces that of the line. */
  readonly explicitPriceKeys: readonly string[]
  readonly explicitArchivePriceKeys?: readonly string[] | undefined
}
