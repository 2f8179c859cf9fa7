/*
 * Provides the two halves of the sales header: the title with its customer switcher, and the row
 * of actions. Both subscribe to their own data, the checkout form and the parked orders, so they
 * stay current without the screen passing those values in. Creating products and opening the
 * waiting list remain the screen's business and come in as callbacks.
 */
import { useDatabase } from '../../../database/DatabaseProvider'
import { CustomerHeaderSwitcher } from '../../../partners/pickers/PartnerHeaderSwitcher'
import { useObservable } from '../../../queries/useObservable'
import { useSessionShop } from '../../../services/session/useSessionShop'
import { HeaderActionRow } from '../../../ui/header/HeaderActionRow'
import { HeaderActionTextButton } from '../../../ui/header/HeaderActionTextButton'
import { HeaderAddProductButton } from '../../../ui/header/HeaderAddProductButton'
import { QuickJumpButton } from '../../../ui/header/QuickJumpButton'
import { EntryTitle } from '../frame/EntryTitle'
import { useCustomerRoutes } from '../frame/useCustomerRoutes'
import { salesCheckout } from './checkout'
import { observeParkedOrders } from './parkedOrders'

export function SalesHeaderTitle() {
  const { openCustomerPicker } = useCustomerRoutes('Sales')
  const { selectedCustomer } = salesCheckout.useForm()
  return (
    <EntryTitle title="销售">
      <CustomerHeaderSwitcher
        selectedCustomer={selectedCustomer}
        onOpenPicker={() => openCustomerPicker(selectedCustomer)}
      />
    </EntryTitle>
  )
}

export function SalesHeaderActions({
  onTakeOrder,
  onAddProduct,
  isAddProductBlocked,
}: {
  readonly onTakeOrder: () => void
  /** Missing for users who may not create products. */
  readonly onAddProduct: (() => void) | undefined
  /**
   * Blocked is separate from missing: a blocked button is still shown, whereas an undefined
   * onAddProduct removes it.
   */
  readonly isAddProductBlocked: boolean
}) {
  const database = useDatabase()
  const { tenantId, shopId } = useSessionShop()
  // The dependencies are the two ids, because the object built for the call is new on every render
  // and would restart the observation each time. Until a first result arrives the list is empty,
  // so the label is plain "取单"; with three parked orders it reads "取单(3)".
  const { value: parked } = useObservable(
    () => observeParkedOrders(database, { tenantId, shopId }),
    [database, tenantId, shopId],
    [],
  )
  return (
    <HeaderActionRow>
      <HeaderActionTextButton
        label={parked.length > 0 ? `取单(${parked.length})` : '取单'}
        onPress={onTakeOrder}
      />
      {onAddProduct && (
        <HeaderAddProductButton blocked={isAddProductBlocked} onPress={onAddProduct} />
      )}
      <QuickJumpButton targetRoute="DocumentCenter" params={{ initialTab: 'sales' }} />
    </HeaderActionRow>
  )
}
