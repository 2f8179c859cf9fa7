import { useFocusEffect } from '@react-navigation/native'
import { useCallback, useRef } from 'react'
import { getCartSceneItems } from '../../../cart/ui/stores/cartStore'
import { useOcrPurchase } from '../../../ocr/slip/useOcrPurchase'
import { useLatestRef } from '../../../services/tasks/useLatestRef'
import { showToast } from '../../../services/toastStore'
import { findNewSceneItemIndex } from '../../../ui/lists/newItemIndex'
import { useMainNavigation } from '../../../ui/navigation/useMainNavigation'
import { purchaseCheckout } from './checkout'

interface SlipPurchase {
  readonly openSupplierPicker: () => void
  readonly scrollToNewItem: (index: number) => void
}

/** Buys what a photographed slip lists. A slip is somebody's: who has sent it is asked for first. */
export function useSlipPurchase({ openSupplierPicker, scrollToNewItem }: SlipPurchase) {
  const navigation = useMainNavigation()
  const { progress, photographSlip } = useOcrPurchase()
  const linesBefore = useRef<readonly string[]>(undefined)
  const buySlip = useLatestRef(async () => {
    const { selectedSupplier } = purchaseCheckout.read()
    if (!selectedSupplier) {
      showToast('请先选择供应商，再拍进货单')
      openSupplierPicker()
    } else if (await photographSlip(selectedSupplier)) {
      linesBefore.current = readLineIds()
      navigation.navigate('PurchaseOcrConfirm')
    }
  })
  const photograph = useCallback(() => void buySlip.current(), [buySlip])
  useFocusEffect(
    useCallback(() => {
      const before = linesBefore.current
      linesBefore.current = undefined
      const index = before ? findNewSceneItemIndex(before, readLineIds()) : -1
      if (index >= 0) scrollToNewItem(index)
    }, [scrollToNewItem]),
  )
  return { progress, photograph }
}

function readLineIds(): readonly string[] {
  return getCartSceneItems('purchase').map(({ id }) => id)
}
