import { readFileSync, writeFileSync } from 'node:fs'
import { setFlagsFromString } from 'node:v8'
import { runInNewContext } from 'node:vm'

const MEGABYTE = 1024

/** Megabytes that the work takes at its height beyond what the process held before. Linux keeps count of them. */
export async function measurePeakMemory(work: () => Promise<unknown>): Promise<number> {
  setFlagsFromString('--expose-gc')
  runInNewContext('gc')()
  writeFileSync('/proc/self/clear_refs', '5')
  const before = readStatus('VmRSS')
  await work()
  return (readStatus('VmHWM') - before) / MEGABYTE
}

function readStatus(field: string): number {
  const [, kilobytes] =
    new RegExp(`${field}:\\s+(\\d+)`).exec(readFileSync('/proc/self/status', 'utf8')) ?? []
  return Number(kilobytes)
}
