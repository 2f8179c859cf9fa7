import { mkdtemp, rm } from 'node:fs/promises'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import { type RunningServer, type ServerOptions, startServer } from '../apps/server/src/server'
import { readSettings } from '../apps/server/src/settings'

/** A server that a test starts, stops and starts again: always at the same address, on the same files. */
export interface OwnServer {
  /** Room for more than `dataFolder`, which lies in it. */
  readonly folder: string
  readonly dataFolder: string
  readonly start: (options?: Partial<ServerOptions>) => Promise<RunningServer>
  readonly stop: () => Promise<void>
}

/** Nothing of the server is left once it has been used. */
export async function withOwnServer(use: (server: OwnServer) => Promise<void>): Promise<void> {
  const folder = await mkdtemp(join(tmpdir(), 'corvane-browser-'))
  const dataFolder = join(folder, 'data')
  const webRoot = process.env.CORVANE_WEB_ROOT ?? ''
  let port = 0
  let running: RunningServer | undefined
  const start = async (options: Partial<ServerOptions> = {}) => {
    running = await startServer({ ...readSettings({}), port, webRoot, dataFolder, ...options })
    port = Number(new URL(running.url).port)
    return running
  }
  const stop = async () => {
    await running?.close()
    running = undefined
  }
  await use({ folder, dataFolder, start, stop })
  await stop()
  await rm(folder, { recursive: true })
}
