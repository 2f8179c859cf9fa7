/** The stocktakes that counted the same goods. What there is, the last one in force says, whatever becomes of older ones. */

import { groupBy } from '@corvane/shared/records'
import { type Database, Q } from '@nozbe/watermelondb'
import type { ListedValues } from './chunks'
import { fetchLiveVersions } from './versionedRows'

export interface StockCount {
  readonly billNo: string
  readonly countedAt: number
  readonly isInForce: boolean
}

interface Goods {
  readonly shopId: string
  readonly skuBusinessId: string
}

/** Of these SKUs, shop by shop. The clauses narrow which stocktakes are in force. */
export async function readStockCounts(
  database: Database,
  tenantId: string,
  skus: ListedValues,
  ...clauses: readonly Q.Clause[]
): Promise<(goods: Goods) => readonly StockCount[]> {
  const ofSkus = [tenantId, 'sku_business_id', skus] as const
  const lines = await fetchLiveVersions(database, 'inventory_check_details', ...ofSkus)
  const inForce = await readInForce(database, tenantId, lines, ...clauses)
  const keyOf = ({ shopId, skuBusinessId }: Goods) => `${shopId} ${skuBusinessId}`
  const linesOf = groupBy(lines, keyOf)
  return (goods) =>
    (linesOf.get(keyOf(goods)) ?? []).map(({ billNo, createdAt }) => ({
      billNo,
      countedAt: createdAt.getTime(),
      isInForce: inForce.has(billNo),
    }))
}

/** The numbers of these stocktakes that were not voided. */
export async function readInForce(
  database: Database,
  tenantId: string,
  rows: readonly { readonly billNo: string }[],
  ...clauses: readonly Q.Clause[]
): Promise<ReadonlySet<string>> {
  const billNos = rows.map(({ billNo }) => billNo)
  const isInForce = Q.where('status', Q.notEq('cancelled'))
  const ofBills = [tenantId, 'bill_no', billNos, isInForce, ...clauses] as const
  const headers = await fetchLiveVersions(database, 'inventory_checks', ...ofBills)
  return new Set(headers.map(({ billNo }) => billNo))
}

/** Stocktakes that give nothing back when this one is voided, itself among them if one in force came later. */
export function listOutdated(counts: readonly StockCount[], voided: string): ReadonlySet<string> {
  const others = counts.filter(({ billNo, isInForce }) => isInForce && billNo !== voided)
  const lastCounted = Math.max(0, ...others.map(({ countedAt }) => countedAt))
  const outdated = counts.filter(({ countedAt }) => countedAt <= lastCounted)
  return new Set(outdated.map(({ billNo }) => billNo))
}
