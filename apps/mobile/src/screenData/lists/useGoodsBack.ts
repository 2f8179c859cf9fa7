/*
 * Follows what came back of the orders that still have something unpaid. Their numbers are joined
 * into one dependency, so a new array with the same orders doesn't start over, while an order that
 * becomes fully paid drops out and does. Each change in the settling tables reads the goods again.
 */
import { getOrderUnpaid } from '@corvane/shared/ledger'
import { of, switchMap } from 'rxjs'
import { useDatabase } from '../../database/DatabaseProvider'
import { observeTables } from '../../database/objectLayer/liveQueries'
import {
  type GoodsBackByBillNo,
  NOTHING_BACK,
  type ReturnableTable,
  readGoodsBack,
  SETTLING_TABLES,
} from '../../queries/documents/goodsBack'
import { useObservable } from '../../queries/useObservable'
import { useSessionShop } from '../../services/session/useSessionShop'

interface ListedOrder {
  readonly billNo: string
  readonly finalAmount: number | null
  readonly paidAmount: number | null
}

/** What came back of these orders. Those paid in full are left out: nobody owes anything on them. */
export function useGoodsBack(table: ReturnableTable, orders: readonly ListedOrder[]) {
  const database = useDatabase()
  const { tenantId } = useSessionShop()
  const billNos = orders
    .filter((order) => {
      // A missing amount counts as 0.
      const { finalAmount, paidAmount } = order
      return getOrderUnpaid({ finalAmount: finalAmount ?? 0, paidAmount: paidAmount ?? 0 }) > 0
    })
    .map(({ billNo }) => billNo)
  // Undefined means not read yet, as opposed to `NOTHING_BACK`, which is given at once and without
  // watching any table when no order is left.
  const { value, loading } = useObservable<GoodsBackByBillNo | undefined>(
    () =>
      billNos.length === 0
        ? of(NOTHING_BACK)
        : observeTables(database, SETTLING_TABLES, 0).pipe(
            switchMap(() => readGoodsBack(database, table, tenantId, billNos)),
          ),
    [database, table, tenantId, billNos.join()],
    undefined,
  )
  return { goodsBack: value, loading }
}
