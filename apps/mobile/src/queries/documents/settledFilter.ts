/** Finds documents by how far they are settled. Only their partners' accounts tell: stored is what was paid for each. */

import { resolveSettledStatus } from '@corvane/shared/ledger'
import { safeSubtract } from '@corvane/shared/money'
import type { Database } from '@nozbe/watermelondb'
import {
  readRowNumber,
  readRowString,
  type SqlRow,
} from '../../database/projections/projectionRows'
import { isSettledOrderTable, TOTAL_COLUMNS } from '../../services/sync/settlement/settledOrders'
import { type PartnerBalanceMap, queryPartnerAccountBalances } from '../partners/balances'
import type { DocumentListQuery } from './listQuery'
import { type OpenDocument, readOpenDocuments } from './openAmounts'

const STATUSES = ['confirmed', 'partial', 'completed']

/** Under which a document may be stored that is settled so far: an account settles it further, and never less. */
export function storedStatuses(settled: string): readonly string[] {
  return STATUSES.slice(0, STATUSES.indexOf(settled) + 1)
}

/** That `findSettled` looks at. */
export function settledColumns(table: string): readonly string[] {
  if (!isSettledOrderTable(table)) return []
  return ['bill_no', 'bill_date', 'paid_amount', TOTAL_COLUMNS[table]]
}

/** Tells of documents, as they are stored, whether they are settled so far, by what is open on their accounts. */
export function whichAreSettled(
  { table, settled }: Pick<DocumentListQuery, 'table' | 'settled'>,
  documents: readonly OpenDocument[],
): (stored: SqlRow) => boolean {
  if (!settled || !isSettledOrderTable(table)) return () => true
  const open = new Map(documents.map(([{ billNo }, amount]) => [billNo, amount]))
  return (stored) => {
    const finalAmount = readRowNumber(stored, TOTAL_COLUMNS[table])
    const paid = { finalAmount, paidAmount: readRowNumber(stored, 'paid_amount') }
    const status = resolveSettledStatus(paid, open.get(readRowString(stored, 'bill_no')))
    return status === (settled === 'confirmed' ? 'unpaid' : settled)
  }
}

/** Whose documents a list is to have. */
export interface ListedPartners {
  readonly ids: readonly string[]
  /** Of all that the shop has. */
  readonly areFew: boolean
}

interface SettledPage extends Pick<DocumentListQuery, 'dateRange'> {
  readonly partners: ListedPartners | undefined
  readonly limit: number
}

/**
 * The newest documents of a list that are settled so far, `wanted` of them if there are as many. Mostly the first few will
 * do. Further down only partners have open ones who owe more than their newer documents leave open.
 */
export async function findSettled(
  database: Database,
  query: Omit<DocumentListQuery, 'keyword'>,
  wanted: number,
  read: (page: SettledPage) => Promise<readonly SqlRow[]>,
): Promise<readonly SqlRow[]> {
  const { shopId, settled } = query
  const accounts = accountsOf(query)
  const found = new Map<string, SqlRow>()
  let { dateRange } = query
  let balances: PartnerBalanceMap | undefined
  let debts: PartnerBalanceMap | undefined
  let partners: ListedPartners | undefined
  for (let size = 100 + 2 * wanted; ; size *= 2) {
    const rows = await read({ dateRange, partners, limit: size - 1 })
    const billNos = rows.map((row) => readRowString(row, 'bill_no'))
    const documents = await readOpenDocuments(database, accounts, billNos)
    for (const row of rows.filter(whichAreSettled(query, documents))) {
      found.set(readRowString(row, 'id'), row)
    }
    if (found.size >= wanted || rows.length < size) return [...found.values()]
    // Others of that moment may follow.
    const endMs = readRowNumber(rows.at(-1) ?? {}, 'bill_date')
    dateRange = { ...dateRange, endMs }
    if (!shopId || settled === 'completed') continue
    balances ??= await queryPartnerAccountBalances(database, { ...accounts, shopId })
    const newer = documents.filter(([{ billDate }]) => billDate > endMs)
    debts = stillOwing(debts ?? balances, newer)
    partners = { ids: [...debts.keys()], areFew: debts.size < balances.size / 10 }
  }
}

export function accountsOf({ table, tenantId }: Pick<DocumentListQuery, 'table' | 'tenantId'>) {
  return { tenantId, partnerType: table === 'purchase_orders' ? 'supplier' : 'customer' } as const
}

/** Who owes more than these documents leave open, with all that they owe. */
function stillOwing(
  debts: PartnerBalanceMap,
  documents: readonly OpenDocument[],
): PartnerBalanceMap {
  const left = new Map(debts)
  for (const [{ partnerId }, open] of documents) {
    left.set(partnerId, safeSubtract(left.get(partnerId) ?? 0, open))
  }
  return new Map([...debts].filter(([partnerId]) => (left.get(partnerId) ?? 0) > 0))
}
