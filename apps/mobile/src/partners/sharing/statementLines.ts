/** The goods on the documents of a statement, in the words in which the customer was billed. */

import { resolveDetailBillingDisplay } from '@corvane/shared/catalog'
import type { CustomerStatementSnapshot } from '@corvane/shared/ledger'
import { groupBy } from '@corvane/shared/records'
import type { Database } from '@nozbe/watermelondb'
import { fetchFields, isAnyOf } from '../../database/queries/fields'
import { latestByTenant } from '../../database/queries/versionedRows'

export type StatementLine = NonNullable<
  CustomerStatementSnapshot['documents'][number]['lines']
>[number]

/**
 * Only the exchange tables carry a side, which tells goods brought back from goods handed out.
 * Lines of a plain sale have none.
 */
const TABLES = [
  { table: 'sales_order_details' },
  { table: 'sales_exchange_return_details', side: 'return' },
  { table: 'sales_exchange_out_details', side: 'out' },
] as const

/**
 * The pack fields are read for resolveDetailBillingDisplay, the bill number and sort order only
 * for grouping and sorting.
 */
const FIELDS = [
  'billNo',
  'productCode',
  'colorName',
  'sizeName',
  'quantity',
  'unitPrice',
  'amount',
  'isPackPrice',
  'packRatio',
  'packUnitName',
  'sortOrder',
] as const

/** By bill number. */
export async function readStatementLines(
  database: Database,
  tenantId: string,
  billNos: readonly string[],
): Promise<ReadonlyMap<string, readonly StatementLine[]>> {
  // Promise.all keeps the order of TABLES whichever query ends first, so returned goods come
  // before those handed out.
  const lines = await Promise.all(
    TABLES.map(async ({ table, ...side }) => {
      const ofBills = latestByTenant(database, table, tenantId, isAnyOf(table, 'bill_no', billNos))
      const rows = await fetchFields(ofBills, FIELDS)
      // Copied first, because sort works in place.
      return [...rows]
        .sort((one, other) => one.sortOrder - other.sortOrder)
        .map(({ billNo, sortOrder, ...row }) => {
          // The amount text is taken out and dropped; the other billing texts replace the raw
          // values of the same name.
          const { amountText, ...texts } = resolveDetailBillingDisplay(row)
          return { billNo, line: { ...row, ...texts, ...side } }
        })
    }),
  )
  // A bill without lines gets no entry, so callers need a default.
  const byBill = groupBy(lines.flat(), ({ billNo }) => billNo)
  return new Map([...byBill].map(([billNo, own]) => [billNo, own.map(({ line }) => line)]))
}
