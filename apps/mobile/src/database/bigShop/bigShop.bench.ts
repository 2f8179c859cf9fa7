import type { Measurement } from '../../../../../tools/bench'
import { openNodeSqlite } from '../../platform/sqlite/nodeSqlite'
import { bootstrapDatabase } from '../bootstrap'
import { markInventoryProjectionNeedsRebuild } from '../projections/engine/invalidate'
import { createProjectionService } from '../projections/engine/service'
import { writeWithProjections } from '../projections/engine/writeContext'
import { rebuildStockInBareSql, sellInBareSql } from './bareSql'
import { bigShopFile } from './bigShopFile'
import { exampleSales } from './exampleSales'
import { TENANT_ID } from './rowsSql'

const OPENINGS = 9
const SALES = 50

/** What a shop waits for most, beside the least that SQLite itself needs for it. */
export async function measure(): Promise<readonly Measurement[]> {
  const path = await bigShopFile()
  // The first opening also looks at every index, as after the first download.
  const { database } = await openShop(path)
  const bare = await openNodeSqlite(path)
  const stock = createProjectionService(database, 'inventory')
  const debts = createProjectionService(database, 'partnerAccount')
  await stock.ensureProjectionReadyForTenant(TENANT_ID)
  await debts.ensureProjectionReadyForTenant(TENANT_ID)

  const opening = await compare(
    OPENINGS,
    () => openShop(path),
    async () => {
      const connection = await openNodeSqlite(path)
      await connection.execute('select count(*) from inventory_projection_meta')
    },
  )

  const sales = await exampleSales(database, 2 * SALES)
  const sale = await compare(
    SALES,
    (round) => {
      const rows = Object.entries(sales[round] ?? {})
      return writeWithProjections(database, 'sell', (context) =>
        context.commit(
          rows.flatMap(([table, ofTable]) =>
            ofTable.map((row) => database.get(table).prepareCreateFromDirtyRaw(row)),
          ),
        ),
      )
    },
    (round) => sellInBareSql(bare, sales[SALES + round] ?? {}),
  )

  await markInventoryProjectionNeedsRebuild(database, TENANT_ID)
  const rebuild = await compare(
    1,
    () => stock.rebuildPendingTenants(),
    () => rebuildStockInBareSql(bare, TENANT_ID),
  )
  await bare.close()
  return [
    { what: 'opening the database, ms', wanted: 300, ...opening },
    { what: 'a sale of 10 lines with its stock and debt, ms', wanted: 50, ...sale },
    { what: 'all stock balances anew, ms', wanted: 5000, ...rebuild },
  ]
}

function openShop(path: string) {
  return bootstrapDatabase({
    openSqlite: () => openNodeSqlite(path),
    keyValue: { removeMany: async () => {} },
    registerServices: () => {},
    log: { info: () => {}, warn: console.warn, error: console.error },
  })
}

async function compare(
  rounds: number,
  work: (round: number) => Promise<unknown>,
  bareWork: (round: number) => Promise<unknown>,
): Promise<Pick<Measurement, 'value' | 'details'>> {
  const times = await milliseconds(rounds, work)
  const bareTimes = await milliseconds(rounds, bareWork)
  const slowest = Math.max(...times).toFixed(1)
  const details = `bare SQL ${median(bareTimes).toFixed(1)}; slowest of ${rounds}: ${slowest}`
  return { value: median(times), details }
}

async function milliseconds(
  rounds: number,
  work: (round: number) => Promise<unknown>,
): Promise<readonly number[]> {
  const times: number[] = []
  for (let round = 0; round < rounds; round++) {
    const start = performance.now()
    await work(round)
    times.push(performance.now() - start)
  }
  return times
}

function median(times: readonly number[]): number {
  const sorted = [...times].sort((one, other) => one - other)
  return sorted[Math.floor(sorted.length / 2)] ?? Number.NaN
}
