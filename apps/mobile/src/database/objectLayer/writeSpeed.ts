/*
 * Times three kinds of writes through the object layer and again in bare SQL. Both ways share one
 * connection and one table, so the difference is what the object layer itself costs. Each kind
 * runs several rounds, and the medians of its times become one result. The kinds build on each
 * other: the updates need the rows that the creations leave behind.
 */
import { appSchema, Database, Model, Q, tableSchema } from '@nozbe/watermelondb'
import type { OpenSqlite, SqliteConnection } from '../../platform/sqlite/connection'
import { SqliteAdapter } from './adapter'
import { encodeWrites } from './encodeWrites'
import { SqliteSession } from './session'

/** Milliseconds of the same work through the object layer and in bare SQL, on one connection. */
export interface WriteSpeed {
  readonly work: string
  readonly objectLayer: number
  readonly bareSql: number
  /** The object layer may take this many times as long as bare SQL. */
  readonly wanted: number
}

/**
 * With an odd number the median is a time that was really measured: of 9 sorted times the one at
 * index 4.
 */
const ROUNDS = 9
const text = (name: string) => ({ name, type: 'string' }) as const
const number = (name: string) => ({ name, type: 'number' }) as const

/** As wide and as indexed as the shop's stock ledger, its longest table. */
const schema = appSchema({
  version: 1,
  tables: [
    tableSchema({
      name: 'movements',
      columns: [
        ...['tenant_id', 'shop_id', 'sku_id'].map((name) => ({ ...text(name), isIndexed: true })),
        ...['occurred_at', 'last_modified'].map((name) => ({ ...number(name), isIndexed: true })),
        ...['sku', 'type', 'reference_type', 'reference_no', 'remark', 'operated_by'].map(text),
        ...['quantity', 'unit_cost', 'total_cost', 'unit_price', 'created_at'].map(number),
        { name: 'is_deleted', type: 'boolean' },
      ],
    }),
  ],
})

class Movement extends Model {
  static override table = 'movements'

  set remark(remark: string) {
    this._setRaw('remark', remark)
  }
}

export async function measureWrites(
  openSqlite: OpenSqlite,
  dbName: string,
): Promise<readonly WriteSpeed[]> {
  let connection: SqliteConnection | undefined
  const adapter = new SqliteAdapter({
    dbName,
    schema,
    // Keeps hold of the connection that the adapter opens, so that the bare statements run on the
    // very same one.
    openSqlite: async (name) => {
      connection = await openSqlite(name)
      return connection
    },
  })
  const database = new Database({ adapter, modelClasses: [Movement] })
  await adapter.whenReady()
  if (connection === undefined) throw new Error('The adapter is ready without a connection')

  const speeds: WriteSpeed[] = []
  // The creations have to come first, since both kinds of updates work on their rows. With none in
  // the table the updates would loop over nothing.
  for (const measure of [measureCreations, measureUpdates, measureSingleUpdates]) {
    const rounds: WriteSpeed[] = []
    // One round waits for the other; at the same time they would disturb each other's rows and
    // times.
    for (let round = 0; round < ROUNDS; round++) rounds.push(await measure(database, connection))
    speeds.push(median(rounds))
  }
  return speeds
}

async function measureCreations(
  database: Database,
  connection: SqliteConnection,
): Promise<WriteSpeed> {
  // Both halves start from an empty table and outside the measured time. The second emptying is
  // needed too: the bare SQL inserts the same ids again.
  await database.write(() => database.unsafeResetDatabase())
  const movements = database.get<Movement>('movements')
  const rows = Array.from({ length: 5000 }, (_, index) => movementRow(index))
  let records: Movement[] = []
  const objectLayer = await milliseconds(() =>
    database.write(() => {
      // Whoever writes thousands of them has them as rows: balances, a merge, what a server sent.
      records = rows.map((row) => movements.prepareCreateFromDirtyRaw(row))
      return database.batch(records)
    }),
  )

  await database.write(() => database.unsafeResetDatabase())
  // It starts from the same values, which have to become SQL's own in either case.
  const bareSql = await milliseconds(async () => {
    // The raw values come from the records made in the first half, so `records` has to be filled
    // by then. Preparing those records counts only towards the object layer.
    const writes = encodeWrites(
      records.map((record) => ['create', 'movements', record._raw]),
      schema,
    )
    const session = new SqliteSession(connection)
    for (const write of writes) {
      // A write may have no statement to run; it is passed over.
      const statement = await write.statement(session)
      if (statement) await session.run(...statement)
    }
  })
  return { work: '5,000 created records', objectLayer, bareSql, wanted: 1.5 }
}

/** Works on the rows that the bare statement of the creations has left, all in one transaction. */
async function measureUpdates(
  database: Database,
  connection: SqliteConnection,
): Promise<WriteSpeed> {
  // Fetched before the clock starts, so reading counts for neither side.
  const movements = await someMovements(database)
  const objectLayer = await milliseconds(() =>
    database.write(() => database.batch(movements.map(prepareRemark))),
  )
  const update = await connection.prepare(BARE_UPDATE)
  const bareSql = await milliseconds(async () => {
    // One transaction around all the updates, as the single batch of the object layer has. Without
    // it each statement would commit by itself and the comparison would be with other work.
    await connection.execute('begin')
    for (const { id } of movements) await update.run(['and again', 'updated', 'remark', id])
    await connection.execute('commit')
  })
  return { work: '1,000 records updated in one write', objectLayer, bareSql, wanted: 4 }
}

/** Each update is on the disk before the next begins. */
async function measureSingleUpdates(
  database: Database,
  connection: SqliteConnection,
): Promise<WriteSpeed> {
  const movements = await someMovements(database)
  const objectLayer = await milliseconds(async () => {
    // A write of its own for each record, awaited before the next, where `measureUpdates` hands
    // over all of them in one batch.
    for (const movement of movements) {
      await database.write(() => database.batch(prepareRemark(movement)))
    }
  })
  const update = await connection.prepare(BARE_UPDATE)
  const bareSql = await milliseconds(async () => {
    // Without a `begin` SQLite commits after each statement, which is the counterpart of one write
    // per record.
    for (const { id } of movements) await update.run(['and again', 'updated', 'remark', id])
  })
  return { work: '1,000 records updated one by one', objectLayer, bareSql, wanted: 4 }
}

/**
 * The values are bound by position: remark, `_status`, `_changed`, id. The two columns in the
 * middle are the object layer's bookkeeping, which bare SQL has to write as well to do the same
 * work.
 */
const BARE_UPDATE =
  'update "movements" set "remark" = ?, "_status" = ?, "_changed" = ? where "id" = ?'

function someMovements(database: Database): Promise<Movement[]> {
  return database.get<Movement>('movements').query(Q.take(1000)).fetch()
}

/**
 * Only prepares the change. The caller has to pass the record to `database.batch` in the same
 * write, or nothing is stored.
 */
function prepareRemark(movement: Movement): Movement {
  return movement.prepareUpdate(() => {
    movement.remark = 'counted again'
  })
}

/**
 * The same index gives the same row, so each round writes equal data. SKUs repeat after 997 rows:
 * index 1000 has the SKU number 3 and the quantity -1, and 5,000 rows make five or six movements
 * for each SKU.
 */
function movementRow(index: number) {
  const now = 1_766_476_800_000 + index
  return {
    id: `3c2b1a0f-9e8d-4c7b-8a6f-${String(index).padStart(12, '0')}`,
    tenant_id: 'b7c1f9d2-6a0e-4b2c-9d3f-0a1b2c3d4e5f',
    shop_id: '0f9e8d7c-6b5a-4c3d-8e2f-1a0b9c8d7e6f',
    sku_id: `5d4c3b2a-1f0e-4d9c-8b7a-${String(index % 997).padStart(12, '0')}`,
    occurred_at: now,
    last_modified: now,
    sku: `D${index % 997}__黑色__38`,
    type: 'sale',
    reference_type: 'sales',
    reference_no: `SO-${now}`,
    remark: '',
    operated_by: '7e6f5a4b-3c2d-4e1f-9a0b-c1d2e3f4a5b6',
    quantity: -1 - (index % 5),
    unit_cost: 33.33333333,
    total_cost: -66.67,
    unit_price: 99.9,
    created_at: now,
    is_deleted: false,
  }
}

async function milliseconds(work: () => Promise<unknown>): Promise<number> {
  const start = performance.now()
  await work()
  return performance.now() - start
}

/** Each time for itself: a pause of the machine in one round says nothing about the other rounds. */
function median(rounds: readonly WriteSpeed[]): WriteSpeed {
  const [first] = rounds
  if (first === undefined) throw new Error('Nothing was measured')
  // Sorts a copy, and by number: the default order compares as text and would put 10 before 9.
  const middle = (times: readonly number[]) =>
    [...times].sort((one, other) => one - other)[Math.floor(times.length / 2)] ?? Number.NaN
  // The two medians are taken separately and may stem from different rounds. `work` and `wanted`
  // are the same in all rounds, so the first one's will do.
  return {
    ...first,
    objectLayer: middle(rounds.map((round) => round.objectLayer)),
    bareSql: middle(rounds.map((round) => round.bareSql)),
  }
}
