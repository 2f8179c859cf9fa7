/*
 * Connects the customer picker to navigation: it reads the route's parameters, hands the choice
 * back to the route that asked, and passes that route on when a customer is created instead.
 */
import { useExitPolicy } from '../../ui/navigation/useExitPolicy'
import { useMainNavigation, useRouteParams } from '../../ui/navigation/useMainNavigation'
import { CustomerSelectView } from './CustomerSelectView'
import { completeCustomerSelection } from './handBack'
import { useCreateEntry } from './useCreateEntry'

export function CustomerSelectScreen() {
  const navigation = useMainNavigation()
  const { returnTo, selectedCustomer, allowCreate = true } = useRouteParams('CustomerSelect')
  const { requestExit } = useExitPolicy(navigation, { fallbackRoute: returnTo })
  // The fixed values come after `start`, so nothing in it can replace them.
  const createEntry = useCreateEntry('customer', (start) =>
    navigation.navigate('CustomerCreate', { ...start, selectOnCreate: true, returnTo }),
  )
  // Without `allowCreate`, or without an entry, nothing is spread and the view offers no creation.
  return (
    <CustomerSelectView
      visible
      selectedCustomer={selectedCustomer ?? undefined}
      onClose={requestExit}
      onSelect={({ id, name, phone }) =>
        completeCustomerSelection(navigation, returnTo, { id, name, phone })
      }
      {...(allowCreate && createEntry)}
    />
  )
}
