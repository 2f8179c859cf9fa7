/** Settles before a purchase is written what it may change in the catalogue. */

import { BusinessValidationError, type PurchasePricingConfig } from '@corvane/shared/records'
import type { CartItem } from '../cart/line'
import { inspectPurchaseDraftSubmission } from '../cart/purchaseDraft/submission'
import { hasSyncWritePermission } from '../services/rights/writeOptions'

/**
 * A purchase can go ahead with the writeback switched off; the reason then tells why the catalogue
 * stays as it is.
 */
export interface PurchaseCreateIntent {
  readonly pricingConfig: PurchasePricingConfig | null
  /** Whether what was paid becomes what the goods cost. */
  readonly writebackEnabled: boolean
  /**
   * Null exactly when writebackEnabled is true.
   */
  readonly writebackDisabledReason:
    | 'missing_pricing_config'
    | 'missing_products_update_permission'
    | null
  readonly draftItemCount: number
}

export interface PurchaseToCreate {
  readonly purchasePricingConfig?: PurchasePricingConfig | null | undefined
  readonly items: readonly CartItem[]
}

/** Fails with the first new product that isn't finished. */
export function buildPurchaseCreateIntent(
  { purchasePricingConfig: pricingConfig = null, items }: PurchaseToCreate,
  permissions: readonly string[],
): PurchaseCreateIntent {
  const writebackEnabled = shouldRunPurchaseMasterDataWriteback(permissions, pricingConfig)
  const drafts = items.filter(({ isNewProductDraft }) => isNewProductDraft === true)
  // The configuration is compulsory only with new products in the cart. Other purchases go on
  // without it and merely lose the writeback.
  if (drafts.length > 0 && !pricingConfig) {
    throw new BusinessValidationError('[PurchaseCreateIntent] 进货新品建档缺少定价配置')
  }
  // Runs in cart order and stops at the first failure, so the user sees one message at a time.
  for (const draft of drafts) if (draft.productBusinessId) assertFinished(draft)
  // If both the configuration and the right are missing, the configuration is named. The value is
  // used only when the writeback is off.
  const missing = pricingConfig ? 'missing_products_update_permission' : 'missing_pricing_config'
  return {
    pricingConfig,
    writebackEnabled,
    writebackDisabledReason: writebackEnabled ? null : missing,
    draftItemCount: drafts.length,
  }
}

/**
 * Needs both a configuration and the right to update products; without a configuration the right
 * isn't even looked up.
 */
export function shouldRunPurchaseMasterDataWriteback(
  permissions: readonly string[],
  config: PurchasePricingConfig | null | undefined,
): boolean {
  return (
    Boolean(config) &&
    hasSyncWritePermission(permissions, { table: 'products', operation: 'update' })
  )
}

function assertFinished(draft: CartItem): void {
  const inspection = inspectPurchaseDraftSubmission(draft)
  if (inspection.ok) return
  // The product code makes the message readable; the id steps in if the code is empty.
  const label = `「${draft.productCode || draft.productBusinessId}」`
  // Only these codes have wording of their own. Any other falls through to the general message,
  // which asks the user to add the product again.
  const reasons: Readonly<Partial<Record<typeof inspection.code, string>>> = {
    retail_required: '售价无效',
    matrix_missing: '规格尚未完成，请补充规格',
    matrix_empty: '规格尚未完成，请补充规格',
  }
  const reason = reasons[inspection.code] ?? '草稿数据不完整，请重新添加商品'
  throw new BusinessValidationError(label + reason)
}
