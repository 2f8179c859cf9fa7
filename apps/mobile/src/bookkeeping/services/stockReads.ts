/** Stock as it is this moment, for questions that can't wait for a list on the screen to be up to date. */

import { type Database, Q } from '@nozbe/watermelondb'
import { recordsOf, type StockMovement } from '../../database/models'
import {
  fetchSkuQuantitiesFromMovements,
  type SkuQuantities,
} from '../../database/projections/stockFromMovements'
import { fetchByTenantAndFieldChunks } from '../../database/queries/chunks'
import { orderTableFromBillNo } from '../../services/sync/orders/keys'

export interface StockReads {
  getSkuInventory(tenantId: string, shopId: string, skuBusinessId: string): Promise<number>
  getBatchInventory(
    tenantId: string,
    shopId: string,
    skuBusinessIds: readonly string[],
  ): Promise<ReadonlyMap<string, number>>
  /** Newest first. */
  getStockMovements(
    tenantId: string,
    shopId: string,
    skuBusinessId: string,
  ): Promise<readonly StockMovement[]>
  getEnrichedStockMovements(
    tenantId: string,
    shopId: string,
    skuBusinessId: string,
  ): Promise<readonly EnrichedStockMovement[]>
  readStockMovementView(
    tenantId: string,
    shopId: string,
    request: StockMovementViewRequest,
  ): Promise<readonly EnrichedStockMovement[]>
}

export interface StockMovementViewRequest {
  readonly skuBusinessIds: readonly string[]
  /**
   * Counts movements over all the SKUs asked for together, not for each. Without it all of them
   * are read.
   */
  readonly limit?: number | undefined
}

export interface EnrichedStockMovement {
  readonly movement: StockMovement
  /** Whom the goods came from or went to. */
  readonly partnerName?: string | undefined
}

export function createStockReads(database: Database): StockReads {
  // The movements have to be read first, since their bill numbers say whose names to look up. The
  // names are then fetched together and not one by one for each movement.
  const view: StockReads['readStockMovementView'] = async (tenantId, shopId, request) => {
    const movements = await fetchMovements(database, tenantId, shopId, request)
    const partners = await readPartnerNames(database, tenantId, movements)
    return movements.map((movement) => {
      return { movement, partnerName: partners.get(movement.referenceNo ?? '') }
    })
  }
  return {
    async getSkuInventory(tenantId, shopId, skuBusinessId) {
      const stock = await fetchSkuQuantitiesFromMovements(database, tenantId, shopId, [
        skuBusinessId,
      ])
      // A SKU without an entry has no stock to speak of, so the caller gets 0.
      return stock[skuBusinessId] ?? 0
    },
    async getBatchInventory(tenantId, shopId, skuBusinessIds) {
      const stock: SkuQuantities = await fetchSkuQuantitiesFromMovements(
        database,
        tenantId,
        shopId,
        skuBusinessIds,
      )
      // Unlike the single read, this fills in no zeros: a SKU without an entry is missing from the
      // map, and the caller has to expect `undefined` for it.
      return new Map(Object.entries(stock))
    },
    getStockMovements: (tenantId, shopId, skuBusinessId) =>
      fetchMovements(database, tenantId, shopId, { skuBusinessIds: [skuBusinessId] }),
    getEnrichedStockMovements: (tenantId, shopId, skuBusinessId) =>
      view(tenantId, shopId, { skuBusinessIds: [skuBusinessId] }),
    readStockMovementView: view,
  }
}

async function fetchMovements(
  database: Database,
  tenantId: string,
  shopId: string,
  { skuBusinessIds, limit }: StockMovementViewRequest,
): Promise<readonly StockMovement[]> {
  // Sorted before it is cut, so a limit of 20 keeps the 20 newest. The ids are copied because the
  // query wants an array of its own, not a readonly one.
  return recordsOf(database, 'stock_movements')
    .query(
      Q.where('tenant_id', tenantId),
      Q.where('sku_business_id', Q.oneOf([...skuBusinessIds])),
      Q.where('shop_id', shopId),
      Q.where('is_deleted', false),
      Q.sortBy('operated_at', Q.desc),
      ...(limit === undefined ? [] : [Q.take(limit)]),
    )
    .fetch()
}

/**
 * The tables that have a partner, with the field that holds the name. Movements from any other
 * kind of document get no name.
 */
const PARTNER_NAMES = [
  ['sales_orders', 'customerName'],
  ['sales_exchanges', 'customerName'],
  ['purchase_orders', 'supplierName'],
  ['purchase_returns', 'supplierName'],
] as const

/** By bill number. */
async function readPartnerNames(
  database: Database,
  tenantId: string,
  movements: readonly StockMovement[],
): Promise<ReadonlyMap<string, string>> {
  const billNos = movements.map(({ referenceNo }) => referenceNo ?? '')
  // All versions of a document share its bill number. Without this, an older version could supply
  // a name that has since changed.
  const latest = [Q.where('is_latest', true)]
  const names = await Promise.all(
    PARTNER_NAMES.map(async ([table, field]) => {
      // The number itself tells which table its document is in, so each table is asked only for
      // its own.
      const own = billNos.filter((billNo) => orderTableFromBillNo(billNo) === table)
      const headers = await fetchByTenantAndFieldChunks(
        database,
        table,
        tenantId,
        'bill_no',
        own,
        latest,
      )
      // A document without a name gives an empty string, so `undefined` is left to mean that no
      // document was found.
      return headers.map((header): [string, string] => [
        header.billNo,
        Reflect.get(header, field) ?? '',
      ])
    }),
  )
  return new Map(names.flat())
}
