import { useMainNavigation, useRouteParams } from '../../ui/navigation/useMainNavigation'
import { completeSupplierSelection, leavePicker } from './handBack'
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
  const createEntry = useCreateEntry('supplier', () =>
    navigation.navigate('SupplierCreate', { selectOnCreate: true, returnTo }),
  )
  return (
    <SupplierSelector
      visible
      selectedSupplier={selectedSupplier ?? undefined}
      showAllOption={showAllOption}
      onClose={() => leavePicker(navigation, returnTo)}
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
