/** The stocktakes that counted the same goods. What there is, the last one in force says, whatever becomes of older ones. */

import { groupBy } from '@corvane/shared/records'
import { type Database, Q } from '@nozbe/watermelondb'
import type { InventoryCheck, InventoryCheckDetail } from '../models'
import type { ListedValues } from './chunks'
import { fetchLiveVersions } from './versionedRows'

export interface StockCount {
  readonly billNo: string
  readonly countedAt: number
  readonly line: InventoryCheckDetail
  /** Missing when it was voided. */
  readonly check: InventoryCheck | undefined
  /** No other device knows of it. */
  readonly isUnsent: boolean
}

interface Goods {
  readonly shopId: string
  readonly skuBusinessId: string
}

/** Of these SKUs, shop by shop. */
export async function readStockCounts(
  database: Database,
  tenantId: string,
  skus: ListedValues,
  ...clauses: readonly Q.Clause[]
): Promise<(goods: Goods) => readonly StockCount[]> {
  const ofSkus = [tenantId, 'sku_business_id', skus, ...clauses] as const
  const lines = await fetchLiveVersions(database, 'inventory_check_details', ...ofSkus)
  const inForce = await readInForce(database, tenantId, lines)
  const linesOf = groupBy(lines, keyOfGoods)
  return (goods) =>
    (linesOf.get(keyOfGoods(goods)) ?? []).map((line) => ({
      billNo: line.billNo,
      countedAt: line.createdAt.getTime(),
      line,
      check: inForce.get(line.billNo),
      isUnsent: line.syncStatus === 'created',
    }))
}

export function keyOfGoods({ shopId, skuBusinessId }: Goods): string {
  return `${shopId} ${skuBusinessId}`
}

/** Those of these stocktakes that were not voided, by their numbers. */
export async function readInForce(
  database: Database,
  tenantId: string,
  rows: readonly { readonly billNo: string }[],
): Promise<ReadonlyMap<string, InventoryCheck>> {
  const billNos = rows.map(({ billNo }) => billNo)
  const isInForce = Q.where('status', Q.notEq('cancelled'))
  const ofBills = [tenantId, 'bill_no', billNos, isInForce] as const
  const headers = await fetchLiveVersions(database, 'inventory_checks', ...ofBills)
  return new Map(headers.map((check) => [check.billNo, check]))
}

/** Stocktakes that give nothing back when this one is voided, itself among them if one in force came later. */
export function listOutdated(counts: readonly StockCount[], voided: string): ReadonlySet<string> {
  const last = findLastCount(counts.filter(({ billNo }) => billNo !== voided))
  const outdated = counts.filter(({ countedAt }) => last && countedAt <= last.countedAt)
  return new Set(outdated.map(({ billNo }) => billNo))
}

/** The one that says what there is. */
export function findLastCount(counts: readonly StockCount[]): StockCount | undefined {
  const inForce = counts.filter(({ check }) => check)
  return inForce.sort((one, other) => one.countedAt - other.countedAt).at(-1)
}
