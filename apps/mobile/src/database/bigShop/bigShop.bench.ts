/*
 * Times four waits of a big shop: opening the database, a sale, the same sale with goods of a long
 * history, and counting all stock anew. `compare` runs the application's way first and then plain
 * SQL on the same file, and each result stands beside the time that is wanted. The steps build on
 * each other: the projections are made ready before the first sale, and the long history comes
 * only after the other figures are taken, so that it can't slow them.
 */
import type { Database } from '@nozbe/watermelondb'
import type { Measurement } from '../../../../../tools/bench'
import { openNodeSqlite } from '../../platform/sqlite/nodeSqlite'
import type { SqliteSession } from '../objectLayer/session'
import { invalidateProjection } from '../projections/engine/invalidate'
import { createProjectionService } from '../projections/engine/service'
import { writeWithProjections } from '../projections/engine/writeContext'
import { rebuildStockInBareSql, sellInBareSql } from './bareSql'
import { bigShopFile } from './bigShopFile'
import { type Comparison, compare } from './compare'
import { exampleSales, type SaleRows } from './exampleSales'
import { addLongHistory } from './longHistory'
import { openShop } from './openShop'
import { TENANT_ID } from './rowsSql'

const OPENINGS = 9
const SALES = 20
/** Even in a queue there is a moment between two customers. */
const BETWEEN_SALES_MS = 600

/** What a shop waits for most, beside the least that SQLite itself needs for it. */
export async function measure(): Promise<readonly Measurement[]> {
  const path = await bigShopFile()
  // The first opening also looks at every index, as after the first download.
  const { database, bare } = await openShop(openNodeSqlite, path)
  const stock = createProjectionService(database, 'inventory')
  const debts = createProjectionService(database, 'partnerAccount')
  await stock.ensureProjectionReadyForTenant(TENANT_ID)
  await debts.ensureProjectionReadyForTenant(TENANT_ID)

  const opening = await compare(
    OPENINGS,
    () => openShop(openNodeSqlite, path),
    async () => {
      // SQLite reads nothing of the file on opening alone; the small query makes it do so.
      const connection = await openNodeSqlite(path)
      await connection.execute('select count(*) from inventory_projection_meta')
    },
  )

  const sale = await measureSales(database, bare)

  await invalidateProjection(database, 'inventory', TENANT_ID)
  // One round only, as the projection was invalidated just once, right before.
  const rebuild = await compare(
    1,
    () => stock.rebuildPendingTenants(),
    () => rebuildStockInBareSql(bare, TENANT_ID),
  )

  const longSold = await addLongHistory(database)
  // The balances are counted anew with the long history before the sales that build on them are
  // timed.
  await invalidateProjection(database, 'inventory', TENANT_ID)
  await stock.rebuildPendingTenants()
  const longSale = await measureSales(database, bare, longSold)
  return [
    { what: 'opening the database, ms', wanted: 300, ...opening },
    { what: 'a sale of 10 lines with its stock and debt, ms', wanted: 50, ...sale },
    { what: 'the same with goods that moved 100,000 times, ms', wanted: 50, ...longSale },
    { what: 'all stock balances anew, ms', wanted: 5000, ...rebuild },
  ]
}

async function measureSales(
  database: Database,
  bare: SqliteSession,
  firstSku?: string,
): Promise<Comparison> {
  // Each side gets sales of its own: the application takes 0 to 19 and bare SQL 20 to 39, so no
  // sale is stored twice.
  const sales = await exampleSales(database, 2 * SALES, firstSku)
  return compare(
    SALES,
    (round) => sell(database, sales[round] ?? {}),
    (round) => sellInBareSql(bare, sales[SALES + round] ?? {}),
    BETWEEN_SALES_MS,
  )
}

function sell(database: Database, sale: SaleRows): Promise<void> {
  // The rows of all tables go into a single commit, so a sale is one write and not one for each
  // table.
  return writeWithProjections(database, 'sell', (context) =>
    context.commit(
      Object.entries(sale).flatMap(([table, rows]) =>
        rows.map((row) => database.get(table).prepareCreateFromDirtyRaw(row)),
      ),
    ),
  )
}
