/*
 * Checks how the answer to a push is sorted into conflicts, hard failures and unmapped rejections,
 * how a failed push is worded, and how thrown values are classified. The tests of a single row's
 * error share one pushed change set and a builder of error details, so whether an error becomes a
 * conflict depends on its code and on whether its row was sent. The remaining tests pass in
 * failures and thrown values directly.
 */
import type { SyncErrorDetail } from '@corvane/shared/sync'
import { describe, expect, it } from 'vitest'
import { buildPushHardFailureError, classifySyncError, normalizePushOutcome } from './outcome'

/**
 * The default recordId is the created row in the change set below, so a case has to override it to
 * stand for a row that was not sent.
 */
function detail(code: string, fields: Partial<SyncErrorDetail> = {}): SyncErrorDetail {
  return { code, message: 'no', retryable: false, recordId: 'row', ...fields }
}

const sent = {
  sales_orders: { created: [{ id: 'row', bill_no: 'SO1' }], updated: [], deleted: ['gone'] },
}

describe('an error of one row in the answer to a push', () => {
  it.each([
    [
      'is a conflict when the device can give the row up',
      detail('E_SYNC_FK_VIOLATION'),
      'conflicts',
    ],
    ['fails the push when it may pass', detail('E_SYNC_SERVICE_UNAVAILABLE'), 'hardFailures'],
    [
      'breaks the contract when it is none of the two',
      detail('E_SYNC_UNKNOWN_TABLE'),
      'unmappedRejections',
    ],
    [
      'breaks the contract when no such row was sent',
      detail('E_SYNC_FK_VIOLATION', { recordId: 'x' }),
      'unmappedRejections',
    ],
  ])('%s', (_, error, list) => {
    const outcome = normalizePushOutcome({ errorDetails: { sales_orders: error } }, sent)
    const counts = Object.entries(outcome).map(([name, entries]) => [name, entries.length])
    // A list of length 1 is the one that took the error, so this fails both when the error lands
    // in two lists and when it lands in none.
    expect(counts.filter(([, count]) => count === 1)).toEqual([[list, 1]])
  })

  it('counts once, in the words of the server, when it comes as a conflict as well', () => {
    const errorDetails = { sales_orders: detail('E_SYNC_PERMISSION_DENIED') }
    const { conflicts } = normalizePushOutcome({ errorDetails }, sent)
    expect(conflicts).toMatchObject([
      {
        operation: 'create',
        entityKey: { field: 'bill_no', value: 'SO1' },
        localRecord: { id: 'row' },
      },
    ])
    // The added serverRecord marks the server's own conflict; without it the result could not show
    // which of the two equal entries was kept.
    const described = conflicts.map((conflict) => ({ ...conflict, serverRecord: { id: 'row' } }))
    expect(normalizePushOutcome({ conflicts: described, errorDetails }, sent).conflicts).toEqual(
      described,
    )
  })
})

it('the message of a failed push begins with words that the home screen knows', () => {
  const hardFailures = [detail('E_SYNC_CONFLICT')]
  const failure = buildPushHardFailureError({ hardFailures, unmappedRejections: [] })
  expect(failure.message).toMatch(/^Server push failed: \[\{"code":"E_SYNC_CONFLICT"/)
  expect(failure.code).toBe('E_SYNC_CONFLICT')
  // One unmapped rejection is enough to change the opening words, even beside a hard failure.
  const broken = buildPushHardFailureError({ hardFailures, unmappedRejections: hardFailures })
  expect(broken.message).toMatch(/^Server push contract violation: /)
})

// The fourth case skips EPIPE and a detail without a code before it finds a known one, and its
// message is '[object Object]' because a plain object is not an Error. In the last case the
// response body's message wins over the error's own '400'.
it.each([
  ['offline', 'E_SYNC_UNKNOWN', 'offline', 'manual_intervention'],
  [new Error('x'), 'E_SYNC_UNKNOWN', 'x', 'manual_intervention'],
  [
    Object.assign(new Error('x'), { code: 'E_SYNC_NETWORK_TIMEOUT' }),
    'E_SYNC_NETWORK_TIMEOUT',
    'x',
    'retry',
  ],
  [
    { code: 'EPIPE', syncErrorDetails: [{}, { code: 'E_SYNC_FK_VIOLATION' }], message: 'x' },
    'E_SYNC_FK_VIOLATION',
    '[object Object]',
    'converge',
  ],
  [
    Object.assign(new Error('400'), {
      response: { data: { code: 'E_SYNC_INVALID_PULL_CURSOR', message: 'stale' } },
    }),
    'E_SYNC_INVALID_PULL_CURSOR',
    'stale',
    'manual_intervention',
  ],
])('%s is classified as %s', (error, code, message, action) => {
  const retryable = action === 'retry'
  expect(classifySyncError(error)).toEqual({ code, message, action, retryable })
})
