import { useMainNavigation, useRouteParams } from '../../ui/navigation/useMainNavigation'
import { CustomerSelectView } from './CustomerSelectView'
import { completeCustomerSelection, leavePicker } from './handBack'

export function CustomerSelectScreen() {
  const navigation = useMainNavigation()
  const { returnTo, selectedCustomer } = useRouteParams('CustomerSelect')
  return (
    <CustomerSelectView
      visible
      selectedCustomer={selectedCustomer}
      onClose={() => leavePicker(navigation, returnTo)}
      onSelect={({ id, name, phone }) =>
        completeCustomerSelection(navigation, returnTo, { id, name, phone })
      }
    />
  )
}
