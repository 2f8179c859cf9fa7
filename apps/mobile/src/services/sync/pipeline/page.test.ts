/*
 * Checks that a sale pulled from the server counts in stock, both when the page updates the
 * projection and when that is put off. Each test starts from a new database with a filled shop and
 * an inventory projection that is ready, so one that is unusable afterwards became so through the
 * page. `pullSale` stores the page and reports that readiness, and the tests then read the
 * figures.
 */
import type { Database } from '@nozbe/watermelondb'
import { beforeEach, describe, expect, it } from 'vitest'
import { setUpProjections } from '../../../database/projections/engine/engine'
import { createProjectionService } from '../../../database/projections/engine/service'
import {
  fillShop,
  movement,
  readFigures,
  readProjectedStock,
  TENANT,
} from '../../../database/projections/engine/testShop'
import {
  fetchProjectionReadiness,
  INVENTORY_PROJECTION_META,
} from '../../../database/projections/meta'
import { openTestDatabase } from '../../../database/testDatabase'
import { storePulledPage } from './page'

let database: Database
beforeEach(async () => {
  database = await openTestDatabase()
  setUpProjections(database, { log: { info() {}, warn() {}, error() {} } })
  await fillShop(database)
  await createProjectionService(database, 'inventory').ensureProjectionReadyForTenant(TENANT)
})

/**
 * Resolves to whether the tenant's stock may be read from the projection table after the page, not
 * to whether storing it worked.
 */
async function pullSale(areIndexesHeld: boolean): Promise<boolean> {
  const sale = { ...movement('red', -2), id: 'sale' }
  const changes = { stock_movements: { created: [sale], updated: [], deleted: [] } }
  await storePulledPage(database, { changes, refetched: {}, areIndexesHeld })
  const readiness = await fetchProjectionReadiness(database, INVENTORY_PROJECTION_META, TENANT)
  return readiness.useProjectionTable
}

describe('stock after a pulled page', () => {
  it('is up to date at once', async () => {
    expect(await pullSale(false)).toBe(true)
    expect(await readProjectedStock(database)).toEqual({ red: 3, blue: 5 })
  })

  it('is added up from the ledger until the first pull has brought everything', async () => {
    // The projection must count as unusable here, yet the figures still include the sale: red had
    // 5, less 2 is 3.
    expect(await pullSale(true)).toBe(false)
    expect((await readFigures(database)).stock).toEqual({ red: 3, blue: 5 })
  })
})
