/*
 * Follows four references to customers, live, deleted, without a record and without an id, through
 * two watches that differ only in whether the device has ever synced. A later deletion must reach
 * a running watch. The key of a list of partners is checked on its own.
 */
import { expect, it, vi } from 'vitest'
import { openTestDatabase, storeRows } from '../../database/testDatabase'
import {
  observePartnerDeletionStates,
  type PartnerRef,
  partnerRefKey,
  partnerRefsKey,
} from './deletionStates'

const customer = (partnerId: string): PartnerRef => ({
  tenantId: 't',
  partnerTable: 'customers',
  partnerId,
})

it('tells who is gone, and counts a missing record only once the whole business is here', async () => {
  const database = await openTestDatabase()
  await storeRows(database, {
    customers: [
      { id: 'wang', tenant_id: 't', name: '王姐' },
      { id: 'li', tenant_id: 't', name: '李姐', is_deleted: true },
    ],
  })
  const refs = ['wang', 'li', 'unknown', ''].map(customer)
  const follow = (hasEverSynced: boolean) => {
    const seen: (readonly (boolean | undefined)[])[] = []
    const subscription = observePartnerDeletionStates(database, refs, hasEverSynced).subscribe(
      (states) => seen.push(refs.map((ref) => states.get(partnerRefKey(ref)))),
    )
    return { seen, subscription }
  }
  const early = follow(false)
  const late = follow(true)
  await vi.waitFor(() => expect(early.seen).toEqual([[false, true, undefined, undefined]]))
  // Only unknown differs from the early watch: once synced, a missing record means gone. The
  // reference without an id stays undecided in both.
  await vi.waitFor(() => expect(late.seen).toEqual([[false, true, true, undefined]]))

  const wang = await database.get('customers').find('wang')
  await database.write(() => wang.update((row) => Object.assign(row, { isDeleted: true })))
  await vi.waitFor(() => expect(late.seen.at(-1)).toEqual([true, true, true, undefined]))
  early.subscription.unsubscribe()
  late.subscription.unsubscribe()
})

it('knows a list of partners by who is in it', () => {
  const [a, b] = [customer('a'), customer('b')]
  // Order, the second b and the customer without an id make no difference.
  expect(partnerRefsKey([b, a, b, customer('')])).toBe(partnerRefsKey([a, b]))
})
