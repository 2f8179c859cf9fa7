/** For tests: a device that can be killed and started again, with a clock of its own and a clerk whose rights change. */

import { generateId } from '@corvane/shared/catalog'
import type { TestDatabase } from '../../../../../server/src/sync/testDatabase'
import { startMortalProcess } from '../../../database/mortalSqlite'
import type { SqliteConnection } from '../../../platform/sqlite/connection'
import { openNodeSqlite } from '../../../platform/sqlite/nodeSqlite'
import { type Network, openDevice, type StockedShop, type TestDevice } from '../testDevices'
import { atServer, withClock } from './world'

type Task = (device: TestDevice) => Promise<void>

export interface Till {
  readonly device: () => TestDevice
  /** As the device knows them since it last synchronised. */
  readonly knownRights: () => readonly string[]
  readonly setRights: (permissions: readonly string[]) => void
  /** By how many milliseconds it is wrong from now on. */
  readonly setClock: (offset: number) => void
  /** Where `steps` are given, the application is killed after so many, unless the task has finished before. */
  readonly perform: (task: Task, steps?: number) => Promise<'finished' | 'died'>
  readonly synchronize: (network?: Network, steps?: number) => Promise<'finished' | 'died'>
  readonly close: () => Promise<void>
}

export interface TillOptions {
  /** Its file. */
  readonly name: string
  readonly permissions?: readonly string[]
  /** Of the whole business. */
  readonly shopIds?: readonly string[]
  readonly pageSize?: number | undefined
}

export const LOST = 'Network request failed'
const direct: Network = (deliver) => deliver()

export async function openTill(
  server: TestDatabase,
  shop: StockedShop,
  { permissions = ['*'], ...options }: TillOptions,
): Promise<Till> {
  let rights = permissions
  let knownRights = permissions
  let clockOffset = 0
  const clerk = { ...options, userId: generateId(), permissions: () => rights }
  let connection: SqliteConnection
  const openSqlite = async (path: string) => {
    connection = await openNodeSqlite(path)
    await connection.execute('pragma synchronous = off')
    return connection
  }
  const open = () => openDevice(server, shop, { ...clerk, openSqlite })
  let device = await open()

  async function performUntilDeath(task: Task, steps: number): Promise<'finished' | 'died'> {
    await connection.close()
    const mortal = startMortalProcess(steps)
    const outcome = await mortal.run(async () => {
      const { openSqlite: openMortal } = mortal
      await task(await openDevice(server, shop, { ...clerk, openSqlite: openMortal }))
    })
    device = await open()
    return outcome
  }

  function perform(task: Task, steps?: number): Promise<'finished' | 'died'> {
    return withClock(clockOffset, async () => {
      if (steps !== undefined) return performUntilDeath(task, steps)
      await task(device)
      return 'finished'
    })
  }

  return {
    device: () => device,
    knownRights: () => knownRights,
    setRights(next) {
      rights = next
    },
    setClock(offset) {
      clockOffset = offset
    },
    perform,
    async synchronize(network = direct, steps) {
      const throughNetwork: Network = (deliver, url) => network(() => atServer(deliver), url)
      const outcome = await perform(async ({ sync }) => {
        await sync({ network: throughNetwork }).catch((error: unknown) => {
          if (!(error instanceof Error && error.message === LOST)) throw error
        })
      }, steps)
      knownRights = rights
      return outcome
    },
    close: () => connection.close(),
  }
}
