import type { Database } from '@nozbe/watermelondb'
import { getCartSceneItems } from '../../../cart/ui/stores/cartStore'
import type { Clerk } from '../../../services/rights/useClerk'
import { presentCancellableAlertChoice } from '../../../ui/alerts/presentCancellableAlertChoice'
import { salesCheckout } from './checkout'
import { parkSale } from './parkedOrders'

/**
 * Before another sale takes the place of the one in the cart. False: it is to stay. A parked order or a customer's
 * request that is taken once more can't have the sale parked in its place: there would be two of it.
 */
export async function confirmReplacedSale(
  database: Database,
  clerk: Clerk,
  takenId?: string,
): Promise<boolean> {
  if (getCartSceneItems('sales').length === 0) return true
  const { parkedOrderId, customerOrderRequestId } = salesCheckout.read()
  const isSameOrder = takenId && [parkedOrderId, customerOrderRequestId].includes(takenId)
  const answer = await presentCancellableAlertChoice({
    title: '当前销售单还没开出',
    actions: [
      { text: '直接替换', value: 'replace' },
      ...(isSameOrder ? [] : [{ text: '先挂单', value: 'park' }]),
    ],
  })
  if (answer === 'park') await parkSale(database, clerk)
  return answer !== undefined
}
