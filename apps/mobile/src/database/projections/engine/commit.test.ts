/*
 * Runs writes against a test database and compares the projected stock with what the ledger adds
 * up to. Each test starts from a filled shop whose stock is ready: red 5, blue 5, and 100 owed.
 * Several tests first plant a wrong figure for blue. Whether it survives tells a partial catch-up
 * from a whole build, because a catch-up leaves alone what no commit has touched.
 */
import type { Database } from '@nozbe/watermelondb'
import { beforeEach, describe, expect, it, vi } from 'vitest'
import type {
  PartnerArFlow,
  ProductInventoryBalance,
  SkuInventoryBalance,
  StockMovement,
} from '../../models'
import { openTestDatabase, storeRows } from '../../testDatabase'
import { createProjectionHintStore } from '../hints'
import {
  fetchProjectionReadiness,
  INVENTORY_PROJECTION_META,
  observeProjectionMetaReadiness$,
} from '../meta'
import { pauseProjectionRebuilds, setUpProjections } from './engine'
import { invalidateProjection } from './invalidate'
import { createProjectionService } from './service'
import {
  commit,
  commitLarge,
  fillShop,
  movement,
  readFigures,
  readLedgers,
  readProjectedStock,
  sell,
  stockUp,
  TENANT,
} from './testShop'
import { verifyProjection } from './verify'
import { requireProjectionWriteContext, writeWithProjections } from './writeContext'

const STOCK = { kind: 'inventory', tenantId: TENANT } as const

let database: Database
let stock: ReturnType<typeof createProjectionService>
beforeEach(async () => {
  database = await openTestDatabase()
  // Created anew for each test, so that no hints carry over from the one before.
  const texts = new Map<string, string>()
  const hints = createProjectionHintStore({
    storage: {
      get: async (key) => texts.get(key) ?? null,
      set: async (key, text) => void texts.set(key, text),
      remove: async (key) => void texts.delete(key),
    },
    warn: () => {},
    recordSessionDiagnostic: () => {},
  })
  setUpProjections(database, { hints, log: { info() {}, warn() {}, error() {} } })
  await fillShop(database)
  stock = createProjectionService(database, 'inventory')
  // Awaited, so that tests start from a finished build and a later loss of readiness is the test's
  // own doing.
  await stock.ensureProjectionReadyForTenant(TENANT)
})

async function isReady(): Promise<boolean> {
  const readiness = await fetchProjectionReadiness(database, INVENTORY_PROJECTION_META, TENANT)
  return readiness.useProjectionTable
}

/** Puts wrong figures where only a comparison or a whole build would find them. */
async function damageStockOf(sku: string): Promise<void> {
  const skus = await database.get<SkuInventoryBalance>('sku_inventory_balances').query().fetch()
  const products = database.get<ProductInventoryBalance>('product_inventory_balances')
  const [product] = await products.query().fetch()
  await database.write(async () => {
    await skus
      .find((row) => row.skuBusinessId === sku)
      ?.update((row) => Object.assign(row, { quantity: 99 }))
    // 99 for the damaged SKU plus 5 for the other: the product still agrees with its SKUs, and
    // only the ledger contradicts both. Written past the commit path, so nothing corrects it on
    // the way.
    await product?.update((row) => Object.assign(row, { totalQuantity: 104 }))
  })
}

describe('a commit', () => {
  it('brings stock up to date before any screen hears of it', async () => {
    const heard: boolean[] = []
    const stream = observeProjectionMetaReadiness$(database, INVENTORY_PROJECTION_META, TENANT)
    const subscription = stream.subscribe((ready) => heard.push(ready))
    await commit(database, () => sell(database, 'red', 2))
    expect(await readProjectedStock(database)).toEqual({ red: 3, blue: 5 })
    subscription.unsubscribe()
    // A single true means that readiness did not drop in between, so a screen had no reason to
    // leave the projection.
    expect(heard).toEqual([true])
  })

  it('counts the old values of a changed row and those of a removed one', async () => {
    // Red's 5 move to blue and blue's own 5 go: red 5 - 5 = 0, blue 5 + 5 - 5 = 5. Using just the
    // new values would leave red at 5.
    const [red, blue] = await database.get<StockMovement>('stock_movements').query().fetch()
    await commit(database, () => [
      ...(red ? [red.prepareUpdate((row) => Object.assign(row, { skuBusinessId: 'blue' }))] : []),
      ...(blue ? [blue.prepareDestroyPermanently()] : []),
    ])
    expect(await readProjectedStock(database)).toEqual({ blue: 5 })
  })

  it('that fails stores nothing, and the records show what is stored', async () => {
    const flows = await database.get<PartnerArFlow>('partner_ar_flows').query().fetch()
    const movements = await database.get<StockMovement>('stock_movements').query().fetch()
    // Borrows the id of a stored movement, so that the insert breaks the unique constraint after
    // other operations have been prepared.
    const taken = { ...movement('red', 1), id: movements[0]?.id ?? '' }
    const failing = commit(database, () => [
      ...flows.map((flow) => flow.prepareUpdate((row) => Object.assign(row, { amount: 1 }))),
      ...movements.map((row) => row.prepareDestroyPermanently()).slice(1),
      database.get('stock_movements').prepareCreateFromDirtyRaw(taken),
    ])
    await expect(failing).rejects.toThrow('UNIQUE')
    expect(flows.map((flow) => flow.amount)).toEqual([100])
    // The records themselves are checked, not just the tables: they must have lost the prepared
    // amount and the mark of destruction.
    expect(movements.map((row) => row.syncStatus)).toEqual(['created', 'created'])
    expect(await readFigures(database)).toEqual({ stock: { red: 5, blue: 5 }, owed: 100 })
    expect(await isReady()).toBe(true)
    // A normal sale afterwards shows that the failure has left nothing behind that blocks or
    // distorts the next commit: red 5 - 2 = 3, owed 100 + 20.
    await commit(database, () => sell(database, 'red', 2))
    expect(await readFigures(database)).toEqual({ stock: { red: 3, blue: 5 }, owed: 120 })
  })

  it('finds the context of its own write, never that of an earlier one', async () => {
    await writeWithProjections(database, 'test', async (context) => {
      expect(requireProjectionWriteContext(database)).toBe(context)
    })
    // Outside the write there is no context left to find, so the call throws instead of returning
    // the finished one.
    expect(() => requireProjectionWriteContext(database)).toThrow('has not loaded')
  })

  it('is the only way in for rows that change stock', async () => {
    // The same rows that a commit accepts are rejected when they are batched directly.
    const around = database.write(() => database.batch([...sell(database, 'red', 2)]))
    await expect(around).rejects.toThrow('stock_movements is written through writeWithProjections')
  })

  it('too large to be added up at once is caught up by what it changed alone', async () => {
    await damageStockOf('blue')
    await commitLarge(database, () => sell(database, 'red', 1))
    expect(await isReady()).toBe(false)
    // A further commit while the projection is outdated must be caught up too: red 5 - 1 - 1 = 3.
    await commit(database, () => sell(database, 'red', 1))
    await stock.rebuildPendingTenants()
    expect(await isReady()).toBe(true)
    // Blue still shows the planted 99, which proves that the ledger was not added up as a whole.
    expect(await readProjectedStock(database)).toEqual({ red: 3, blue: 99 })
  })

  it('that left no hints has everything built anew, even if the clock stands still', async () => {
    await damageStockOf('blue')
    // With the time fixed at 0, timestamps can't tell the commits apart, so the missing hints must
    // be noticed in some other way.
    vi.spyOn(Date, 'now').mockReturnValue(0)
    await commitLarge(database, () => sell(database, 'red', 1))
    await writeWithProjections(database, 'test', (context) =>
      context.commit(sell(database, 'red', 1), [], { publishHints: false }),
    )
    await stock.rebuildPendingTenants()
    vi.restoreAllMocks()
    // Blue is back at 5, which only a whole build brings about, as no commit here concerned it.
    expect(await readProjectedStock(database)).toEqual({ red: 3, blue: 5 })
  })

  it('made while the stock is being built is counted', async () => {
    // Many SKUs, to keep the build going long enough for commits to fall into it.
    const skus = Array.from({ length: 100 }, (_, index) => `sku-${index}`)
    await stockUp(database, skus)
    await invalidateProjection(database, 'inventory', TENANT)
    let isBuilding = true
    // Not awaited, so that the sales below run alongside the build. The flag ends them once it is
    // done.
    const rebuild = stock.rebuildPendingTenants().then(() => {
      isBuilding = false
    })
    for (const sku of skus) {
      if (isBuilding) await commit(database, () => sell(database, sku, 1))
    }
    await rebuild
    // Compared with the ledger instead of fixed numbers, since how many sales fit into the build
    // varies from run to run.
    expect(await readProjectedStock(database)).toEqual((await readLedgers(database)).stock)
  })
})

describe('a projection that is wrong', () => {
  it('is found by comparing it with the ledger, and built anew', async () => {
    await damageStockOf('blue')
    await verifyProjection(database, STOCK)
    // The comparison itself withdraws readiness; the figures are put right by the rebuild that
    // follows.
    expect(await isReady()).toBe(false)
    await stock.rebuildPendingTenants()
    expect(await readProjectedStock(database)).toEqual({ red: 5, blue: 5 })
    // A second comparison, now with correct figures, must leave the projection ready.
    await verifyProjection(database, STOCK)
    expect(await isReady()).toBe(true)
  })

  it('is built anew when two rows contradict each other about its state', async () => {
    const ready = { tenant_id: TENANT, initial_build_completed: true, projection_version: 1 }
    // Adds a second state row for the same tenant. It claims a completed build, yet the projection
    // must not count as ready while there are two.
    await storeRows(database, { inventory_projection_meta: [ready] })
    await damageStockOf('blue')
    expect(await isReady()).toBe(false)
    await stock.rebuildPendingTenants()
    expect(await isReady()).toBe(true)
    expect(await readProjectedStock(database)).toEqual({ red: 5, blue: 5 })
  })

  it('can be computed anew by SKU', async () => {
    await damageStockOf('blue')
    const scopes = [{ type: 'sku' as const, id: 'blue' }]
    // No operations, just an invalidation: the commit adds up the named SKU from the ledger, and
    // blue goes from 99 back to 5.
    await writeWithProjections(database, 'test', (context) =>
      context.commit([], [{ ...STOCK, scopes }]),
    )
    expect(await readProjectedStock(database)).toEqual({ red: 5, blue: 5 })
  })
})

it('no rebuild runs while the database is being wiped', async () => {
  // Gives the rebuild something to do; with a ready projection the test would prove nothing.
  await invalidateProjection(database, 'inventory', TENANT)
  const resume = await pauseProjectionRebuilds(database)
  // Kept as a promise, because the rebuild waits for resume(): awaiting it here would block the
  // test.
  const held = stock.rebuildPendingTenants()
  await database.write(() => database.unsafeResetDatabase())
  await fillShop(database)
  // Still not ready although the shop is filled again, so the held rebuild has not run yet.
  expect(await isReady()).toBe(false)
  resume()
  await held
  await stock.ensureProjectionReadyForTenant(TENANT)
  expect(await readProjectedStock(database)).toEqual({ red: 5, blue: 5 })
})
