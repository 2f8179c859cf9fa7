import type { MatrixPricingState, PackFields } from '@corvane/shared/catalog'
import type { EditedSkus } from './editedSkus'
import type { ProductFormValues } from './schema'

/** All that somebody has typed into the product form. */
export interface TypedProduct {
  readonly values: ProductFormValues
  readonly retailManuallyEdited: boolean
  readonly pack: PackFields
  readonly pricing: MatrixPricingState
  readonly skus: EditedSkus
}
