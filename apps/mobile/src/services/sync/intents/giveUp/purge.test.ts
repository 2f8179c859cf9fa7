/*
 * Fills a fresh shop with sales, partners, a draft and a chat in different states of being sent,
 * gives up everything at once, and checks what is left. What the server has must stay, what was
 * only entered here must go, and a deletion must end up on the list of rows to fetch again.
 */
import type { Database } from '@nozbe/watermelondb'
import { beforeEach, expect, it } from 'vitest'
import { hasUnsentChanges } from '../../../../database/objectLayer/unsentChanges'
import { storeRows } from '../../../../database/testDatabase'
import { readRefetchList } from '../../mutations/refetchList'
import { CUSTOMER_ID, openTestShop, sell, TENANT } from '../../orders/testOrders'
import { addVersion, versionsOf } from '../../orders/testVersions'
import { purgeAllUnsyncedLocalChanges } from './purge'

let database: Database
beforeEach(async () => {
  database = await openTestShop()
})

it('giving up all changes leaves nothing to send, and chats alone', async () => {
  const ofTenant = { tenant_id: TENANT }
  // Marks a row as one the server has, with no changed columns. The customer `new` is stored
  // without it and is gone in the end, while `edited` stays.
  const sent = { ...ofTenant, _status: 'synced', _changed: '' } as const
  await sell(database, 'SO1', 'server')
  await addVersion(database, 'SO1')
  await sell(database, 'SO2')
  await storeRows(database, {
    customers: [
      { ...ofTenant, id: 'new' },
      { ...sent, id: 'edited' },
    ],
    sales_drafts: [{ ...sent, id: 'deleted' }],
    ai_conversations: [ofTenant],
  })
  // The draft has to be stored as synced first: the deletion is then remembered as something still
  // to be sent, which is what the purge must take back.
  await database.write(async () => {
    const draft = await database.get('sales_drafts').find('deleted')
    await draft.markAsDeleted()
  })

  await purgeAllUnsyncedLocalChanges(database, 'user')
  expect(await hasUnsentChanges(database)).toBe(false)
  // The version added here is gone and the server's is left, whereas `SO2`, which was sold only
  // here, leaves no version at all.
  expect(await versionsOf(database, 'SO1')).toEqual(['1 synced *'])
  expect(await versionsOf(database, 'SO2')).toEqual([])
  expect(await database.get('customers').query().fetchIds()).toEqual([CUSTOMER_ID, 'edited'])
  expect(await database.get('ai_conversations').query().fetchCount()).toBe(1)
  // Others may have changed the draft since it was deleted here.
  expect(await readRefetchList(database)).toEqual({ sales_drafts: ['deleted'] })
})
