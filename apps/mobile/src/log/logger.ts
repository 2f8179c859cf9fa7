import { LogCollector, type LogLevel } from './logCollector'

type Log = (message: string, context?: unknown) => void

export type Logger = Readonly<Record<LogLevel, Log>>

/** The name is the category in the run log. Logging never fails, so nobody guards it. */
export function createLogger(name: string): Logger {
  const write =
    (level: LogLevel): Log =>
    (message, context) =>
      LogCollector.add(name, level, message, context)
  return { debug: write('debug'), info: write('info'), warn: write('warn'), error: write('error') }
}
