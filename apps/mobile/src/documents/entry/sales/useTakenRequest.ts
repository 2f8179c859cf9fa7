import { useEffect, useRef } from 'react'
import { useCartStore } from '../../../cart/ui/stores/cartStore'
import { useDatabase } from '../../../database/DatabaseProvider'
import { useSessionShop } from '../../../services/session/useSessionShop'
import { salesCheckout } from './checkout'
import { leaveCustomerRequest } from './customerRequest'

const NO_ORIGIN = { customerOrderRequestId: null, parkedOrderId: null, originalOrderId: null }

/** Gives a customer's request back when the cart turns to something else. */
export function useTakenRequest(): void {
  const database = useDatabase()
  const { tenantId } = useSessionShop()
  const form = salesCheckout.useForm()
  const { customerOrderRequestId: requestId, parkedOrderId, originalOrderId } = form
  const isEmpty = useCartStore(({ carts }) => carts.sales.ids.length === 0)
  const isBeingReplaced = useCartStore((state) => state.isBeingReplaced)
  const held = useRef(requestId)

  // Without its goods the sale is another one, whatever is put into the cart next.
  useEffect(() => {
    if (isEmpty && (requestId || parkedOrderId || originalOrderId)) salesCheckout.change(NO_ORIGIN)
  }, [isEmpty, requestId, parkedOrderId, originalOrderId])

  useEffect(() => {
    // Taken once more, it is out of the cart only until its goods have come anew.
    if (isBeingReplaced) return
    const left = held.current
    held.current = requestId
    if (left && left !== requestId) void leaveCustomerRequest(database, tenantId, left)
  }, [database, tenantId, requestId, isBeingReplaced])
}
