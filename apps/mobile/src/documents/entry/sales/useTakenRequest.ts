import { useEffect, useRef } from 'react'
import { useCartStore } from '../../../cart/ui/stores/cartStore'
import { useDatabase } from '../../../database/DatabaseProvider'
import { useSessionShop } from '../../../services/session/useSessionShop'
import { salesCheckout } from './checkout'
import { leaveCustomerRequest } from './customerRequest'

/** Gives a customer's request back when the cart turns to something else. */
export function useTakenRequest(): void {
  const database = useDatabase()
  const { tenantId } = useSessionShop()
  const { customerOrderRequestId: requestId } = salesCheckout.useForm()
  const isBeingReplaced = useCartStore((state) => state.isBeingReplaced)
  const held = useRef(requestId)

  useEffect(() => {
    // Taken once more, it is out of the cart only until its goods have come anew.
    if (isBeingReplaced) return
    const left = held.current
    held.current = requestId
    if (left && left !== requestId) void leaveCustomerRequest(database, tenantId, left)
  }, [database, tenantId, requestId, isBeingReplaced])
}
