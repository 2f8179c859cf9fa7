/*
 * Measures how long the reads of the queries folder take and how much memory they need, on the
 * data of a big shop. Times are taken in this Node process and in a browser, while the memory
 * figures come from a child process that sends back one message. The three steps are awaited in
 * turn, so they do not slow each other down. All results end up in one flat list of measurements.
 */
import { fork } from 'node:child_process'
import { fileURLToPath } from 'node:url'
import type { Measurement } from '../../../../tools/bench'
import { measureInBrowser } from '../../../../tools/benchBrowser'
import { bigShopFile } from '../database/bigShop/bigShopFile'
import { openNodeSqlite } from '../platform/sqlite/nodeSqlite'
import { measureReads, type ReadGrowth, type ReadSpeed } from './readSpeed'

/** A browser's SQLite works in another thread and at a third of the speed. */
const BROWSER_FACTOR = 4

export async function measure(): Promise<readonly Measurement[]> {
  const inNode = await measureReads(openNodeSqlite, await bigShopFile())
  const growths = await readInProcessOfItsOwn(await bigShopFile())
  const inBrowser = await measureInBrowser((benchmarks) => benchmarks.reads())
  // Without a limit of its own for the browser, a read that may take 10 ms in Node may take 40
  // there.
  return [
    {
      what: 'megabytes that all reads take together',
      value: growths.reduce((sum, { megabytes }) => sum + megabytes, 0),
      wanted: 50,
      details: growths.map(({ what, megabytes }) => `${what} ${megabytes.toFixed(0)}`).join(', '),
    },
    ...inNode.map((speed) => toMeasurement('Node', speed.wanted, speed)),
    ...inBrowser.map((speed) =>
      toMeasurement('browser', speed.wantedInBrowser ?? speed.wanted * BROWSER_FACTOR, speed),
    ),
  ]
}

function readInProcessOfItsOwn(file: string): Promise<readonly ReadGrowth[]> {
  return new Promise((resolve, reject) => {
    // `tsx` lets the child run TypeScript. A message settles the promise first, so the reject at a
    // later exit does nothing.
    fork(fileURLToPath(new URL('./readMemory.ts', import.meta.url)), [file], {
      execArgv: ['--import', 'tsx'],
    })
      .once('message', (growths: readonly ReadGrowth[]) => resolve(growths))
      .once('exit', () => reject(new Error('The reads ended without an answer')))
  })
}

function toMeasurement(
  place: string,
  wanted: number,
  { what, read, bareSql }: ReadSpeed,
): Measurement {
  return {
    what: `${place}, ${what}, ms`,
    value: read,
    wanted,
    details: `bare SQL ${bareSql.toFixed(1)}`,
  }
}
