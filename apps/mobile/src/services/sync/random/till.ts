/** For tests: a device that can be killed and started again. */

import { generateId } from '@corvane/shared/catalog'
import type { TestDatabase } from '../../../../../server/src/sync/testDatabase'
import { startMortalProcess } from '../../../database/mortalSqlite'
import type { SqliteConnection } from '../../../platform/sqlite/connection'
import { openNodeSqlite } from '../../../platform/sqlite/nodeSqlite'
import { type DeviceOptions, openDevice, type StockedShop, type TestDevice } from '../testDevices'

export interface Till {
  readonly device: () => TestDevice
  /** Kills the application after so many steps of a synchronisation, unless that has finished before. */
  readonly syncUntilDeath: (steps: number) => Promise<'finished' | 'died'>
  readonly close: () => Promise<void>
}

export async function openTill(
  server: TestDatabase,
  shop: StockedShop,
  options: Pick<DeviceOptions, 'permissions' | 'pageSize'> & { readonly name: string },
): Promise<Till> {
  const clerk = { ...options, userId: generateId() }
  let connection: SqliteConnection
  const openSqlite = async (path: string) => {
    connection = await openNodeSqlite(path)
    await connection.execute('pragma synchronous = off')
    return connection
  }
  const open = () => openDevice(server, shop, { ...clerk, openSqlite })
  let device = await open()
  return {
    device: () => device,
    close: () => connection.close(),
    async syncUntilDeath(steps) {
      await connection.close()
      const mortal = startMortalProcess(steps)
      const outcome = await mortal.run(async () => {
        const dying = await openDevice(server, shop, { ...clerk, openSqlite: mortal.openSqlite })
        await dying.sync()
      })
      device = await open()
      return outcome
    },
  }
}
