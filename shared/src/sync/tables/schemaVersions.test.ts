import { describe, expect, it } from 'vitest'
import {
  filterMigrationForSyncPull,
  getSyncTablesForMobileSchemaVersion,
  isMobileSchemaVersionSupported,
  listExpiredSyncCompat,
  resolveMigrationFullBackfillTables,
} from './schemaVersions'

const unchanged = { tables: [], columns: [] }

describe('a device with an older database', () => {
  it.each([
    [2, 39],
    [3, 40],
    [7, 41],
    [11, 42],
    [20, 43],
  ])('at version %i receives the %i tables it can hold', (version, count) => {
    expect(getSyncTablesForMobileSchemaVersion(version)).toHaveLength(count)
  })

  it('pulls again in full what changed its shape on the way', () => {
    const from10 = resolveMigrationFullBackfillTables({ from: 10, ...unchanged }, 20)
    expect(from10).toHaveLength(13)
    expect(from10.slice(-2)).toEqual(['product_suppliers', 'product_sku_suppliers'])
    expect(resolveMigrationFullBackfillTables({ from: 19, ...unchanged }, 20)).toEqual([])
    const columns = [{ table: 'customers', columns: ['pinyin'] }]
    expect(resolveMigrationFullBackfillTables({ tables: ['sales_drafts'], columns }, 20)).toEqual([
      'sales_drafts',
      'customers',
    ])
  })

  it('reports a migration only when a pull has to know of it', () => {
    const migration = { from: 12, tables: ['settlement_allocations', 'drafts'], columns: [] }
    expect(filterMigrationForSyncPull(migration, 15)).toEqual({ from: 12, ...unchanged })
    expect(filterMigrationForSyncPull(migration, 20)?.tables).toEqual(['settlement_allocations'])
    expect(filterMigrationForSyncPull({ from: 19, ...unchanged }, 20)).toBeUndefined()
  })

  it.each([
    [16, false],
    [17, true],
    [undefined, false],
    [Number.NaN, false],
  ])('is served from version 17 on: %s', (version, supported) => {
    expect(isMobileSchemaVersionSupported(version)).toBe(supported)
  })

  it('keeps its compatibility code until nobody needs it', () => {
    expect(listExpiredSyncCompat(18)).toEqual([])
    expect(listExpiredSyncCompat(19)).toHaveLength(1)
  })
})
