import { useFocusEffect } from '@react-navigation/native'
import { useCallback } from 'react'
import { consumeSelectorResults } from '../../../services/selectorResults'
import { useMainNavigation } from '../../../ui/navigation/useMainNavigation'
import { choosePurchaseSupplier, purchaseCheckout } from './checkout'

/** Opens the picker of suppliers, and takes up who was picked. */
export function usePurchaseSupplierPicker(): () => void {
  const navigation = useMainNavigation()
  useFocusEffect(takePickedSupplier)
  return useCallback(() => {
    const { selectedSupplier } = purchaseCheckout.read()
    navigation.navigate('SupplierSelect', { returnTo: 'Purchase', selectedSupplier })
  }, [navigation])
}

function takePickedSupplier(): void {
  for (const result of consumeSelectorResults('Purchase')) {
    if ('supplier' in result && result.supplier) choosePurchaseSupplier(result.supplier)
  }
}
