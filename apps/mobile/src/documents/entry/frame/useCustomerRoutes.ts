import type { CustomerIntent } from '../../../agent/tools/outcomes'
import { useMainNavigation } from '../../../ui/navigation/useMainNavigation'
import type { ChosenCustomer } from './formFields'

/** To where the customer of a document is chosen or made, and back. */
export function useCustomerRoutes(returnTo: 'Sales' | 'SalesReturnExchange') {
  const navigation = useMainNavigation()
  return {
    openCustomerPicker: (selectedCustomer: ChosenCustomer | null) =>
      navigation.navigate('CustomerSelect', { returnTo, selectedCustomer }),
    openNewCustomer: ({ name, phone }: CustomerIntent) =>
      navigation.navigate('CustomerCreate', {
        selectOnCreate: true,
        returnTo,
        ...(name && { initialName: name }),
        ...(phone && { initialPhone: phone }),
      }),
  }
}
