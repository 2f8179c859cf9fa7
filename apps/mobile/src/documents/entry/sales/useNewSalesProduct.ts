import { canCreateSalesProductDraft } from '@corvane/shared/records'
import { useFocusEffect } from '@react-navigation/native'
import { useCallback, useMemo } from 'react'
import type { CartItem } from '../../../cart/line'
import { useAddProductAction } from '../../../cart/ui/entry/useAddProductAction'
import { cartActionsOf } from '../../../cart/ui/stores/cartActions'
import { usePermissionCheck } from '../../../services/rights/rights'
import { showOfflineCatalogWriteAlert } from '../../../ui/alerts/showOfflineCatalogWriteAlert'
import { useMainNavigation } from '../../../ui/navigation/useMainNavigation'
import { useSalesProductDraftHandoff } from './useSalesProductDraftHandoff'

/**
 * The ways to sell what the catalogue doesn't have yet. With the rights to stock it, the sale itself creates the
 * product; otherwise the product is created first.
 */
export function useNewSalesProduct(onAdded: (index: number) => void) {
  const navigation = useMainNavigation()
  const canDraft = canCreateSalesProductDraft(usePermissionCheck().permissions)
  const { canCreateProduct, createBlocked, addProduct } = useAddProductAction()
  const drafts = useSalesProductDraftHandoff({
    navigation,
    cartActions: cartActionsOf('sales'),
    onAdded,
  })
  useFocusEffect(useCallback(() => drafts.consumeOutboundDraft(), [drafts]))
  return useMemo(
    () => ({
      isAllowed: canDraft || canCreateProduct,
      isBlocked: createBlocked,
      isPossible: canDraft && !createBlocked,
      edit: (line: CartItem) => drafts.openEditProductDraft(line),
      add: (code?: string) => {
        if (createBlocked) showOfflineCatalogWriteAlert()
        else if (canDraft) drafts.openAddProductDraft(code)
        else addProduct({ ...(code && { initialProductCode: code }), returnToCartScene: 'sales' })
      },
    }),
    [canDraft, canCreateProduct, createBlocked, addProduct, drafts],
  )
}
