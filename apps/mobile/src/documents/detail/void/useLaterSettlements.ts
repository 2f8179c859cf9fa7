import { useDatabase } from '../../../database/DatabaseProvider'
import { useLiveRead } from '../../../screenData/useLiveRead'
import { useSessionShop } from '../../../services/session/useSessionShop'
import { loadOrderSettlementBreakdowns } from '../../../services/sync/settlement/ledger'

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
  readonly visible: boolean
}): LaterSettlements {
  const database = useDatabase()
  const { tenantId } = useSessionShop()
  const kind = KINDS[table]
  const { data: breakdowns, failed } = useLiveRead(
    async () =>
      visible
        ? loadOrderSettlementBreakdowns({ database, tenantId, table, kind, billNos: [billNo] })
        : undefined,
    ['receipts', 'payments', 'settlement_allocations'],
    [visible, tenantId, table, billNo],
  )
  const { embeddedAmount, linkedAllocations: items = [] } = breakdowns?.[billNo] ?? {}
  return { kind, items, embeddedAmount, failed }
}
