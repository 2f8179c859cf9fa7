import { fileURLToPath } from 'node:url'
import { runServer } from './runServer'
import { startServer } from './server'
import { readSettings } from './settings'

/** Where `expo export` puts the web application. */
const webRoot = fileURLToPath(new URL('../../mobile/dist', import.meta.url))

await runServer(() => startServer({ ...readSettings(process.env), webRoot }))
