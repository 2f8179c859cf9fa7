import { homedir } from 'node:os'
import { join } from 'node:path'
import { APP_ENVS, type AppEnv } from '@corvane/shared/records'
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
    environment: readEnvironment(environment.CORVANE_ENV || 'development'),
  }
}

/** Misspelt, "production" would leave the codes of all users on a page. */
function readEnvironment(text: string): AppEnv {
  const known = APP_ENVS.find((name) => name === text)
  if (known) return known
  throw new StartFailure('setting_wrong', `CORVANE_ENV is "${text}", not ${APP_ENVS.join(' or ')}.`)
}

function readPort(text: string): number {
  const port = Number(text)
  if (Number.isInteger(port) && port >= 0 && port <= 65535) return port
  throw new StartFailure('setting_wrong', `CORVANE_PORT is "${text}", not a port from 0 to 65535.`)
}
