import type { Database } from '@nozbe/watermelondb'
import { getCartSceneItems } from '../../../cart/ui/stores/cartStore'
import { presentCancellableAlertChoice } from '../../../ui/alerts/presentCancellableAlertChoice'
import type { Clerk } from '../frame/useClerk'
import { parkSale } from './parkedOrders'

/** Before another sale takes the place of the one in the cart. False: it is to stay. */
export async function confirmReplacedSale(database: Database, clerk: Clerk): Promise<boolean> {
  if (getCartSceneItems('sales').length === 0) return true
  const answer = await presentCancellableAlertChoice({
    title: '当前销售单还没开出',
    actions: [
      { text: '直接替换', value: 'replace' },
      { text: '先挂单', value: 'park' },
    ],
  })
  if (answer === 'park') await parkSale(database, clerk)
  return answer !== undefined
}
