/** What the product form is opened for: a product of the catalogue, or a new one on a line of a cart. */

import {
  PRODUCT_FORM_EDIT_CAPABILITIES,
  type ProductFormEditCapabilities,
  type ProductFormMode,
} from '@corvane/shared/ai'
import type { CartScene } from '../../cart/scenes'
import type { MatrixHost } from '../../cart/ui/matrix/policy'

export interface ProductFormModeProfile extends ProductFormEditCapabilities {
  readonly mode: ProductFormMode
  readonly isCartDraft: boolean
  readonly isPurchaseDraft: boolean
  readonly isSalesDraft: boolean
  readonly pricingSectionTitle: string
  readonly saveLabel?: string | undefined
}

const PROFILES: Readonly<Record<ProductFormMode, ProductFormModeProfile>> = {
  standalone: profileOf('standalone', { pricingSectionTitle: '规格与价格' }),
  'purchase-draft': profileOf('purchase-draft', {
    pricingSectionTitle: '规格与进货价',
    saveLabel: '保存并返回进货单',
  }),
  'sales-draft': profileOf('sales-draft', {
    pricingSectionTitle: '规格、价格与期初库存',
    saveLabel: '保存并返回销售单',
  }),
}

export function productFormModeProfile(mode: ProductFormMode): ProductFormModeProfile {
  return PROFILES[mode]
}

export function productFormSubmitLabel(
  { mode, saveLabel }: ProductFormModeProfile,
  {
    isSaving,
    isEditing,
    returnToCartScene,
  }: {
    readonly isSaving: boolean
    readonly isEditing: boolean
    readonly returnToCartScene?: CartScene | undefined
  },
): string {
  if (isSaving) return '正在保存...'
  const isForExchange =
    returnToCartScene === 'salesExchangeReturn' || returnToCartScene === 'salesExchangeOut'
  if (mode === 'standalone' && !isEditing && isForExchange) return '保存并返回'
  return saveLabel ?? (isEditing ? '保存修改' : '创建商品')
}

/** Which columns the colours and sizes have. */
export function productFormMatrixHost(
  { inventoryMode }: ProductFormModeProfile,
  isEditing: boolean,
): MatrixHost {
  if (isEditing) return 'archive-edit'
  return inventoryMode === 'none' ? 'purchase-product-editor' : 'catalog-create'
}

function profileOf(
  mode: ProductFormMode,
  texts: Pick<ProductFormModeProfile, 'pricingSectionTitle' | 'saveLabel'>,
): ProductFormModeProfile {
  return {
    mode,
    isCartDraft: mode !== 'standalone',
    isPurchaseDraft: mode === 'purchase-draft',
    isSalesDraft: mode === 'sales-draft',
    ...PRODUCT_FORM_EDIT_CAPABILITIES[mode],
    ...texts,
  }
}
