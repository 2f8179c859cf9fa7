/*
 * Checks the rule behind each error code, the form a record error takes on the wire, and the tally
 * of a list of errors. Codes go in as plain strings, so values that no rule names can be tried as
 * well. Expected actions are written out in a table, and the yes-or-no questions are derived from
 * them.
 */
import { describe, expect, it } from 'vitest'
import {
  createSyncRecordError,
  getSyncErrorAction,
  getSyncErrorCategory,
  isSyncConvergenceError,
  isSyncErrorRetryable,
  isSyncHardFailure,
  PUSH_GUARD_CONVERGENCE_CODES,
  SYNC_ERROR_CODES,
  summarizeSyncErrors,
  syncErrorCodeSchema,
  syncErrorDetailSchema,
  toSyncErrorDetail,
} from './errors'

describe('what the device does about a failed record', () => {
  // The last two codes have no rule and get the system fallback. `constructor` is there because
  // every plain object inherits that name: a bare index lookup would find a function instead of
  // nothing.
  it.each([
    ['E_SYNC_NETWORK_TIMEOUT', 'recoverable', 'retry'],
    ['E_SYNC_FK_VIOLATION', 'data', 'converge'],
    ['E_SYNC_SHOP_MISMATCH', 'business', 'converge'],
    ['E_SYNC_OPENING_BALANCE_STALE', 'business', 'converge'],
    ['E_SYNC_SEQUENCE_CONFLICT', 'business', 'manual_intervention'],
    ['E_SYNC_APPEND_ONLY_UPDATE', 'business', 'manual_intervention'],
    ['E_SYNC_INVALID_PULL_CURSOR', 'system', 'manual_intervention'],
    ['E_SYNC_UNKNOWN', 'system', 'manual_intervention'],
    ['constructor', 'system', 'manual_intervention'],
  ])('%s is a %s error: %s', (code, category, action) => {
    expect(getSyncErrorCategory(code)).toBe(category)
    expect(getSyncErrorAction(code)).toBe(action)
    expect(isSyncErrorRetryable(code)).toBe(action === 'retry')
    // This reads the action, the line above the category, so both must stay in step.
    expect(isSyncHardFailure(code)).toBe(action === 'retry')
    expect(isSyncConvergenceError(code)).toBe(action === 'converge')
  })

  it('gives up exactly the business errors that a push guard raises', () => {
    const converging = Object.values(SYNC_ERROR_CODES).filter(
      (code) => getSyncErrorCategory(code) === 'business' && isSyncConvergenceError(code),
    )
    // Sorting makes the order irrelevant, and the copy keeps the exported list as it was. A
    // business code newly set to converge fails here until it joins that list.
    expect([...PUSH_GUARD_CONVERGENCE_CODES].sort()).toEqual(converging.sort())
  })
})

it('a check knows 23 codes, while the wire carries the codes of newer servers too', () => {
  expect(syncErrorCodeSchema.options).toHaveLength(23)
  // The same code is refused by the strict schema and passes through the wire schema unchanged.
  expect(syncErrorCodeSchema.safeParse('E_SYNC_UNKNOWN').success).toBe(false)
  const detail = { code: 'E_SYNC_UNKNOWN', message: 'later', retryable: false }
  expect(syncErrorDetailSchema.parse(detail)).toEqual(detail)
})

it('a record error goes onto the wire without its table and says whether to try again', () => {
  const error = createSyncRecordError('E_SYNC_CONFLICT', 'receipts', 'r1', 'busy', {
    billNo: 'RCT-1',
  })
  // `toEqual` overlooks keys that are undefined, so the absent `field` and `context` needn't be
  // listed.
  expect(toSyncErrorDetail(error)).toEqual({
    code: 'E_SYNC_CONFLICT',
    message: 'busy',
    retryable: true,
    recordId: 'r1',
    billNo: 'RCT-1',
  })
})

it('errors are counted by code and by category', () => {
  const errors = [
    { code: 'E_SYNC_FK_VIOLATION' },
    { code: 'E_SYNC_NETWORK_TIMEOUT' },
    { code: 'E_SYNC_FK_VIOLATION' },
  ]
  expect(summarizeSyncErrors(errors)).toEqual({
    hasErrors: true,
    errors,
    errorCounts: { E_SYNC_FK_VIOLATION: 2, E_SYNC_NETWORK_TIMEOUT: 1 },
    categoryCounts: { data: 2, recoverable: 1 },
  })
  expect(summarizeSyncErrors([]).hasErrors).toBe(false)
})
