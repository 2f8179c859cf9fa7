/** What purchases have changed of the prices in the catalogue, and what is left of that when one of them is voided. */

import { isDocumentTerminalCancelled } from '@corvane/shared/ledger'
import { parseStoredJson } from '@corvane/shared/records'
import { type Database, Q } from '@nozbe/watermelondb'
import { z } from 'zod'
import { fetchByTenantAndFieldChunks } from '../../database/queries/chunks'
import {
  type BillKey,
  fetchLiveVersions,
  listHistoryByBillNo,
  listLatestDetailsByBillNo,
} from '../../database/queries/versionedRows'

const catalogPricesSchema = z.object({
  costPrice: z.number().nullable(),
  retailPrice: z.number().nullable(),
})
const quoteSchema = z.object({
  supplierPrice: z.number(),
  isPackPrice: z.boolean(),
  packRatio: z.number().nullable(),
  packUnitName: z.string().nullable(),
})
const changeSchema = <Prices extends z.ZodType>(prices: Prices) =>
  z.object({
    businessId: z.string(),
    before: prices,
    after: prices,
    // The versions of the row; older logs don't name them.
    from: z.string().nullish(),
    to: z.string().nullish(),
  })
const logSchema = z.object({
  products: z.array(changeSchema(catalogPricesSchema)),
  skus: z.array(changeSchema(catalogPricesSchema)),
  suppliers: z.array(changeSchema(quoteSchema)),
  skuSuppliers: z.array(changeSchema(quoteSchema)),
})

export type PriceLog = z.infer<typeof logSchema>
export type CatalogPrices = z.infer<typeof catalogPricesSchema>
export type Quote = z.infer<typeof quoteSchema>
export interface Change<Prices> {
  readonly businessId: string
  readonly before: Prices
  readonly after: Prices
  readonly from?: string | null | undefined
  readonly to?: string | null | undefined
}

/** The type of resource under which a purchase has its log. */
export const PRICE_LOG = 'purchase_order'

/** With the prices to which each change goes back. */
export async function readPriceChanges(
  database: Database,
  purchase: BillKey,
): Promise<PriceLog | undefined> {
  const versions = await listHistoryByBillNo(database, 'purchase_orders', purchase)
  const ids = versions.map(({ id }) => id)
  const [own] = await readLogs(database, purchase.tenantId, ids)
  if (!own) return undefined
  const { voided, standing } = await readOtherLogs(database, purchase)
  const settle = <Prices>(
    changes: readonly Change<Prices>[],
    listOf: (log: PriceLog) => readonly Change<Prices>[],
  ) => {
    const undone = new Map(voided.flatMap(listOf).map((change) => [change.to, change]))
    const others = new Map(standing.flatMap(listOf).map((change) => [change.from, change]))
    return changes.map((change) => ({ ...change, before: pricesWithout(change, undone, others) }))
  }
  return {
    products: settle(own.log.products, ({ products }) => products),
    skus: settle(own.log.skus, ({ skus }) => skus),
    suppliers: settle(own.log.suppliers, ({ suppliers }) => suppliers),
    skuSuppliers: settle(own.log.skuSuppliers, ({ skuSuppliers }) => skuSuppliers),
  }
}

/**
 * Back over purchases that were voided as well, and from there on over those that another device has written meanwhile:
 * they have found the same prices.
 */
function pricesWithout<Prices>(
  { from, before }: Change<Prices>,
  voidedByResult: Map<Change<Prices>['to'], Change<Prices>>,
  standingByStart: Map<Change<Prices>['from'], Change<Prices>>,
): Prices {
  let [version, prices] = [from, before]
  // Whoever sends logs that lead in a circle gets no further than once around.
  for (let one = take(voidedByResult, version); one; one = take(voidedByResult, version)) {
    ;[version, prices] = [one.from, one.before]
  }
  for (let one = take(standingByStart, version); one; one = take(standingByStart, version)) {
    ;[version, prices] = [one.to, one.after]
  }
  return prices
}

function take<Value>(
  changes: Map<string | null | undefined, Value>,
  version: string | null | undefined,
): Value | undefined {
  const change = version ? changes.get(version) : undefined
  changes.delete(version)
  return change
}

/** Of other purchases of the same products. */
async function readOtherLogs(database: Database, purchase: BillKey) {
  const { tenantId, billNo } = purchase
  const bought = await listLatestDetailsByBillNo(database, 'purchase_order_details', purchase)
  const lines = await fetchLiveVersions(
    database,
    'purchase_order_details',
    tenantId,
    'product_business_id',
    bought.map(({ productBusinessId }) => productBusinessId),
    Q.where('bill_no', Q.notEq(billNo)),
  )
  const billNos = lines.map((line) => line.billNo)
  const [headers, logs] = await Promise.all([
    fetchLiveVersions(database, 'purchase_orders', tenantId, 'bill_no', billNos),
    readLogs(
      database,
      tenantId,
      lines.map(({ orderId }) => orderId),
    ),
  ])
  const ended = new Set(headers.filter(isDocumentTerminalCancelled).map((one) => one.billNo))
  const voidedIds = new Set(lines.flatMap((line) => (ended.has(line.billNo) ? line.orderId : [])))
  const ofVoided = (isVoided: boolean) =>
    logs.filter(({ purchaseId }) => voidedIds.has(purchaseId) === isVoided).map(({ log }) => log)
  return { voided: ofVoided(true), standing: ofVoided(false) }
}

async function readLogs(database: Database, tenantId: string, purchaseIds: readonly string[]) {
  const isOfPurchase = Q.where('resource_type', PRICE_LOG)
  const rows = await fetchByTenantAndFieldChunks(
    database,
    'operation_logs',
    tenantId,
    'resource_id',
    purchaseIds,
    [isOfPurchase],
  )
  return rows.flatMap(({ resourceId, changes }) => {
    const log = logSchema.safeParse(parseStoredJson(changes)).data
    return log ? [{ purchaseId: resourceId ?? '', log }] : []
  })
}
