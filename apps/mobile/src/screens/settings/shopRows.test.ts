/*
 * Checks that a local rename leaves the shop open to later changes from the server. It stores a
 * synced shop, renames it on the device, then feeds in a pulled page with a third name and expects
 * that one to win.
 */
import { expect, it } from 'vitest'
import { recordsOf } from '../../database/models'
import { openTestDatabase, storeRows } from '../../database/testDatabase'
import { storePulledPage } from '../../services/sync/pipeline/page'
import { renameShopHere } from './shopRows'

it('a shop renamed here takes the name that another device gives it afterwards', async () => {
  const database = await openTestDatabase()
  const shop = { id: 's1', tenant_id: 't', status: 'active' }
  // The row has to start as synced, or the pull would meet a local change from the outset.
  await storeRows(database, { shops: [{ ...shop, name: '总店', _status: 'synced' }] })
  await renameShopHere(database, { id: 's1', name: '东门店' })
  const readName = async () => (await recordsOf(database, 'shops').find('s1')).name
  expect(await readName()).toBe('东门店')
  const changes = { shops: { created: [], updated: [{ ...shop, name: '西门店' }], deleted: [] } }
  await storePulledPage(database, { changes, refetched: {}, areIndexesHeld: false })
  expect(await readName()).toBe('西门店')
})
