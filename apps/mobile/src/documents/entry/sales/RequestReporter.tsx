/*
 * Runs reportFinishedRequests from an effect and renders nothing. It also runs on mount, and the
 * outcome is told by a toast for failed reports and an alert for requests finished elsewhere.
 */
import { useEffect } from 'react'
import { useDatabase } from '../../../database/DatabaseProvider'
import { showAlert } from '../../../platform/alert'
import { useSessionShop } from '../../../services/session/useSessionShop'
import { useSyncStore } from '../../../services/sync/requests/syncStore'
import { showToast } from '../../../services/toastStore'
import { salesCheckout } from './checkout'
import {
  CUSTOMER_ORDER_COMPLETE_SYNC_FAILED_MESSAGE,
  reportFinishedRequests,
} from './requestReports'

/** Reports customers' requests that were sold: as the cart turns to another sale, and after each synchronisation. */
export function RequestReporter() {
  const database = useDatabase()
  const { tenantId } = useSessionShop()
  // This id and syncCount aren't read inside the effect; they serve as triggers. Dropping either
  // from the dependency list would lose that occasion for reporting.
  const { customerOrderRequestId: requestInCart } = salesCheckout.useForm()
  const syncCount = useSyncStore((state) => state.syncCount)
  // biome-ignore lint/correctness/useExhaustiveDependencies: the last two say when
  useEffect(() => {
    void reportFinishedRequests(database, tenantId).then(({ finishedElsewhere, failed }) => {
      // Both outcomes can occur in one run, so the toast comes before the early return. Two
      // entries finished elsewhere, A and B, are joined as "A、B" in a single alert.
      if (failed.length > 0) showToast(CUSTOMER_ORDER_COMPLETE_SYNC_FAILED_MESSAGE)
      if (finishedElsewhere.length === 0) return
      const message = `请核对 ${finishedElsewhere.join('、')}，重复开出的请作废。`
      void showAlert({ title: '其他设备已处理过这位客户的下单', message })
    })
  }, [database, tenantId, requestInCart, syncCount])
  return null
}
