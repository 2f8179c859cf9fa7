import type { ChangedRow, RawRow } from './engine/types'

export interface LedgerEntry {
  /** -1 for a row that was taken out of the ledger or overwritten. */
  readonly sign: 1 | -1
  /** The SKU or partner whose balance it changes. */
  readonly account: string
  readonly row: RawRow
}

/** What changed rows mean for the sums of a tenant's ledger. */
export function ledgerEntries(
  tenantId: string,
  changes: readonly ChangedRow[],
  accountColumn: 'sku_business_id' | 'partner_id',
): readonly LedgerEntry[] {
  const entryOf = (sign: 1 | -1, row: RawRow | undefined): readonly LedgerEntry[] => {
    const account = row?.[accountColumn]
    const counts = row?.tenant_id === tenantId && !row.is_deleted
    return counts && typeof account === 'string' && account ? [{ sign, account, row }] : []
  }
  return changes.flatMap(({ before, after }) => [...entryOf(-1, before), ...entryOf(1, after)])
}
