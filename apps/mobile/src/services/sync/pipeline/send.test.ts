/*
 * Syncs a device with a test server while the first push is refused with status 413, and checks
 * that only the part in that push stays unsent and that the error reaches the caller.
 */
import { SYNC_BATCH_SIZE } from '@corvane/shared/sync'
import { expect, it } from 'vitest'
import { openTestDatabase as openServer } from '../../../../../server/src/sync/testDatabase'
import { unsentRows } from '../orders/testOrders'
import { write } from '../orders/testRows'
import { openDevice, openShop } from '../testDevices'

it('what is too large for the server waits alone, and its user hears of it', async () => {
  const server = await openServer()
  const device = await openDevice(server, await openShop(server))
  await device.sync()
  // Five more than one part holds, so a second push follows the refused one and its five rows
  // arrive.
  const numbers = Array.from({ length: SYNC_BATCH_SIZE + 5 }, (_, number) => number)
  await write(device.database, (create) =>
    numbers.map((number) => create('colors', { name: `红${number}` })),
  )
  let pushes = 0
  const refused = device.sync({
    async network(deliver, url) {
      if (!url.endsWith('push') || pushes++ > 0) return deliver()
      throw Object.assign(new Error('Request body is too large'), { status: 413 })
    },
  })
  await expect(refused).rejects.toThrow('有一笔内容太大')
  expect(await unsentRows(device.database)).toHaveLength(SYNC_BATCH_SIZE)
  await server.close()
})
