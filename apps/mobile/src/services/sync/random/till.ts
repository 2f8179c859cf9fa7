/** For tests: a device that can be killed and started again. */

import { generateId } from '@corvane/shared/catalog'
import type { TestDatabase } from '../../../../../server/src/sync/testDatabase'
import { startMortalProcess } from '../../../database/mortalSqlite'
import type { SqliteConnection } from '../../../platform/sqlite/connection'
import { openNodeSqlite } from '../../../platform/sqlite/nodeSqlite'
import { openDevice, type StockedShop, type TestDevice } from '../testDevices'

export interface Till {
  readonly device: () => TestDevice
  /** Kills the application after so many steps of a synchronisation. */
  readonly syncUntilDeath: (steps: number) => Promise<void>
  readonly close: () => Promise<void>
}

export async function openTill(
  server: TestDatabase,
  shop: StockedShop,
  {
    name,
    permissions = ['*'],
  }: { readonly name: string; readonly permissions?: readonly string[] },
): Promise<Till> {
  const userId = generateId()
  let connection: SqliteConnection
  const openSqlite = async (path: string) => {
    connection = await openNodeSqlite(path)
    await connection.execute('pragma synchronous = off')
    return connection
  }
  const open = () => openDevice(server, shop, { name, userId, permissions, openSqlite })
  let device = await open()
  return {
    device: () => device,
    close: () => connection.close(),
    async syncUntilDeath(steps) {
      await connection.close()
      const mortal = startMortalProcess(steps)
      await mortal.run(async () => {
        const { openSqlite: openMortal } = mortal
        const clerk = { name, userId, permissions }
        const dying = await openDevice(server, shop, { ...clerk, openSqlite: openMortal })
        await dying.sync()
      })
      device = await open()
    },
  }
}
