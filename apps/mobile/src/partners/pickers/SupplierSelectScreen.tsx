/*
 * Puts the supplier selector on a navigation route: the route's parameters become its props, and a
 * choice is stored for the `returnTo` screen before navigating there.
 */
import { useExitPolicy } from '../../ui/navigation/useExitPolicy'
import { useMainNavigation, useRouteParams } from '../../ui/navigation/useMainNavigation'
import { completeSupplierSelection } from './handBack'
import { SupplierSelector } from './SupplierSelector'
import { useCreateEntry } from './useCreateEntry'

export function SupplierSelectScreen() {
  const navigation = useMainNavigation()
  const {
    returnTo,
    selectedSupplier,
    showAllOption,
    allowCreate = true,
  } = useRouteParams('SupplierSelect')
  // Closing pushes no result, whereas choosing all suppliers pushes one whose supplier is
  // undefined.
  const { requestExit } = useExitPolicy(navigation, { fallbackRoute: returnTo })
  // Called even when `allowCreate` is false, because it uses hooks; in that case its result just
  // isn't spread into the selector.
  const createEntry = useCreateEntry('supplier', (start) =>
    navigation.navigate('SupplierCreate', { ...start, selectOnCreate: true, returnTo }),
  )
  return (
    <SupplierSelector
      visible
      selectedSupplier={selectedSupplier ?? undefined}
      showAllOption={showAllOption}
      onClose={requestExit}
      onSelect={(supplier) =>
        completeSupplierSelection(
          navigation,
          returnTo,
          supplier ? { id: supplier.id, name: supplier.name } : undefined,
        )
      }
      {...(allowCreate && createEntry)}
    />
  )
}
