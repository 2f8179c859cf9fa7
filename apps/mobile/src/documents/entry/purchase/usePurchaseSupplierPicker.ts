import { useCallback } from 'react'
import { useMainNavigation } from '../../../ui/navigation/useMainNavigation'
import { useSelectorPicks } from '../frame/useSelectorPicks'
import { choosePurchaseSupplier, purchaseCheckout } from './checkout'

/** Opens the picker of suppliers, and takes up who was picked. */
export function usePurchaseSupplierPicker(): () => void {
  const navigation = useMainNavigation()
  useSelectorPicks('Purchase', (pick) => {
    if ('supplier' in pick && pick.supplier) choosePurchaseSupplier(pick.supplier)
  })
  return useCallback(() => {
    const { selectedSupplier } = purchaseCheckout.read()
    navigation.navigate('SupplierSelect', { returnTo: 'Purchase', selectedSupplier })
  }, [navigation])
}
