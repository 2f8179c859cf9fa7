import { runServer } from '../apps/server/src/runServer'
import { type RunningServer, startServer } from '../apps/server/src/server'
import { readSettings, type Settings } from '../apps/server/src/settings'
import { reportFailure, StartFailure } from '../apps/server/src/startFailure'
import { bundle } from './bundles'

try {
  const settings = readSettings(process.env)
  const webRoot = await bundle({ platform: 'web' })
  await runServer(() => startOnFreePort(settings, webRoot))
} catch (error) {
  reportFailure(error)
}

async function startOnFreePort(settings: Settings, webRoot: string): Promise<RunningServer> {
  try {
    return await startServer({ ...settings, webRoot })
  } catch (error) {
    const isTaken = error instanceof StartFailure && error.reason === 'port_taken'
    if (!isTaken || settings.isPortFixed) throw error
    console.log(`Port ${settings.port} is taken. A browser keeps separate data for every port.`)
    return startOnFreePort({ ...settings, port: settings.port + 1 }, webRoot)
  }
}
