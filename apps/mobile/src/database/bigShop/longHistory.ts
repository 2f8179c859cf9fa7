import type { Database } from '@nozbe/watermelondb'
import { fetchSqlRows } from '../projections/projectionRows'
import { idOf, insertRows, numbersTo, text } from './rowsSql'

const SALES = 100_000
/** Numbers from here on are free. */
const FIRST_NUMBER = 900_000_000

/**
 * Goods without a code are all sold as one SKU, which has a hundred thousand movements after some years.
 * Answers its business id. The projections hear nothing of it and must be built anew.
 */
export async function addLongHistory(database: Database): Promise<string> {
  const [sku] = await fetchSqlRows(database, 'select business_id from product_skus limit 1', [])
  const id = String(sku?.business_id)
  const sales = insertRows(
    'stock_movements',
    `${FIRST_NUMBER} + number`,
    {
      shop_id: idOf('shops', '1'),
      sku_business_id: text(id),
      quantity: '-1',
      type: "'sale'",
      reference_type: "'sales'",
      occurred_at: 'at',
      operated_at: 'at',
    },
    `(select number, ${Date.UTC(2025, 0, 1)} + number * 60000 as at from ${numbersTo(SALES)})`,
  )
  await database.adapter.unsafeExecute({ sqls: [[sales, []]] })
  return id
}
