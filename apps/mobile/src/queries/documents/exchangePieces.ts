/*
 * Counts, for a set of exchange bills, the pieces that came back and those that went out. The
 * lines of both tables are read side by side, grouped by bill number, and their quantities added
 * up.
 */
import type { ExchangePieceCounts } from '@corvane/shared/ledger'
import { safeAdd } from '@corvane/shared/money'
import { groupBy } from '@corvane/shared/records'
import type { Database } from '@nozbe/watermelondb'
import { fetchFields, isAnyOf } from '../../database/queries/fields'
import { latestByTenant } from '../../database/queries/versionedRows'

/**
 * The order counts: `readExchangePieceCounts` takes the first result as returned and the second as
 * out.
 */
export const EXCHANGE_LINE_TABLES = [
  'sales_exchange_return_details',
  'sales_exchange_out_details',
] as const

/** By bill number: the pieces that came back and those that went out. */
export type ExchangePieces = ReadonlyMap<string, ExchangePieceCounts>

export async function readExchangePieceCounts(
  database: Database,
  tenantId: string,
  billNos: readonly string[],
): Promise<ExchangePieces> {
  if (billNos.length === 0) return new Map()
  const [returned, out] = await Promise.all(
    EXCHANGE_LINE_TABLES.map(async (table) => {
      const lines = latestByTenant(database, table, tenantId, isAnyOf(table, 'bill_no', billNos))
      return groupBy(await fetchFields(lines, ['billNo', 'quantity']), ({ billNo }) => billNo)
    }),
  )
  // Goes by the bills asked for, so one without lines still has an entry.
  return new Map(
    billNos.map((billNo) => [
      billNo,
      { returnQuantity: sumOf(returned?.get(billNo)), outQuantity: sumOf(out?.get(billNo)) },
    ]),
  )
}

function sumOf(lines: readonly { readonly quantity: number }[] = []): number {
  return safeAdd(...lines.map(({ quantity }) => quantity))
}
