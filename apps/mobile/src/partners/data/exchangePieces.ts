/*
 * Counts, for a list of exchange bills, the pieces that came back and those that went out. The two
 * kinds of line lie in separate tables, which are read at the same time, grouped by bill number
 * and summed. The result is keyed by the bill numbers asked for, not by those found.
 */
import type { ExchangePieceCounts } from '@corvane/shared/ledger'
import { safeAdd } from '@corvane/shared/money'
import type { Database } from '@nozbe/watermelondb'
import { groupBy } from '../../database/projections/groupBy'
import { fetchFields, isAnyOf } from '../../database/queries/fields'
import { latestByTenant } from '../../database/queries/versionedRows'

type LineTable = 'sales_exchange_return_details' | 'sales_exchange_out_details'

/** By bill number: the pieces that came back and those that went out. */
export async function readExchangePieceCounts(
  database: Database,
  tenantId: string,
  billNos: readonly string[],
): Promise<Readonly<Record<string, ExchangePieceCounts>>> {
  // Spares both queries when there is nothing to ask for.
  if (billNos.length === 0) return {}
  const readPieces = async (table: LineTable) => {
    // Goes by the latest version of the lines, so that a line stored in several versions isn't
    // counted several times.
    const lines = latestByTenant(database, table, tenantId, isAnyOf(table, 'bill_no', billNos))
    return groupBy(await fetchFields(lines, ['billNo', 'quantity']), ({ billNo }) => billNo)
  }
  const [returned, out] = await Promise.all([
    readPieces('sales_exchange_return_details'),
    readPieces('sales_exchange_out_details'),
  ])
  // Built from the request, so a bill without lines in one of the tables, or in both, still has
  // its entry.
  return Object.fromEntries(
    billNos.map((billNo) => [
      billNo,
      { returnQuantity: sumOf(returned.get(billNo)), outQuantity: sumOf(out.get(billNo)) },
    ]),
  )
}

/**
 * The default takes in the undefined that the map gives for a bill without lines.
 */
function sumOf(lines: readonly { readonly quantity: number }[] = []): number {
  return safeAdd(...lines.map(({ quantity }) => quantity))
}
