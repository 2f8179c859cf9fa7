import type { Worker } from 'node:worker_threads'
import type { OcrTableData } from '@corvane/shared/recognition'
import type { Picture } from '@corvane/shared/slip-reader'
import { askThread, startThread } from '../threads'

/** Devices give up after forty seconds. */
const PATIENCE_MS = 30_000
const MOST_AT_ONCE = 2

export interface SlipReader {
  /** Undefined for a picture without a table; "busy" when too many wait already. */
  readonly read: (picture: Picture) => Promise<OcrTableData | undefined | 'busy'>
  readonly close: () => Promise<void>
}

/** The models take a second to load and some memory: a thread begins with the first slip, and stays. */
export function createSlipReader(patience = PATIENCE_MS): SlipReader {
  const idle: Worker[] = []
  const busy = new Set<Worker>()
  return {
    async read(picture) {
      if (busy.size >= MOST_AT_ONCE) return 'busy'
      const thread = idle.pop() ?? startThread('ocr/startReader.mjs')
      busy.add(thread)
      try {
        const table = await askThread<OcrTableData | undefined>(thread, picture, patience)
        idle.push(thread)
        return table
      } finally {
        busy.delete(thread)
      }
    },
    async close() {
      await Promise.all([...idle, ...busy].map((thread) => thread.terminate()))
    },
  }
}
