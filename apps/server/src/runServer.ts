import { setFlagsFromString } from 'node:v8'
import type { RunningServer } from './server'
import { reportFailure } from './startFailure'

/** Runs a server as this process until a signal stops it, and tells the person at the terminal. */
export async function runServer(start: () => Promise<RunningServer>): Promise<void> {
  // Otherwise what a large push leaves behind stays in memory, some 200 MB, for as long as the machine has more.
  setFlagsFromString('--heap-growing-percent=30')
  try {
    const starting = start()
    // A terminal may send its signal twice, directly and through npm: the second must not interrupt
    // the closing of the database.
    for (const signal of ['SIGINT', 'SIGTERM'] as const) {
      process.on(signal, async () => (await starting).close())
    }
    const { url, hasWebApplication, smsOutboxUrl } = await starting
    const outbox = smsOutboxUrl ? `\nSMS codes appear at ${smsOutboxUrl}` : ''
    const name = hasWebApplication ? 'Corvane' : "Corvane's server, without the web application,"
    console.log(`${name} is at ${url}  (Ctrl+C stops it)${outbox}`)
  } catch (error) {
    reportFailure(error)
  }
}
