import { type RunningServer, type ServerOptions, startServer } from '../apps/server/src/server'
import { readSettings } from '../apps/server/src/settings'
import { StartFailure } from '../apps/server/src/startFailure'
import { bundle } from './bundles'

try {
  const settings = readSettings(process.env)
  const webRoot = await bundle({ platform: 'web' })
  const starting = startOnFreePort({ ...settings, webRoot })
  for (const signal of ['SIGINT', 'SIGTERM'] as const) {
    process.on(signal, async () => (await starting).close())
  }
  console.log(`Corvane is at ${(await starting).url}  (Ctrl+C stops it)`)
} catch (error) {
  console.error(error instanceof StartFailure ? error.message : error)
  process.exitCode = 1
}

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
