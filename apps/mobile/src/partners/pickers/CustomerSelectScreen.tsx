import { useMainNavigation, useRouteParams } from '../../ui/navigation/useMainNavigation'
import { CustomerSelectView } from './CustomerSelectView'
import { completeCustomerSelection, leavePicker } from './handBack'
import { useCreateEntry } from './useCreateEntry'

export function CustomerSelectScreen() {
  const navigation = useMainNavigation()
  const { returnTo, selectedCustomer, allowCreate = true } = useRouteParams('CustomerSelect')
  const createEntry = useCreateEntry('customer', () =>
    navigation.navigate('CustomerCreate', { selectOnCreate: true, returnTo }),
  )
  return (
    <CustomerSelectView
      visible
      selectedCustomer={selectedCustomer}
      onClose={() => leavePicker(navigation, returnTo)}
      onSelect={({ id, name, phone }) =>
        completeCustomerSelection(navigation, returnTo, { id, name, phone })
      }
      {...(allowCreate && createEntry)}
    />
  )
}
