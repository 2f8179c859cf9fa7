/** The run log: the latest entries of this run, which a user can send to support. */

import { describeContext } from './describeContext'

export type LogLevel = 'debug' | 'info' | 'warn' | 'error'

export interface LogEntry {
  readonly at: number
  readonly category: string
  readonly level: LogLevel
  readonly message: string
  readonly context: string
}

export const LOG_BUFFER_SIZE = 3000

const entries: LogEntry[] = []
/** The oldest entry once the log is full; the next one takes its place. */
let oldest = 0
let describeDevice: (() => string) | undefined

export const LogCollector = {
  init(): void {
    entries.length = 0
    oldest = 0
  },

  add(category: string, level: LogLevel, message: string, context?: unknown): void {
    const entry = { at: Date.now(), category, level, message, context: describeContext(context) }
    if (entries.length < LOG_BUFFER_SIZE) {
      entries.push(entry)
      return
    }
    entries[oldest] = entry
    oldest = (oldest + 1) % LOG_BUFFER_SIZE
  },

  /** What stands above the entries when they leave the device. */
  headWith(describe: () => string): void {
    describeDevice = describe
  },

  async exportAsText(): Promise<{ readonly text: string; readonly entryCount: number }> {
    const inOrder = [...entries.slice(oldest), ...entries.slice(0, oldest)]
    const heading = describeDevice ? [describeDevice(), ''] : []
    return {
      text: [...heading, ...inOrder.map(lineOf)].join('\n'),
      entryCount: inOrder.length,
    }
  },
}

function lineOf({ at, category, level, message, context }: LogEntry): string {
  const line = `${new Date(at).toISOString()} ${level.toUpperCase()} [${category}] ${message}`
  return context ? `${line} ${context}` : line
}
