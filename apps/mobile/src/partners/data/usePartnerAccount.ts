/** What a partner's page shows, read anew whenever something of it changes. */

import { useDatabase } from '../../database/DatabaseProvider'
import type { TableName } from '../../database/schema/tables'
import { useLiveRead } from '../../screenData/useLiveRead'
import { type PartnerGoodsRequest, readPartnerGoods, readRecentGoodsDocuments } from './goods'
import { type PartnerStatementRequest, readPartnerStatement } from './statement'

/**
 * `satisfies` checks the names against the schema and still keeps the literal types.
 */
const DOCUMENT_TABLES = {
  customer: ['sales_orders', 'sales_exchanges'],
  supplier: ['purchase_orders', 'purchase_returns'],
} as const satisfies Record<string, readonly TableName[]>

/**
 * Receipts and payments change what a document still owes without touching the document, so reads
 * that show debts must watch these too.
 */
const MONEY_TABLES: readonly TableName[] = [
  'partner_ar_flows',
  'partner_wallet_flows',
  'receipts',
  'payments',
]

/**
 * A promise that never settles leaves the read pending, with neither data nor an error.
 */
const NEVER = new Promise<never>(() => {})

/** Not read before it is shown: that of all sales without a name takes seconds. */
export function usePartnerStatement(request: PartnerStatementRequest, isShown = true) {
  // `isShown` is among the inputs below, so turning it on replaces the pending promise with a real
  // read.
  const database = useDatabase()
  return useLiveRead(
    () => (isShown ? readPartnerStatement(database, request) : NEVER),
    [...DOCUMENT_TABLES[request.partnerType], ...MONEY_TABLES],
    [...inputsOf(request), isShown],
  )
}

/** The newest of the documents that moved goods. */
export function useRecentGoodsDocuments(request: PartnerGoodsRequest, limit: number) {
  const database = useDatabase()
  return useLiveRead(
    () => readRecentGoodsDocuments(database, request, limit),
    [...DOCUMENT_TABLES[request.partnerType], ...MONEY_TABLES],
    [...inputsOf(request), limit],
  )
}

/**
 * Watches no money tables, unlike the two hooks above.
 */
export function usePartnerGoods(request: PartnerGoodsRequest) {
  const database = useDatabase()
  return useLiveRead(
    () => readPartnerGoods(database, request),
    DOCUMENT_TABLES[request.partnerType],
    inputsOf(request),
  )
}

/**
 * Breaks the request into plain values and turns the dates into milliseconds. Callers may then
 * build a new request on each render: two `Date` objects for the same moment are different, but
 * their times are equal. A new field that affects the reads has to be added here as well.
 */
function inputsOf({ range, ...request }: PartnerGoodsRequest) {
  const { tenantId, shopId, partnerType, partnerId, soldBy } = request
  const days = [range.startDate.getTime(), range.endDate.getTime()]
  return [tenantId, shopId, partnerType, partnerId, soldBy, ...days]
}
