import { describe, expect, it } from 'vitest'
import { getOrderedSyncManifestTables } from './manifest'
import {
  getDetailTablesForHeader,
  getDocumentCancelSideEffectReferenceTypes,
  getEntityKeyFieldForTable,
  getEntityTypeForTable,
  getTerminalEventPermission,
  isCrossShopTransferStockMovement,
  isTerminalDocumentEventType,
  normalizeDocumentHeaderTable,
  PUSH_GUARDED_BY_SHOP_TABLES,
  SYNC_PUSH_DENY_TABLES,
  VERSIONED_ROW_TABLE_LIST,
} from './tableSets'

describe('the synchronised tables', () => {
  it('are passed in an order in which what others refer to comes first', () => {
    const tables = getOrderedSyncManifestTables()
    expect(tables).toHaveLength(43)
    expect(tables.slice(0, 5)).toEqual(['tenants', 'shops', 'users', 'roles', 'user_shops'])
    expect(tables.at(-1)).toBe('sales_drafts')
    const place = (table: string) => tables.indexOf(table)
    for (const header of ['sales_orders', 'sales_exchanges', 'inventory_transfers']) {
      for (const { detailTable } of getDetailTablesForHeader(header)) {
        expect(place(detailTable)).toBeGreaterThan(place(header))
      }
    }
  })

  it('fall into sets of the agreed size', () => {
    expect(PUSH_GUARDED_BY_SHOP_TABLES.size).toBe(21)
    expect(SYNC_PUSH_DENY_TABLES.size).toBe(17)
    expect(VERSIONED_ROW_TABLE_LIST).toHaveLength(17)
  })

  it('lines answer for their document, other tables for themselves', () => {
    expect(normalizeDocumentHeaderTable('sales_exchange_out_details')).toBe('sales_exchanges')
    expect(normalizeDocumentHeaderTable('receipts')).toBe('receipts')
    expect(getDocumentCancelSideEffectReferenceTypes('sales_order_details')).toEqual({
      stock_movements: ['sales_cancellation'],
      receipts: ['sales_cancellation'],
      partner_ar_flows: ['sales_cancellation'],
    })
    expect(getDocumentCancelSideEffectReferenceTypes('receipts')).toEqual({})
  })

  it('ask for a right of its own when a document is cancelled', () => {
    expect(getTerminalEventPermission('sales_orders', ' cancelled ')).toBe('sales.void')
    expect(getTerminalEventPermission('sales_orders', '')).toBeUndefined()
    expect(isTerminalDocumentEventType('modified')).toBe(false)
  })

  it('name what they have no entry for', () => {
    expect(() => getEntityTypeForTable('customers')).toThrow('Missing entity type mapping')
    expect(() => getEntityTypeForTable('toString')).toThrow('Unknown manifest table: toString')
    expect(() => getEntityKeyFieldForTable('drafts')).toThrow('Missing entity key field mapping')
  })

  it.each([
    [
      'stock_movements',
      { type: 'transfer_out', reference_type: 'inventory_transfer_cancellation' },
      true,
    ],
    ['stock_movements', { type: 'sale', referenceType: 'inventory_transfer' }, false],
    ['receipts', { type: 'transfer_out', referenceType: 'inventory_transfer' }, false],
  ])('only movements of a transfer may carry the other shop: %s %o', (table, record, allowed) => {
    expect(isCrossShopTransferStockMovement(table, record)).toBe(allowed)
  })
})
