import { fileURLToPath } from 'node:url'
import { setFlagsFromString } from 'node:v8'
import { runServer } from './runServer'
import { startServer } from './server'
import { readSettings } from './settings'

// Otherwise what a large push leaves behind stays in memory, some 200 MB, for as long as the machine has more.
setFlagsFromString('--heap-growing-percent=30')

/** Where `expo export` puts the web application. */
const webRoot = fileURLToPath(new URL('../../mobile/dist', import.meta.url))

await runServer(() => startServer({ ...readSettings(process.env), webRoot }))
