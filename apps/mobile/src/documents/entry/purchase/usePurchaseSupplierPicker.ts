import { useCallback } from 'react'
import { useMainNavigation } from '../../../ui/navigation/useMainNavigation'
import { useSelectionResultConsumer } from '../../detail/settle/useSelectionResultConsumer'
import { choosePurchaseSupplier, purchaseCheckout } from './checkout'

/** Opens the picker of suppliers, and takes up who was picked. */
export function usePurchaseSupplierPicker(): () => void {
  const navigation = useMainNavigation()
  useSelectionResultConsumer({
    route: 'Purchase',
    handlers: { supplier: ({ supplier }) => supplier && choosePurchaseSupplier(supplier) },
  })
  return useCallback(() => {
    const { selectedSupplier } = purchaseCheckout.read()
    navigation.navigate('SupplierSelect', { returnTo: 'Purchase', selectedSupplier })
  }, [navigation])
}
