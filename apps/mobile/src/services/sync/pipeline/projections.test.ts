/*
 * Checks what `commitPulledPage` does to stock, without the rest of the pull. Each test sells 2
 * red in a shop that is already filled and projected, and commits that sale as if it had been
 * pulled. After an ordinary pull the projection table must be usable and right; during the first
 * pull it must be marked unusable while the figures are still right.
 */
import { beforeEach, describe, expect, it } from 'vitest'
import { setUpProjections } from '../../../database/projections/engine/engine'
import { createProjectionService } from '../../../database/projections/engine/service'
import {
  fillShop,
  readFigures,
  readProjectedStock,
  sell,
  TENANT,
} from '../../../database/projections/engine/testShop'
import { writeWithProjections } from '../../../database/projections/engine/writeContext'
import {
  fetchProjectionReadiness,
  INVENTORY_PROJECTION_META,
} from '../../../database/projections/meta'
import { openTestDatabase } from '../../../database/testDatabase'
import { commitPulledPage } from './projections'

let database: Awaited<ReturnType<typeof openTestDatabase>>
beforeEach(async () => {
  database = await openTestDatabase()
  setUpProjections(database, { log: { info() {}, warn() {}, error() {} } })
  await fillShop(database)
  await createProjectionService(database, 'inventory').ensureProjectionReadyForTenant(TENANT)
})

async function pullSale(isInitialPull: boolean): Promise<boolean> {
  // The sale is prepared inside the callback, because prepared operations have to reach their
  // batch in the same tick and the context has to be loaded first.
  await writeWithProjections(database, 'test', (context) =>
    commitPulledPage(context, sell(database, 'red', 2), { isInitialPull }),
  )
  const readiness = await fetchProjectionReadiness(database, INVENTORY_PROJECTION_META, TENANT)
  return readiness.useProjectionTable
}

describe('stock after a pulled page', () => {
  it('is up to date at once', async () => {
    expect(await pullSale(false)).toBe(true)
    expect(await readProjectedStock(database)).toEqual({ red: 3, blue: 5 })
  })

  it('is added up from the ledger until the first pull has brought everything', async () => {
    // The commit asks for a full rebuild instead of updating the stock, so the table may not be
    // read yet.
    expect(await pullSale(true)).toBe(false)
    expect((await readFigures(database)).stock).toEqual({ red: 3, blue: 5 })
  })
})
