import './src/platform/pinyin/dictionary'
import { measureSales } from './src/bookkeeping/services/saleSpeed'
import { createBigShop } from './src/database/bigShop/createBigShop'
import { measureWrites } from './src/database/objectLayer/writeSpeed'
import { openSqlite } from './src/platform/sqlite/openSqlite'
import { measureReads } from './src/queries/readSpeed'
import { measureSearches } from './src/queries/search/searchSpeed'
import { measureLists } from './src/screens/documentCentre/timelineSpeed'
import {
  beginFirstPull,
  type HalfPulledDevice,
  measureFirstPull,
  type NewDevice,
} from './src/services/sync/pullSpeed'

const BIG_SHOP = 'corvane-big-shop'

const benchmarks = {
  writes: () => measureWrites(openSqlite, 'corvane-benchmark'),
  searches: async () => {
    await createBigShop(openSqlite, BIG_SHOP)
    return measureSearches(openSqlite, BIG_SHOP)
  },
  reads: async () => {
    await createBigShop(openSqlite, BIG_SHOP)
    return measureReads(openSqlite, BIG_SHOP)
  },
  lists: async () => {
    await createBigShop(openSqlite, BIG_SHOP)
    return measureLists(openSqlite, BIG_SHOP)
  },
  sales: async () => {
    await createBigShop(openSqlite, BIG_SHOP)
    return measureSales(openSqlite, BIG_SHOP)
  },
  firstPull: (device: NewDevice) => measureFirstPull(openSqlite, device),
  beginFirstPull: (device: HalfPulledDevice) => beginFirstPull(openSqlite, device),
}

export type Benchmarks = typeof benchmarks

declare global {
  var corvaneBenchmarks: Benchmarks
}

globalThis.corvaneBenchmarks = benchmarks

/** Stands in for the application while its speed in a browser is measured. */
export function App() {
  return null
}
