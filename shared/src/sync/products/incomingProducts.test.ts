/*
 * Checks that a pulled batch yields one product's active rows in a fixed order, and that callers
 * can't alter the index kept for that batch.
 */
import { expect, it } from 'vitest'
import {
  collectIncomingSkuCodeUpdates,
  ensureIncomingProductAggregateIndexes,
  listActiveIncomingProductAggregateRows,
} from './incomingProducts'

const sku = (business_id: string, code: string, more: object = {}) => ({
  business_id,
  product_business_id: 'P',
  sku: code,
  ...more,
})

it('the active SKUs of a product are found in the order of the batch', () => {
  const batch = {
    product_skus: {
      updated: [sku('K1', 'new'), sku('K3', 'gone', { is_deleted: true })],
      created: [sku('K1', 'old'), sku('K2', 'b'), sku('K4', 'c', { product_business_id: 'Q' })],
    },
    customers: { created: [{ id: 'C' }] },
  }
  // Created rows come before updated ones although the batch names them the other way round, so
  // the last code of K1 is new. The padded product id is trimmed.
  const rows = listActiveIncomingProductAggregateRows(batch, 'product_skus', ' P ')
  expect(rows.map((row) => row.sku)).toEqual(['old', 'b', 'new'])
  expect(collectIncomingSkuCodeUpdates(batch, 'P')).toEqual({ K1: 'new', K2: 'b' })
  // K4 of product Q counts here, the deleted K3 does not, and customers is no table of the
  // aggregate.
  expect(ensureIncomingProductAggregateIndexes(batch)).toEqual({ tables: 1, rows: 4 })

  // Emptying the returned copy must leave the index whole.
  rows.length = 0
  expect(listActiveIncomingProductAggregateRows(batch, 'product_skus', 'P')).toHaveLength(3)
})

it('nothing is found without a batch, a product or rows', () => {
  const batch = { product_skus: { created: [sku('K1', 'a', { product_business_id: ' ' })] } }
  expect(listActiveIncomingProductAggregateRows(undefined, 'product_skus', 'P')).toEqual([])
  expect(listActiveIncomingProductAggregateRows(batch, 'product_skus', ' ')).toEqual([])
  expect(listActiveIncomingProductAggregateRows(batch, 'product_suppliers', 'P')).toEqual([])
  expect(ensureIncomingProductAggregateIndexes(null)).toEqual({ tables: 0, rows: 0 })
})
