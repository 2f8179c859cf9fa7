import { runServer } from '../apps/server/src/runServer'
import { type RunningServer, type ServerOptions, startServer } from '../apps/server/src/server'
import { readSettings } from '../apps/server/src/settings'
import { StartFailure } from '../apps/server/src/startFailure'
import { bundle } from './bundles'

const webRoot = await bundle({ platform: 'web' })
await runServer(() => startOnFreePort({ ...readSettings(process.env), webRoot }))

async function startOnFreePort(options: ServerOptions): Promise<RunningServer> {
  try {
    return await startServer(options)
  } catch (error) {
    const isTaken = error instanceof StartFailure && error.reason === 'port_taken'
    if (!isTaken || process.env.CORVANE_PORT) throw error
    console.log(`Port ${options.port} is taken. A browser keeps separate data for every port.`)
    return startOnFreePort({ ...options, port: options.port + 1 })
  }
}
