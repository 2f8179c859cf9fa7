import { useEffect, useRef } from 'react'
import { useCartStore } from '../../../cart/ui/stores/cartStore'
import { useDatabase } from '../../../database/DatabaseProvider'
import { useGlobalTransientToastStore } from '../../../services/toastStore'
import { useSessionShop } from '../../data/useSessionShop'
import { salesCheckout } from './checkout'
import {
  CUSTOMER_ORDER_COMPLETE_SYNC_FAILED_MESSAGE,
  leaveCustomerRequest,
  reportFinishedRequests,
} from './customerRequest'

/** Gives a customer's request back when the cart turns to something else, and reports those that were sold. */
export function useTakenRequest(): void {
  const database = useDatabase()
  const { tenantId } = useSessionShop()
  const { customerOrderRequestId: requestId, parkedOrderId } = salesCheckout.useForm()
  const isEmpty = useCartStore(({ carts }) => carts.sales.ids.length === 0)
  const held = useRef(requestId)

  // Without its goods the sale is another one, whatever is put into the cart next.
  useEffect(() => {
    if (isEmpty && (requestId || parkedOrderId)) {
      salesCheckout.change({ customerOrderRequestId: null, parkedOrderId: null })
    }
  }, [isEmpty, requestId, parkedOrderId])

  useEffect(() => {
    const left = held.current
    held.current = requestId
    const settle = async () => {
      if (left && left !== requestId) await leaveCustomerRequest(tenantId, left)
      if (await reportFinishedRequests(database, tenantId)) return
      useGlobalTransientToastStore.getState().show(CUSTOMER_ORDER_COMPLETE_SYNC_FAILED_MESSAGE)
    }
    void settle()
  }, [database, tenantId, requestId])
}
