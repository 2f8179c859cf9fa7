/*
 * Shows the parked sales of this shop and moves sales between the cart and that list. The rows
 * come from a database observation, so parking, restoring and deleting need no refetch here.
 * Expired orders are cleared in the background as the list mounts. The parent hears through
 * onTaken when parking or restoring has gone through, but not after a deletion.
 */
import { useEffect } from 'react'
import { View } from 'react-native'
import { useCartStore } from '../../../cart/ui/stores/cartStore'
import { useDatabase } from '../../../database/DatabaseProvider'
import { showAlert } from '../../../platform/alert'
import { useObservable } from '../../../queries/useObservable'
import { attempt } from '../../../services/errors/attempt'
import { ErrorHandler } from '../../../services/errors/errorHandler'
import { useClerk } from '../../../services/rights/useClerk'
import { showToast } from '../../../services/toastStore'
import { askIfSure } from '../../../ui/alerts/askIfSure'
import { ActionButton } from '../../../ui/business/ActionButton'
import { formatDateTime } from '../../../ui/dates'
import { salesCheckout } from './checkout'
import { confirmReplacedSale } from './confirmReplacedSale'
import {
  deleteParkedOrder,
  observeParkedOrders,
  type ParkedOrder,
  parkSale,
  removeExpiredParkedOrders,
  restoreParkedOrder,
} from './parkedOrders'
import { WaitingListNote } from './WaitingListNote'
import { WaitingOrderRow } from './WaitingOrderRow'

/** Parks the sale in the cart, and brings back those that are parked. */
export function ParkedOrderList({ onTaken }: { readonly onTaken: () => void }) {
  const database = useDatabase()
  const clerk = useClerk()
  const { parkedOrderId } = salesCheckout.useForm()
  // Selecting a boolean instead of the ids keeps this list from rendering again with each cart
  // line; it changes only as the cart becomes empty or stops being so.
  const hasLines = useCartStore(({ carts }) => carts.sales.ids.length > 0)
  const { value: orders, loading } = useObservable(
    () => observeParkedOrders(database, clerk),
    [database, clerk],
    [],
  )
  // Runs on mount and again when the database or clerk is replaced. A failure is handled silently,
  // because the list remains usable and the clerk didn't ask for the cleaning.
  useEffect(() => {
    removeExpiredParkedOrders(database, clerk).catch((error: unknown) =>
      ErrorHandler.handleSilent(error, '过期挂单未能清理'),
    )
  }, [database, clerk])

  const park = () =>
    attempt('挂单失败', async () => {
      // The toast and the callback wait for the write, so a failed parking claims no success and
      // leaves the parent untold.
      await parkSale(database, clerk)
      showToast('已挂单，24 小时内可取')
      onTaken()
    })
  const restore = ({ id }: ParkedOrder) =>
    attempt('取单失败', async () => {
      // Restoring puts another sale into the cart, so the question must come before the write.
      // Declining ends here: the cart, the parked order and the open list stay as they are.
      if (!(await confirmReplacedSale(database, clerk, id))) return
      // A returned message doesn't mean failure: it is shown and onTaken still runs. Only a thrown
      // error prevents that.
      const message = await restoreParkedOrder(database, clerk, id)
      if (message) void showAlert({ title: '取单', message })
      onTaken()
    })
  // Only the parked order's id is deleted, after confirmation; the cart isn't touched here, even
  // for the row marked "正在开单", whose id equals the checkout's parkedOrderId.
  const remove = ({ id, summary }: ParkedOrder) =>
    attempt('删除失败', async () => {
      const isSure = await askIfSure({
        title: '删除挂单？',
        message: summary.displayTitle,
        answer: '删除',
      })
      if (isSure) await deleteParkedOrder(database, clerk, id)
    })

  return (
    <View>
      {hasLines && (
        <ActionButton variant="outline" size="small" onPress={park}>
          挂起当前销售单
        </ActionButton>
      )}
      <WaitingListNote isLoading={loading} isEmpty={orders.length === 0} emptyText="没有挂单" />
      {orders.map((order) => (
        <WaitingOrderRow
          key={order.id}
          title={order.summary.displayTitle}
          meta={[
            `${order.summary.totalQuantity}件`,
            formatDateTime(order.parkedAt),
            ...(order.id === parkedOrderId ? ['正在开单'] : []),
          ].join(' · ')}
          remark={order.remark}
          onTake={() => restore(order)}
          removeLabel="删除"
          onRemove={() => remove(order)}
        />
      ))}
    </View>
  )
}
