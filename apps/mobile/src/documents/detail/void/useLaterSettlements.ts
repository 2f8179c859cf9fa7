import type { SettlementBreakdown } from '@corvane/shared/ledger'
import { defer, of } from 'rxjs'
import { useDatabase } from '../../../database/DatabaseProvider'
import { useObservable } from '../../../queries/useObservable'
import { useSessionShop } from '../../../services/session/useSessionShop'
import { loadOrderSettlementBreakdowns } from '../../../services/sync/settlement/ledger'

const NONE: Readonly<Record<string, SettlementBreakdown>> = {}

const KINDS = { purchase_orders: 'payment', sales_exchanges: 'receipt' } as const

export interface LaterSettlements {
  readonly kind: 'payment' | 'receipt'
  readonly items: readonly { readonly sourceBillNo: string; readonly amount: number }[]
  /** Paid with the document itself; unknown until it was read. */
  readonly embeddedAmount: number | undefined
  readonly failed: boolean
}

/** The receipts or payments that have settled a document later. They stay in force when it is voided. */
export function useLaterSettlements({
  table,
  billNo,
  visible,
}: {
  readonly table: keyof typeof KINDS
  readonly billNo: string
  /** Read anew each time its dialog opens. */
  readonly visible: boolean
}): LaterSettlements {
  const database = useDatabase()
  const { tenantId } = useSessionShop()
  const kind = KINDS[table]
  const { value: breakdowns, error } = useObservable(
    () =>
      visible
        ? defer(() =>
            loadOrderSettlementBreakdowns({ database, tenantId, table, kind, billNos: [billNo] }),
          )
        : of(NONE),
    [database, tenantId, table, kind, billNo, visible],
    NONE,
  )
  const { embeddedAmount, linkedAllocations: items = [] } = breakdowns[billNo] ?? {}
  return { kind, items, embeddedAmount, failed: error !== undefined }
}
