/** What the product form opens with: nothing, a stored product, or the new product of a line in a cart. */

import { generateId, type MatrixPricingState, type PackFields } from '@corvane/shared/catalog'
import { purchaseDraftFromCartItem } from '../../cart/purchaseDraft/cartLine'
import { getPurchaseDraftCartPort } from '../../cart/purchaseDraft/cartPort'
import {
  createEmptyPurchaseProductDraft,
  type PurchaseProductDraft,
} from '../../cart/purchaseDraft/draft'
import { logPurchaseDraftStage, snapshotPurchaseDraft } from '../../cart/purchaseDraft/flowLog'
import { projectPurchaseDraftToForm } from '../../cart/purchaseDraft/form'
import {
  type ProductEditorDraft,
  salesCartItemToProductEditorDraft,
} from '../../cart/salesDraft/editor'
import { getCartSceneItems } from '../../cart/ui/stores/cartStore'
import { buildCreateDefaultValues, type ProductCreateParams } from './defaults'
import type { ProductFormValues } from './schema'
import type { StoredProduct } from './storedProduct'
import type { TypedProduct } from './typedProduct'

/** What is saved in the end. */
export type ProductFormTarget =
  | { readonly kind: 'new'; readonly productBusinessId: string }
  | { readonly kind: 'stored'; readonly product: StoredProduct }
  | { readonly kind: 'purchase-draft'; readonly draft: PurchaseProductDraft }
  | { readonly kind: 'sales-draft'; readonly draft: ProductEditorDraft }

export interface ProductFormStart {
  readonly target: ProductFormTarget
  readonly values: ProductFormValues
  readonly retailManuallyEdited: boolean
  readonly pack?: PackFields | undefined
  readonly pricing?: MatrixPricingState | undefined
  /** What was in the form when the application ended. */
  readonly typed?: TypedProduct | undefined
}

export function startOfStoredProduct(product: StoredProduct): ProductFormStart {
  const { values, pack } = product
  return { target: { kind: 'stored', product }, values, pack, retailManuallyEdited: true }
}

export function startOfNewProduct(params: ProductCreateParams = {}): ProductFormStart {
  const defaults = buildCreateDefaultValues(params)
  if (params.mode === 'purchase-draft') {
    const draft = resolveInitialPurchaseDraft(params)
    return startOfDraft({ kind: 'purchase-draft', draft }, defaults)
  }
  if (params.mode === 'sales-draft') {
    return startOfDraft({ kind: 'sales-draft', draft: initialSalesDraft(params) }, defaults)
  }
  return {
    target: { kind: 'new', productBusinessId: generateId() },
    values: { ...defaults, specMode: 'single', images: [], singleQuantity: 0 },
    retailManuallyEdited: defaults.retailPrice !== null && params.initialRetailPrice !== undefined,
  }
}

/** A line that has gone meanwhile gives a new draft. */
function resolveInitialPurchaseDraft({
  cartItemId,
  supplierId,
  initialProductCode = '',
}: Pick<
  ProductCreateParams,
  'cartItemId' | 'supplierId' | 'initialProductCode'
>): PurchaseProductDraft {
  const line = cartItemId && getPurchaseDraftCartPort().getPurchaseItem(cartItemId)
  if (line) {
    const draft = purchaseDraftFromCartItem(line, supplierId)
    const context = { cartItemId, draft: snapshotPurchaseDraft(draft) }
    logPurchaseDraftStage('SESSION_INIT', 'reopen — load draft from cart', context)
    return draft
  }
  if (cartItemId) {
    const message = 'reopen — cart item missing, create empty draft'
    logPurchaseDraftStage('SESSION_INIT', message, { cartItemId })
  }
  const draft = createEmptyPurchaseProductDraft({
    productBusinessId: generateId(),
    productCode: initialProductCode,
    supplierId,
  })
  const context = { cartItemId, draft: snapshotPurchaseDraft(draft) }
  logPurchaseDraftStage('SESSION_INIT', 'new draft session', context)
  // How many are bought is typed on the line.
  return { ...draft, lineQuantity: 0 }
}

function initialSalesDraft({
  cartItemId,
  initialProductCode = '',
}: ProductCreateParams): ProductEditorDraft {
  const line = getCartSceneItems('sales').find(({ id }) => id === cartItemId)
  const draft = line && salesCartItemToProductEditorDraft(line)
  if (draft) return draft
  const empty = createEmptyPurchaseProductDraft({
    productBusinessId: generateId(),
    productCode: initialProductCode,
  })
  // What is sold first needn't have been there before.
  return { ...empty, lineQuantity: 0 }
}

function startOfDraft(
  target: Extract<ProductFormTarget, { readonly draft: ProductEditorDraft }>,
  defaults: ReturnType<typeof buildCreateDefaultValues>,
): ProductFormStart {
  const projection = projectPurchaseDraftToForm(target.draft)
  const { formValues, specMode, pricing, images, singleQty, packHydration } = projection
  return {
    target,
    values: {
      ...defaults,
      ...formValues,
      code: formValues.code || defaults.code,
      categoryId: formValues.categoryId ?? defaults.categoryId,
      barcode: formValues.barcode ?? defaults.barcode,
      description: formValues.description ?? defaults.description,
      costPrice: formValues.costPrice ?? defaults.costPrice,
      retailPrice: formValues.retailPrice ?? defaults.retailPrice,
      specMode,
      images,
      singleQuantity: singleQty,
    },
    pack: packHydration,
    pricing: pricing ?? undefined,
    retailManuallyEdited: projection.retailManuallyEdited,
  }
}
