/** Why a product can't be changed, with a code for those who offer the user a way out. */

import type { SYSTEM_SEED_PROTECTED_ERROR_CODE } from '@corvane/shared/catalog'
import { UserFacingError } from '@corvane/shared/records'

export type ProductRefusalCode =
  | 'INVENTORY_NOT_ZERO'
  | 'PRODUCT_ALREADY_HAS_IMAGE'
  | 'PRODUCT_CODE_EXISTS'
  | 'PRODUCT_NOT_FOUND'
  | typeof SYSTEM_SEED_PROTECTED_ERROR_CODE
  | 'MISSING_PRODUCT_DELETE_PERMISSION'
  | 'MISSING_SHOP_INVENTORY_CHECK_PERMISSION'

export class ProductRefusal extends UserFacingError {
  override name = 'ProductRefusal'

  constructor(
    readonly code: ProductRefusalCode,
    message: string,
  ) {
    super(message)
  }
}

export interface Refusal {
  readonly code: ProductRefusalCode | 'INVALID_PRODUCT'
  readonly message: string
}

/** What the user can mend is an answer; everything else goes on as the error that it is. */
export function productRefusalOf(error: unknown): Refusal {
  if (!(error instanceof UserFacingError) || error.userMessage === '') throw error
  const code = error instanceof ProductRefusal ? error.code : 'INVALID_PRODUCT'
  return { code, message: error.userMessage }
}
