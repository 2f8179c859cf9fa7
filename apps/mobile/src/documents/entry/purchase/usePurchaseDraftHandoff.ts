import { useCallback, useRef } from 'react'
import type { CartItem } from '../../../cart/line'
import { logPurchaseDraftStage, snapshotCartItem } from '../../../cart/purchaseDraft/flowLog'
import { cartActionsOf } from '../../../cart/ui/stores/cartActions'
import { getCartSceneItems } from '../../../cart/ui/stores/cartStore'
import { showAlert } from '../../../platform/alert'
import { useLatestRef } from '../../../services/tasks/useLatestRef'
import type { Routes } from '../../../ui/navigation/routes'
import { useMainNavigation } from '../../../ui/navigation/useMainNavigation'
import { useRefreshOnFocus } from '../../../ui/services/useRefreshOnFocus'
import { consumeOutboundDraft } from './draftHandoff'
import { resolvePurchaseSupplierIdFromScene } from './supplier'

/** Opens the product form for new products of the purchase, and takes them up when it has closed. */
export function usePurchaseDraftHandoff({
  supplierId: headerSupplierId,
  onAdded,
}: {
  readonly supplierId: string | undefined
  readonly onAdded: (index: number) => void
}) {
  const navigation = useMainNavigation()
  const latest = useLatestRef({ headerSupplierId, onAdded })
  // A draft that was refused would otherwise be refused again at every return to the screen.
  const wasFormOpened = useRef(false)
  useRefreshOnFocus(() => {
    if (!wasFormOpened.current) return
    wasFormOpened.current = false
    const { addNewProductDraftToCart } = cartActionsOf('purchase')
    const { onAdded: scrollTo } = latest.current
    consumeOutboundDraft({ addNewProductDraftToCart, onAdded: scrollTo, alertFn: showAlert })
  })

  /** False when nobody is known to buy from. */
  const openForm = useCallback(
    (cartItem: CartItem | undefined, form: Routes['ProductCreateEdit']) => {
      const supplierId = resolvePurchaseSupplierIdFromScene({
        headerSupplierId: latest.current.headerSupplierId,
        cartItem,
        cartItems: getCartSceneItems('purchase'),
      })
      if (!supplierId) {
        void showAlert({ title: '提示', message: '请先选择供应商' })
        return false
      }
      wasFormOpened.current = true
      navigation.navigate('ProductCreateEdit', { mode: 'purchase-draft', supplierId, ...form })
      return true
    },
    [navigation, latest],
  )
  const openAddProductDraft = useCallback(
    (initialCode = '') => {
      const initialProductCode = initialCode.trim()
      openForm(undefined, initialProductCode ? { initialProductCode } : undefined)
    },
    [openForm],
  )
  const openEditProductDraft = useCallback(
    (line: CartItem) => {
      const { id: cartItemId, productCode: initialProductCode } = line
      if (!openForm(line, { cartItemId, initialProductCode })) return
      const message = 'navigate to ProductCreateEdit for cart draft'
      logPurchaseDraftStage('OPEN_EDIT', message, { cartItem: snapshotCartItem(line) })
    },
    [openForm],
  )
  return { openAddProductDraft, openEditProductDraft }
}
