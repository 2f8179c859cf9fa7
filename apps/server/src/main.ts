import { fileURLToPath } from 'node:url'
import { startServer } from './server'
import { readSettings } from './settings'
import { StartFailure } from './startFailure'

/** Where `expo export` puts the web application. */
const webRoot = fileURLToPath(new URL('../../mobile/dist', import.meta.url))

try {
  const starting = startServer({ ...readSettings(process.env), webRoot })
  // A terminal may send its signal twice, directly and through npm: the second must not interrupt
  // the closing of the database.
  for (const signal of ['SIGINT', 'SIGTERM'] as const) {
    process.on(signal, async () => (await starting).close())
  }
  console.log(`Corvane is at ${(await starting).url}`)
} catch (error) {
  console.error(error instanceof StartFailure ? error.message : error)
  process.exitCode = 1
}
