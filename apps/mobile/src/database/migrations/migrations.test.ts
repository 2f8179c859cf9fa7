/*
 * Creates files as they stood at an earlier version, fills them with plain SQL, upgrades them and
 * reads back what is left. A test about rows starts at the version just before the step that it is
 * about, but the later steps run as well, so its rows have to survive those too. The first two
 * tests compare structure instead: one the finished file, the other the column types that the
 * steps declare.
 */
import { describe, expect, test } from 'vitest'
import type { SqliteConnection, SqliteRow, SqliteValue } from '../../platform/sqlite/connection'
import { openNodeSqlite } from '../../platform/sqlite/nodeSqlite'
import { schema } from '../schema'
import { migrations } from './index'
import { bringUpToDate, createOlderFile } from './olderFile'

describe('an upgraded file has the tables, columns and indexes of a new one', () => {
  test('from the first version', async () => {
    const newFile = await structure(await bringUpToDate(await openNodeSqlite(':memory:')))
    // Starting from version 1 takes the file through every step there is, so one comparison covers
    // them all.
    const file = await bringUpToDate(await createOlderFile(1))
    expect(await structure(file), UPGRADE).toEqual(newFile)
  })

  // SQLite keeps no types: they decide what the rows of an older file hold in an added column.
  test('with the types of the schema', () => {
    for (const step of migrations.sortedMigrations.flatMap(({ steps }) => steps)) {
      // A step of plain SQL declares no columns. The other two kinds keep theirs in different
      // places.
      if (step.type === 'sql') continue
      const [table, columns] =
        step.type === 'add_columns'
          ? [step.table, step.columns]
          : [step.schema.name, step.schema.columnArray]
      // Version 8 creates this table and version 9 drops it, so the schema has nothing to compare
      // it with.
      if (table === 'customer_order_completions') continue
      // The schema's table may have more columns than one step brings, but those of the step must
      // match in type, optional and indexed.
      expect(schema.tables[table]?.columnArray).toEqual(expect.arrayContaining(columns))
    }
  })
})

const UPGRADE =
  'Devices in use get what is new in the tables by a step for a version of its own, at the end of migrations/index.ts, and by a higher MOBILE_DB_SCHEMA_VERSION'

test('a catalogue price of 0 becomes no price', async () => {
  // The rows have no business_id, so the steps that leave one row of each product don't take them
  // for rivals, and all three prices can be read back. 0.5 and null show that nothing but 0 is
  // changed.
  const file = await createOlderFile(9)
  const prices = [0, 0.5, null]
  await insert(
    file,
    'products',
    prices.map((cost_price) => ({ cost_price, ...HEAD })),
  )
  await insert(
    file,
    'product_skus',
    prices.map((retail_price) => ({ retail_price, ...HEAD })),
  )
  await bringUpToDate(file)
  expect(await column(file, 'select cost_price from products')).toEqual([null, 0.5, null])
  expect(await column(file, 'select retail_price from product_skus')).toEqual([null, 0.5, null])
})

describe('prices by the pack become prices by the piece', () => {
  // A row holds is_pack_price, pack_ratio, unit_price, unit_cost_snapshot and total_cost; prices
  // holds the expected unit_price and unit_cost_snapshot. In the first case 120 / 12 = 10 and 60 /
  // 12 = 5. In the second the total of 30 leaves the cost at 60 while the price is still divided.
  test.each([
    { row: [1, 12, 120, 60, null], prices: [10, 5], rule: 'price and cost are divided' },
    { row: [1, 12, 120, 60, 30], prices: [10, 60], rule: 'a cost with a total was per piece' },
    { row: [1, 3, 100, null, null], prices: [33.33333333, null], rule: '8 decimals are kept' },
    { row: [0, 12, 120, 60, null], prices: [120, 60], rule: 'a price by the piece stays' },
    { row: [1, 1, 120, 60, null], prices: [120, 60], rule: 'a pack of one is no pack' },
    { row: [1, null, 120, 60, null], prices: [120, 60], rule: 'an unknown pack is no pack' },
  ])('on document lines: $rule', async ({ row, prices }) => {
    const [is_pack_price = null, pack_ratio = null, unit_price = null, cost = null, total = null] =
      row
    const file = await createOlderFile(16)
    await insert(file, 'sales_order_details', [
      { is_pack_price, pack_ratio, unit_price, unit_cost_snapshot: cost, total_cost: total },
    ])
    await bringUpToDate(file)
    expect(
      await query(file, 'select unit_price, unit_cost_snapshot from sales_order_details'),
    ).toEqual([{ unit_price: prices[0], unit_cost_snapshot: prices[1] }])
  })

  test('in the catalogue by the pack that the product had last', async () => {
    const file = await createOlderFile(16)
    const pack = { tenant_id: 't', product_business_id: 'packed', is_deleted: 0 }
    // Only the ratio of 10 may count, which gives 120 / 10 = 12. The older pack would give 20, the
    // deleted one 24 and the other tenant's 30, so a wrong choice shows in the price.
    await insert(file, 'product_unit_conversions', [
      { ...pack, pack_ratio: 10, last_modified: 2 },
      { ...pack, pack_ratio: 6, last_modified: 1 },
      { ...pack, pack_ratio: 5, last_modified: 3, is_deleted: 1 },
      { ...pack, pack_ratio: 4, last_modified: 3, tenant_id: 'other' },
    ])
    const priced = { ...HEAD, is_pack_price: 1, cost_price: 120, retail_price: null }
    await insert(file, 'products', [
      { ...priced, business_id: 'packed' },
      { ...priced, business_id: 'without pack' },
    ])
    // Its own business_id matches no pack: the ratio has to be found through product_business_id.
    await insert(file, 'product_skus', [
      { ...priced, business_id: 'sku', product_business_id: 'packed' },
    ])
    await bringUpToDate(file)
    expect(await query(file, 'select cost_price, retail_price from products')).toEqual([
      { cost_price: 12, retail_price: null },
      { cost_price: 120, retail_price: null },
    ])
    expect(await column(file, 'select cost_price from product_skus')).toEqual([12])
  })
})

describe('one row is left of each product', () => {
  // Fields that a row leaves out come from HEAD, so 'unsent' has last_modified 1 and still wins
  // against two rows with 9. Only 'created' protects a row like this; 'updated' does not.
  test.each([
    {
      rule: 'history goes',
      rows: [
        { id: 'old', is_latest: 0, last_modified: 9 },
        { id: 'head', last_modified: 1 },
      ],
      left: ['head'],
    },
    {
      rule: 'an unsent product stays, however old',
      rows: [
        { id: 'synced', last_modified: 9 },
        { id: 'unsent', _status: 'created' },
        { id: 'changed', _status: 'updated', last_modified: 9 },
      ],
      left: ['unsent'],
    },
    {
      rule: 'the one changed last stays',
      rows: [{ id: 'earlier' }, { id: 'later', last_modified: 2 }],
      left: ['later'],
    },
    {
      rule: 'of equals the first stays',
      rows: [{ id: 'first' }, { id: 'second' }],
      left: ['first'],
    },
    {
      rule: 'deleted rows, other tenants and rows without an identity are no rivals',
      rows: [
        { id: 'live' },
        { id: 'deleted', is_deleted: 1 },
        { id: 'elsewhere', tenant_id: 'other' },
        { id: 'nameless', business_id: '' },
        { id: 'nameless too', business_id: '' },
      ],
      left: ['deleted', 'elsewhere', 'live', 'nameless', 'nameless too'],
    },
  ])('$rule', async ({ rows, left }) => {
    const file = await createOlderFile(18)
    await insert(
      file,
      'products',
      rows.map((row) => ({ ...HEAD, business_id: 'coat', ...row })),
    )
    await bringUpToDate(file)
    // Sorted by id, so the lists in left have to be in alphabetical order.
    expect(await column(file, 'select id from products order by id')).toEqual(left)
  })

  test('what referred to a row that went refers to the one that stayed', async () => {
    const file = await createOlderFile(18)
    await insert(file, 'products', [
      { ...HEAD, id: 'gone', business_id: 'coat' },
      { ...HEAD, id: 'stays', business_id: 'coat', last_modified: 2 },
      { ...HEAD, id: 'nameless', business_id: '' },
    ])
    const sku = { ...HEAD, product_id: 'gone', product_business_id: 'coat' }
    // 'black again' was changed last and stays, and its product_id moves from 'gone' to 'stays' by
    // way of product_business_id. 'white' has an empty one, which must not match the product whose
    // business_id is empty too, so its product_id is left alone.
    await insert(file, 'product_skus', [
      { ...sku, id: 'black', business_id: 'black' },
      { ...sku, id: 'black again', business_id: 'black', last_modified: 2 },
      { ...sku, id: 'white', business_id: 'white', product_business_id: '' },
    ])
    // 'moved' follows its SKU to the row that stayed, 'right' already points there, and
    // 'pointless' is deleted because no SKU has its sku_id.
    await insert(file, 'stock_alerts', [
      { id: 'moved', sku_id: 'black' },
      { id: 'right', sku_id: 'black again' },
      { id: 'pointless', sku_id: 'no such row' },
    ])
    await bringUpToDate(file)
    expect(await query(file, 'select id, product_id from product_skus order by id')).toEqual([
      { id: 'black again', product_id: 'stays' },
      { id: 'white', product_id: 'gone' },
    ])
    expect(await query(file, 'select id, sku_id from stock_alerts order by id')).toEqual([
      { id: 'moved', sku_id: 'black again' },
      { id: 'right', sku_id: 'black again' },
    ])
  })
})

test('stock that was counted with those rows counts as out of date', async () => {
  const file = await createOlderFile(19)
  const ready = { needs_rebuild: 0, initial_build_completed: 1, projection_version: 1 }
  await insert(file, 'inventory_projection_meta', [ready])
  await bringUpToDate(file)
  expect(
    await query(
      file,
      'select needs_rebuild, initial_build_completed from inventory_projection_meta',
    ),
  ).toEqual([{ needs_rebuild: 1, initial_build_completed: 0 }])
})

/**
 * A live, synced row. Callers spread it before their own fields where those have to override it.
 */
const HEAD = { tenant_id: 't', is_latest: 1, is_deleted: 0, last_modified: 1, _status: 'synced' }

type Row = Readonly<Record<string, SqliteValue>>

async function insert(
  connection: SqliteConnection,
  table: string,
  rows: readonly Row[],
): Promise<void> {
  // Each row gets its own statement, since rows of one call may have different fields. Keys and
  // values of an object come in the same order, so each value meets its place. Rows go in one
  // after another, which the test that keeps the first of equals needs.
  for (const row of rows) {
    const names = Object.keys(row)
    const places = names.map(() => '?')
    const sql = `insert into ${table} (${names.join()}) values (${places.join()})`
    await (await connection.prepare(sql)).run(Object.values(row))
  }
}

async function query(connection: SqliteConnection, sql: string): Promise<readonly SqliteRow[]> {
  return (await connection.prepare(sql)).all([])
}

/**
 * Meant for a select of one column: with more, the values of a row would follow one another in the
 * same flat list.
 */
async function column(connection: SqliteConnection, sql: string): Promise<readonly SqliteValue[]> {
  return (await query(connection, sql)).flatMap((row) => Object.values(row))
}

/** Tables with their columns, and indexes, whatever their order and the wording of their SQL. */
async function structure(connection: SqliteConnection): Promise<readonly string[]> {
  const columns = await column(
    connection,
    `select t.name || '.' || c.name from sqlite_master t, pragma_table_info(t.name) c
     where t.type = 'table'`,
  )
  // Gives lines such as 'products products_category_id (category_id)'. The condition on key leaves
  // out the rowid, which index_xinfo lists as well. For a partial index the condition is cut from
  // its SQL, starting at ' WHERE ' in capitals, and is compared as it is written.
  const indexes = await column(
    connection,
    `select m.tbl_name || ' ' || m.name || iif(i."unique", ' unique (', ' (')
       || (select group_concat(name || iif("desc", ' desc', ''), ', ')
           from pragma_index_xinfo(m.name) where key) || ')'
       || iif(i.partial, substr(m.sql, instr(m.sql, ' WHERE ')), '')
     from sqlite_master m join pragma_index_list(m.tbl_name) i on i.name = m.name
     where m.type = 'index'`,
  )
  // Version 11 leaves these in an older file while a new one lacks them, so they would always
  // differ. The dot and the space end the table's name: 'units.' matches its columns, 'units ' its
  // indexes, and no table whose name merely begins that way.
  const retired = ['units.', 'units ', 'products.unit_id']
  return [...columns, ...indexes]
    .map(String)
    .filter((part) => !retired.some((name) => part.startsWith(name)))
    .sort()
}
