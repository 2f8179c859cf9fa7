/*
 * Runs the live and the one-time read of transfer shops against one test database and expects the
 * same choice and order of shops from both.
 */
import { firstValueFrom } from 'rxjs'
import { expect, test, vi } from 'vitest'
import { openTestDatabase, storeRows } from '../database/testDatabase'
import { observeTransferShops, readTransferShops } from './transferShops'

test('the shops of a transfer stand by name, closed ones too, and move when they are renamed', async () => {
  const database = await openTestDatabase()
  await storeRows(database, {
    shops: [
      { id: 'b', tenant_id: 'a', name: 'B', status: 'inactive' },
      { id: 'a', tenant_id: 'a', name: 'A', is_deleted: true },
      { id: 'c', tenant_id: 'other', name: 'C' },
    ],
  })
  // Each emission becomes one string of names, so the checks cover the order of the shops and the
  // number of emissions alike.
  const seen: string[] = []
  const subscription = observeTransferShops(database, 'a').subscribe((shops) =>
    seen.push(shops.map(({ name }) => name).join()),
  )
  // The first list has to be in before the rename, or 'A,B' might never be recorded.
  await vi.waitFor(() => expect(seen).toEqual(['A,B']))
  const shop = await database.get('shops').find('a')
  await database.write(() => shop.update((row) => Object.assign(row, { name: 'Z' })))
  await vi.waitFor(() => expect(seen).toEqual(['A,B', 'B,Z']))
  subscription.unsubscribe()
  expect(await readTransferShops(database, 'a')).toEqual([
    { id: 'b', tenantId: 'a', name: 'B', status: 'inactive', isDeleted: false },
    { id: 'a', tenantId: 'a', name: 'Z', status: '', isDeleted: true },
  ])
  expect(await firstValueFrom(observeTransferShops(database, ''))).toEqual([])
})
