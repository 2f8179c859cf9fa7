/*
 * Runs the write measurements in Node, on a file in a temporary folder, and after that in a
 * browser, then turns the times of both into ratios.
 */
import { mkdtemp, rm } from 'node:fs/promises'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import type { Measurement } from '../../../../../tools/bench'
import { measureInBrowser } from '../../../../../tools/benchBrowser'
import { openNodeSqlite } from '../../platform/sqlite/nodeSqlite'
import { measureWrites, type WriteSpeed } from './writeSpeed'

export async function measure(): Promise<readonly Measurement[]> {
  const folder = await mkdtemp(join(tmpdir(), 'corvane-bench-'))
  const inNode = await measureWrites(openNodeSqlite, join(folder, 'writes.db'))
  await rm(folder, { recursive: true })
  const inBrowser = await measureInBrowser((benchmarks) => benchmarks.writes())
  return [
    ...inNode.map((speed) => timesBareSql('Node', speed)),
    ...inBrowser.map((speed) => timesBareSql('browser', speed)),
  ]
}

/**
 * The ratio has the unit of `wanted`: 30 ms through the object layer against 20 ms in bare SQL
 * gives 1.5.
 */
function timesBareSql(place: string, speed: WriteSpeed): Measurement {
  const { work, objectLayer, bareSql, wanted } = speed
  return {
    what: `${place}, ${work}, times bare SQL`,
    value: objectLayer / bareSql,
    wanted,
    details: `${objectLayer.toFixed(1)} ms against ${bareSql.toFixed(1)} ms`,
  }
}
