/** What a new product starts with. Its retail price follows the cost until the user types one. */

import { mapPriceInDisplayDenomination, resolveProductIdentity } from '@corvane/shared/catalog'
import { isWritableUnitPrice, type StoredPrice } from '@corvane/shared/money'
import type { SupplierLinkInput } from '../../bookkeeping/product/supplierLinks'
import { usePurchasePricingConfigStore } from '../../services/settings/purchasePricing'
import type { Routes } from '../../ui/navigation/routes'

export type ProductCreateParams = NonNullable<Routes['ProductCreateEdit']>

export interface CreateDefaultValues {
  readonly code: string
  readonly status: 'active' | 'inactive'
  readonly retailPrice: number | null
  readonly costPrice: number | null
  readonly barcode: string
  readonly description: string
  readonly categoryId?: string | undefined
  readonly suppliers: readonly ProductSupplierInput[]
}

/** Somebody who supplies the product, and at what price. */
export interface ProductSupplierInput extends SupplierLinkInput {
  readonly isDefault: boolean
}

type SuggestRetail = (cost: number) => number

export function buildCreateDefaultValues(params: ProductCreateParams = {}): CreateDefaultValues {
  const { initialCostPrice, initialRetailPrice, initialSupplierMappings = [] } = params
  return {
    code: codeOf(params),
    status: params.initialStatus === 'inactive' ? 'inactive' : 'active',
    retailPrice: resolveCreateFormRetailPrice({
      initialRetailPrice,
      initialCostPrice,
      calculateSuggested: suggestRetailFromCost,
    }),
    costPrice: initialCostPrice ?? null,
    barcode: params.initialBarcode ?? '',
    description: params.initialDescription ?? '',
    categoryId: params.initialCategoryId,
    suppliers: initialSupplierMappings.map((mapping) => ({ ...mapping, isDefault: false })),
  }
}

export function suggestRetailFromCost(cost: number, displayRatio?: number | null): number {
  const { calculateSuggestedRetailPrice } = usePurchasePricingConfigStore.getState()
  return mapPriceInDisplayDenomination(cost, displayRatio, calculateSuggestedRetailPrice)
}

function resolveCreateFormRetailPrice({
  initialRetailPrice,
  initialCostPrice,
  calculateSuggested,
}: {
  readonly initialRetailPrice?: StoredPrice
  readonly initialCostPrice?: StoredPrice
  readonly calculateSuggested: SuggestRetail
}): number | null {
  return isWritableUnitPrice(initialRetailPrice)
    ? initialRetailPrice
    : retailPriceFromCostPrice(initialCostPrice, calculateSuggested)
}

function retailPriceFromCostPrice(
  cost: StoredPrice,
  calculateSuggested: SuggestRetail,
): number | null {
  return cost && cost > 0 ? calculateSuggested(cost) : null
}

/** An emptied field is no price of the user's own: the next cost fills it again. */
export function isRetailManuallyEditedInput(text: string, price: StoredPrice): boolean {
  return text.trim() !== '' && isWritableUnitPrice(price)
}

/** The new retail price, null to empty it; undefined leaves the field as it is. */
export function syncRetailPriceFromCost({
  isEditing,
  retailManuallyEdited,
  costPrice,
  calculateSuggested,
}: {
  readonly isEditing: boolean
  readonly retailManuallyEdited: boolean
  readonly costPrice: StoredPrice
  readonly calculateSuggested: SuggestRetail
}): number | null | undefined {
  if (isEditing || retailManuallyEdited) return undefined
  return retailPriceFromCostPrice(costPrice, calculateSuggested)
}

function codeOf({
  initialProductCode,
  initialPrimarySegment,
  initialSecondarySegment,
}: ProductCreateParams): string {
  const code = initialProductCode?.trim()
  if (code) return code
  if (!initialPrimarySegment && !initialSecondarySegment) return ''
  return resolveProductIdentity({
    primarySegment: initialPrimarySegment ?? '',
    secondarySegment: initialSecondarySegment ?? '',
  }).code
}
