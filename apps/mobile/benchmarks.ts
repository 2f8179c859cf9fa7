import { measureWrites } from './src/database/objectLayer/writeSpeed'
import { openSqlite } from './src/platform/sqlite/openSqlite'

const benchmarks = {
  writes: () => measureWrites(openSqlite, 'corvane-benchmark'),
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
