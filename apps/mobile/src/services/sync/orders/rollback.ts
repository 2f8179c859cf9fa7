/*
 * Turns the collected rows of one document into a single plan and leaves applying it to the
 * caller. Headers are handled as rows of one document, details by line_business_id, because a
 * document can hold many lines. Goods, money and allocations go through planDestroyCreatedRows,
 * which throws on a row marked updated, so that no plan comes out at all.
 */
import {
  planDestroyCreatedRows,
  planServerWinsDiscardRows,
  planServerWinsDiscardRowsByDesChainKey,
} from '../mutations/eventChain'
import { type DbMutationPlan, mergeDbMutationPlans } from '../mutations/plan'
import type { UnsyncedOrderAggregate } from './aggregate'

/** Takes a document back to what the server knows of it, together with all that this device moved for it. */
export function planServerWinsRollback(aggregate: UnsyncedOrderAggregate): DbMutationPlan {
  const { orderTable } = aggregate
  const tag = '[OrderAggregate]'
  return mergeDbMutationPlans(
    planServerWinsDiscardRows(
      [...aggregate.headerRecords, ...aggregate.syncedHeaderHeads],
      orderTable,
      tag,
    ),
    planServerWinsDiscardRowsByDesChainKey(
      [...aggregate.detailRecords, ...aggregate.syncedDetailHeads],
      'line_business_id',
      `${orderTable}:details`,
      tag,
    ),
    planDestroyCreatedRows(aggregate.stockMovements, 'stock_movements', tag),
    planDestroyCreatedRows(aggregate.arFlows, 'partner_ar_flows', tag),
    planDestroyCreatedRows(aggregate.walletFlows, 'partner_wallet_flows', tag),
    planDestroyCreatedRows(aggregate.settlementAllocations, 'settlement_allocations', tag),
    planDestroyCreatedRows(aggregate.financeRecords, `${orderTable}:finance`, tag),
  )
}
