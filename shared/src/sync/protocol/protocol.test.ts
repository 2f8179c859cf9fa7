/*
 * Parses one push answer that mixes known reports with a conflict code and a replay reason outside
 * the schema, and expects the parse to succeed without them.
 */
import { expect, it } from 'vitest'
import { syncPushAnswerSchema } from './protocol'

it('a report that only newer devices know keeps nothing else of a push waiting', () => {
  const refusal = {
    type: 'rejected_mutation',
    table: 'customers',
    recordId: 'C1',
    operation: 'update',
    code: 'E_SYNC_UNIQUE_VIOLATION',
  }
  const replay = { table: 'receipts', canonicalRecordId: 'R1', skippedRecordId: 'R2' }
  const answer = {
    conflicts: [refusal, { ...refusal, recordId: 'C2', code: 'E_SYNC_OF_TOMORROW' }],
    replays: [
      { ...replay, reason: 'duplicate_of_tomorrow' },
      { ...replay, reason: 'duplicate_financial_reverse' },
    ],
    heldIds: { customers: ['C1', 'C2'], receipts: ['R2'] },
    missingIds: {},
    errorDetails: {},
    hasNews: false,
    lastStamp: 0,
  }
  // C2 loses its conflict but stays in heldIds, so the device still learns that this row was not
  // stored.
  expect(syncPushAnswerSchema.parse(answer)).toEqual({
    ...answer,
    conflicts: [refusal],
    replays: [{ ...replay, reason: 'duplicate_financial_reverse' }],
  })
})
