import { useEffect } from 'react'
import { useDatabase } from '../../../database/DatabaseProvider'
import { useSessionShop } from '../../../services/session/useSessionShop'
import { useSyncStore } from '../../../services/sync/requests/syncStore'
import { showToast } from '../../../services/toastStore'
import { salesCheckout } from './checkout'
import {
  CUSTOMER_ORDER_COMPLETE_SYNC_FAILED_MESSAGE,
  reportFinishedRequests,
} from './requestReports'

/** Reports customers' requests that were sold: as the cart turns to another sale, and whenever the server can be reached. */
export function RequestReporter() {
  const database = useDatabase()
  const { tenantId } = useSessionShop()
  const { customerOrderRequestId: requestInCart } = salesCheckout.useForm()
  const syncCount = useSyncStore((state) => state.syncCount)
  // biome-ignore lint/correctness/useExhaustiveDependencies: the last two say when
  useEffect(() => {
    void reportFinishedRequests(database, tenantId).then((isAccepted) => {
      if (isAccepted) return
      showToast(CUSTOMER_ORDER_COMPLETE_SYNC_FAILED_MESSAGE)
    })
  }, [database, tenantId, requestInCart, syncCount])
  return null
}
