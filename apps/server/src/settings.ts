import { homedir } from 'node:os'
import { join } from 'node:path'
import { normalizeAppEnv } from '@corvane/shared/records'
import type { ServerOptions } from './server'
import { StartFailure } from './startFailure'

export type Settings = Omit<ServerOptions, 'webRoot'>

export function readSettings(environment: NodeJS.ProcessEnv): Settings {
  return {
    // Only this machine by default; 0.0.0.0 lets the other devices of the shop's network in.
    host: environment.CORVANE_HOST || '127.0.0.1',
    port: readPort(environment.CORVANE_PORT || '4300'),
    dataFolder: environment.CORVANE_DATA || join(homedir(), '.corvane'),
    databaseUrl: environment.DATABASE_URL || undefined,
    environment: normalizeAppEnv(environment.CORVANE_ENV ?? ''),
  }
}

function readPort(text: string): number {
  const port = Number(text)
  if (Number.isInteger(port) && port >= 0 && port <= 65535) return port
  throw new StartFailure('setting_wrong', `CORVANE_PORT is "${text}", not a port from 0 to 65535.`)
}
