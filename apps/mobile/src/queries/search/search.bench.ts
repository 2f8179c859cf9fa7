/*
 * Times the same example searches in two places, in Node on the file of the big shop and in a
 * browser, and turns each speed into one measurement. The wanted time is 16 ms in Node and 100 ms
 * in the browser.
 */
import type { Measurement } from '../../../../../tools/bench'
import { measureInBrowser } from '../../../../../tools/benchBrowser'
import { bigShopFile } from '../../database/bigShop/bigShopFile'
import { openNodeSqlite } from '../../platform/sqlite/nodeSqlite'
import { measureSearches, type SearchSpeed } from './searchSpeed'

/** A search runs at every letter typed: sixteen milliseconds are one frame of the screen. */
export async function measure(): Promise<readonly Measurement[]> {
  // The browser starts only when Node is done, so the two runs don't compete for the processor.
  const inNode = await measureSearches(openNodeSqlite, await bigShopFile())
  const inBrowser = await measureInBrowser((benchmarks) => benchmarks.searches())
  return [
    ...inNode.map((speed) => firstResults('Node', 16, speed)),
    ...inBrowser.map((speed) => firstResults('browser', 100, speed)),
  ]
}

/**
 * Only the search time becomes the value. The bare SQL stands beside it as text with one decimal.
 */
function firstResults(place: string, wanted: number, speed: SearchSpeed): Measurement {
  return {
    what: `${place}, ${speed.what} among 20,000 products, ms`,
    value: speed.search,
    wanted,
    details: `bare SQL ${speed.bareSql.toFixed(1)}`,
  }
}
