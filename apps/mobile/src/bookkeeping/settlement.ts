/**
 * A receipt or payment may settle orders: each gets a new version with what is paid now, and a row that says
 * which part of the money was counted towards that very version.
 */

import {
  allocatePaymentToOrders,
  assertEligibleForLinkedSettlementAllocation,
  assertLinkedSettlementAllocationTargetFound,
  clampAllocationAmount,
  type GoodsBack,
  getStillOwed,
  type OrderAllocation,
  type OrderForAllocation,
  resolveSettlementAllocationActionForDelta,
} from '@corvane/shared/ledger'
import { safeAdd } from '@corvane/shared/money'
import { ValidationError } from '@corvane/shared/records'
import { resolveOrderPaymentStatus } from '@corvane/shared/sync'
import type { Model } from '@nozbe/watermelondb'
import { createLogger } from '../log/logger'
import { NOTHING_BACK, readGoodsBack } from '../queries/documents/goodsBack'
import { prepareSettlementAllocationRow } from '../services/sync/settlement/row'
import { readOrderTotal, type SettledOrderTable } from '../services/sync/settlement/settledOrders'
import type { DocumentState, EventStore } from './eventStore'
import {
  type DocumentHeaderEvents,
  purchaseOrderEvents,
  salesExchangeEvents,
  salesOrderEvents,
} from './events'
import { assertInShop } from './ownShop'

/** As the user has chosen it. */
export interface OrderToSettle {
  readonly orderId: string
  readonly billNo: string
  readonly unpaidAmount: number
  /** A sales order unless given. */
  readonly documentType?: 'sales_order' | 'sales_exchange' | undefined
}

/** An order in force, and what a receipt or payment adds to what is paid of it; below 0 when it is taken back. */
export interface OrderShare<Table extends SettledOrderTable = SettledOrderTable> {
  readonly table: Table
  readonly state: DocumentState<Table> & { readonly paidAmount: number }
  readonly amount: number
}

/** Who pays, and in which shop. */
interface Settler {
  readonly tenantId: string
  readonly shopId: string
  readonly partnerId: string
}

export interface SettlementSource {
  /** The receipt's or payment's own. */
  readonly sourceBillNo: string
  readonly operatedBy: string
}

const PARTNER_COLUMNS = {
  sales_orders: 'customer_id',
  sales_exchanges: 'customer_id',
  purchase_orders: 'supplier_id',
} as const

const log = createLogger('SettlementOperations')

export function toOrderForAllocation({
  orderId,
  billNo,
  unpaidAmount,
}: OrderToSettle): OrderForAllocation {
  return { id: orderId, billNo, unpaidAmount }
}

export function computeLinkedOrderAllocations(
  orders: readonly OrderToSettle[],
  amount: number,
): readonly OrderAllocation[] {
  return allocatePaymentToOrders(orders.map(toOrderForAllocation), amount)
}

export function splitLinkedReceiptAllocations(
  allocations: readonly OrderAllocation[],
  orders: readonly Pick<OrderToSettle, 'billNo' | 'documentType'>[],
) {
  const types = new Map(orders.map(({ billNo, documentType }) => [billNo, documentType]))
  const isExchange = ({ billNo }: OrderAllocation) => types.get(billNo) === 'sales_exchange'
  return {
    salesAllocations: allocations.filter((allocation) => !isExchange(allocation)),
    exchangeAllocations: allocations.filter(isExchange),
  }
}

/**
 * The orders as they are now, each with no more than it still lacks: since the user chose them, they may have
 * been paid by somebody else. An order with nothing unpaid takes no share.
 */
export async function readOrderShares(
  store: EventStore,
  table: SettledOrderTable,
  allocations: readonly OrderAllocation[],
  { tenantId, shopId, partnerId }: Settler,
): Promise<readonly OrderShare[]> {
  const billNos = allocations.map(({ billNo }) => billNo)
  const goodsBack =
    table === 'sales_exchanges'
      ? NOTHING_BACK
      : await readGoodsBack(store.database, table, tenantId, billNos)
  const shares = await Promise.all(
    allocations.map(async ({ billNo, allocatedAmount }) => {
      const state = await store.getLatestState(table, billNo, tenantId)
      assertLinkedSettlementAllocationTargetFound(state, billNo)
      assertEligibleForLinkedSettlementAllocation(state, billNo)
      await assertInShop(store.database, state, shopId)
      if (state.head._getRaw(PARTNER_COLUMNS[table]) !== partnerId) {
        throw new ValidationError(`单据 ${billNo} 属于其他往来单位，不能一起结算`)
      }
      return { table, state, amount: allocatedAmount }
    }),
  )
  return shares.flatMap((share) => clampShare(share, goodsBack.get(share.state.billNo)))
}

/** For each order its new version, the one that this retires, and the row that records the share. */
export function prepareOrderShares(
  store: EventStore,
  shares: readonly OrderShare[],
  source: SettlementSource,
): readonly Model[] {
  return shares.flatMap((share) => prepareShare(store, share, source))
}

/** By the order alone: what its partner's account has settled of it may differ between devices, and its links must not. */
function clampShare(share: OrderShare, goodsBack: GoodsBack | undefined): readonly OrderShare[] {
  const { table, state, amount: requestedAmount } = share
  const { billNo, paidAmount } = state
  const finalAmount = readOrderTotal(table, state.head)
  const actualUnpaid = getStillOwed({ finalAmount, paidAmount }, goodsBack)
  const clamp = clampAllocationAmount(
    requestedAmount,
    paidAmount,
    safeAdd(paidAmount, actualUnpaid),
  )
  if (clamp.shouldSkip) {
    log.warn('订单已无欠款，跳过分配', { billNo, requestedAmount, actualUnpaid })
    return []
  }
  const { clampedAmount } = clamp
  if (clamp.wasClamped) {
    log.warn('分配金额被 clamp', { billNo, requestedAmount, clampedAmount, actualUnpaid })
  }
  return [{ ...share, amount: clampedAmount }]
}

const EVENTS: { readonly [Table in SettledOrderTable]: DocumentHeaderEvents<Table> } = {
  sales_orders: salesOrderEvents,
  purchase_orders: purchaseOrderEvents,
  sales_exchanges: salesExchangeEvents,
}

function prepareShare<Table extends SettledOrderTable>(
  store: EventStore,
  { table, state, amount }: OrderShare<Table>,
  { sourceBillNo, operatedBy }: SettlementSource,
): readonly Model[] {
  const paidAmount = safeAdd(state.paidAmount, amount)
  const status = resolveOrderPaymentStatus(readOrderTotal(table, state.head), paidAmount)
  const version = EVENTS[table].prepareModify(store, state, { paidAmount, status, operatedBy })
  const allocation = prepareSettlementAllocationRow({
    database: store.database,
    tenantId: state.tenantId,
    shopId: state.shopId,
    orderTable: table,
    orderBillNo: state.billNo,
    orderEvent: version[0],
    sourceBillNo,
    action: resolveSettlementAllocationActionForDelta(amount),
    amount,
    operatedBy,
  })
  return [...version, allocation]
}
