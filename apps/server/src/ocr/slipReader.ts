import { once } from 'node:events'
import { join } from 'node:path'
import { Worker } from 'node:worker_threads'
import type { OcrTableData } from '@corvane/shared/recognition'
import type { Picture } from '@corvane/shared/slip-reader'

/** From the folder of the whole, in which every command runs. */
const START = join(process.cwd(), 'apps/server/src/ocr/startReader.mjs')

/** Devices give up after forty seconds. */
const PATIENCE_MS = 30_000
const MOST_AT_ONCE = 2

export interface SlipReader {
  /** Undefined for a picture without a table; "busy" when too many wait already. */
  readonly read: (picture: Picture) => Promise<OcrTableData | undefined | 'busy'>
  readonly close: () => Promise<void>
}

/** The models take a second to load and some memory: a thread begins with the first slip, and stays. */
export function createSlipReader(): SlipReader {
  const idle: Worker[] = []
  const busy = new Set<Worker>()
  return {
    async read(picture) {
      if (busy.size >= MOST_AT_ONCE) return 'busy'
      const worker = idle.pop() ?? startWorker()
      busy.add(worker)
      try {
        const table = await ask(worker, picture)
        idle.push(worker)
        return table
      } catch (error) {
        await worker.terminate()
        throw error
      } finally {
        busy.delete(worker)
      }
    },
    async close() {
      await Promise.all([...idle, ...busy].map((worker) => worker.terminate()))
    },
  }
}

function startWorker(): Worker {
  const worker = new Worker(START)
  worker.unref()
  return worker
}

async function ask(worker: Worker, picture: Picture): Promise<OcrTableData | undefined> {
  const answer = once(worker, 'message', { signal: AbortSignal.timeout(PATIENCE_MS) })
  worker.postMessage(picture)
  const [table] = await answer
  return table
}
