/*
 * Times the same sale of 10 lines in Node and then in a browser, one after the other so that
 * neither run slows the other, and sets each beside the 50 ms wanted.
 */
import type { Measurement } from '../../../../../tools/bench'
import { measureInBrowser } from '../../../../../tools/benchBrowser'
import { bigShopFile } from '../../database/bigShop/bigShopFile'
import { openNodeSqlite } from '../../platform/sqlite/nodeSqlite'
import { measureSales } from './saleSpeed'

export async function measure(): Promise<readonly Measurement[]> {
  const inNode = await measureSales(openNodeSqlite, await bigShopFile())
  const inBrowser = await measureInBrowser((benchmarks) => benchmarks.sales())
  return [
    { what: 'a sale of 10 lines from submit to committed, ms', wanted: 50, ...inNode },
    { what: 'the same in a browser, ms', wanted: 50, ...inBrowser },
  ]
}
