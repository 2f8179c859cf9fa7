/*
 * Checks both halves of the bookkeeping: row ids reported by a repair become the keys of settled
 * conflicts, and those keys decide whether an intent is done.
 */
import type { SyncConflict } from '@corvane/shared/sync'
import { expect, it } from 'vitest'
import { assertFullIntentCoverage, buildHandledConflictKeys } from './coverage'

const merge: SyncConflict = {
  type: 'unique_constraint_merge',
  table: 'customers',
  localId: 'wang',
  serverRecord: {},
}
/**
 * Whatever the local row, `recordId` stays the same, so `version('a')` and `version('b')` have one
 * key between them but are settled by different ids.
 */
const version = (localId: string): SyncConflict => ({
  type: 'sequence_conflict',
  table: 'sales_orders',
  entityType: 'order',
  entityKey: { field: 'bill_no', value: 'SO1' },
  recordId: 'sent',
  serverMaxSequence: 2,
  serverLatestRecord: null,
  localRecord: { id: localId },
})

it.each<[string, readonly SyncConflict[], readonly string[], readonly string[]]>([
  [
    'by the local row of a merge',
    [merge],
    [' wang', 'wang'],
    ['unique_constraint_merge:customers:wang'],
  ],
  [
    'by the local row or the sent one',
    [version('a')],
    ['a'],
    ['sequence_conflict:sales_orders:sent'],
  ],
  ['not while its twin is open', [version('a'), version('b')], ['a'], []],
])('a conflict is settled %s', (_, conflicts, handledIds, keys) => {
  expect(buildHandledConflictKeys(conflicts, handledIds)).toEqual(keys)
})

it('an intent is handled when all of its conflicts are', () => {
  const intent = { conflictKeys: ['a', 'b'] }
  // Order does not matter, and a handled key such as `c` that the intent does not have is ignored.
  expect(assertFullIntentCoverage(intent, ['b', 'a', 'c'])).toEqual({ ok: true })
  expect(assertFullIntentCoverage(intent, ['a'])).toEqual({ ok: false, unhandledKeys: ['b'] })
})
