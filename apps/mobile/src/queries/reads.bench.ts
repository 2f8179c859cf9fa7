import type { Measurement } from '../../../../tools/bench'
import { measureInBrowser } from '../../../../tools/benchBrowser'
import { bigShopFile } from '../database/bigShop/bigShopFile'
import { openNodeSqlite } from '../platform/sqlite/nodeSqlite'
import { measureReads, type ReadSpeed } from './readSpeed'

/** A browser's SQLite works in another thread and at a third of the speed. */
const BROWSER_FACTOR = 4

export async function measure(): Promise<readonly Measurement[]> {
  const inNode = await measureReads(openNodeSqlite, await bigShopFile())
  const inBrowser = await measureInBrowser((benchmarks) => benchmarks.reads())
  return [
    ...inNode.map((speed) => toMeasurement('Node', 1, speed)),
    ...inBrowser.map((speed) => toMeasurement('browser', BROWSER_FACTOR, speed)),
  ]
}

function toMeasurement(
  place: string,
  factor: number,
  { what, wanted, read, bareSql }: ReadSpeed,
): Measurement {
  return {
    what: `${place}, ${what}, ms`,
    value: read,
    wanted: wanted * factor,
    details: `bare SQL ${bareSql.toFixed(1)}`,
  }
}
