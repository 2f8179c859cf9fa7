/*
 * Measures the lists of a big shop twice, first with SQLite in Node and then in a browser, and
 * sets each time against the one wanted. The two runs follow each other, so neither slows the
 * other down.
 */
import type { Measurement } from '../../../../../tools/bench'
import { measureInBrowser } from '../../../../../tools/benchBrowser'
import { bigShopFile } from '../../database/bigShop/bigShopFile'
import { openNodeSqlite } from '../../platform/sqlite/nodeSqlite'
import { type ListSpeed, measureLists } from './timelineSpeed'

/** A browser's SQLite works in another thread and at a third of the speed. */
const BROWSER_FACTOR = 4

export async function measure(): Promise<readonly Measurement[]> {
  const inNode = await measureLists(openNodeSqlite, await bigShopFile())
  const inBrowser = await measureInBrowser((benchmarks) => benchmarks.lists())
  return [
    ...inNode.map((speed) => toMeasurement('Node', 1, speed)),
    ...inBrowser.map((speed) => toMeasurement('browser', BROWSER_FACTOR, speed)),
  ]
}

/**
 * The limit grows with the place, the measured time stays as it is: 25 ms wanted in Node become 25
 * * 4 = 100 ms in the browser.
 */
function toMeasurement(
  place: string,
  factor: number,
  { what, wanted, read }: ListSpeed,
): Measurement {
  return { what: `${place}, ${what}, ms`, value: read, wanted: wanted * factor }
}
