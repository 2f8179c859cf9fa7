/*
 * Exercises the pull cursor from both sides: what the encoder writes must come back equal, and
 * whatever was altered on the way must give undefined rather than throw. One sound cursor serves
 * as the base, and each refusal changes a single thing in it, so a failing case points at one
 * rule. The remaining tests cover the plan key, the page size and the pull reason, which share no
 * state with the cursor.
 */
import fc from 'fast-check'
import { encodeURI as encodeUrlSafe } from 'js-base64'
import { describe, expect, it } from 'vitest'
import {
  buildSyncPullPlanKey,
  decodeSyncPullCursor,
  encodeSyncPullCursor,
  isSyncPullReason,
  normalizeSyncPullPageSize,
  normalizeSyncPullReason,
  type SyncPullCursor,
} from './pullCursor'

const cursor: SyncPullCursor = {
  v: 3,
  tenantId: 'tenant-1',
  until: 1_700_000_000_000,
  schemaVersion: 20,
  planKey: '811c9dc5',
  table: 'sales_orders',
  afterLastModifiedMs: 1_699_999_999_999,
}
/**
 * Takes any value, so that contents the typed encoder would not accept can still reach the decoder
 * in a well-formed wrapping.
 */
const encode = (value: unknown) => encodeUrlSafe(JSON.stringify(value))

describe('pull cursor', () => {
  it('comes back from its text as it was, whatever the tenant is called', () => {
    const names = fc.string({ minLength: 1, unit: 'binary' })
    // fc.option also yields null, the position that begins a table.
    const positions = fc.option(fc.maxSafeNat())
    fc.assert(
      fc.property(names, positions, (tenantId, afterLastModifiedMs) => {
        const sent = { ...cursor, tenantId, afterLastModifiedMs }
        const text = encodeSyncPullCursor(sent)
        expect(text).toMatch(/^[\w-]+$/)
        expect(decodeSyncPullCursor(text)).toEqual(sent)
      }),
    )
  })

  it('drops what does not belong to it', () => {
    expect(decodeSyncPullCursor(encode({ ...cursor, shopId: 'other' }))).toEqual(cursor)
  })

  // JSON.stringify leaves out a key whose value is undefined, so the last row tests a missing
  // position: null is allowed there, absence is not.
  it.each([
    { v: 2 },
    { tenantId: '' },
    { tenantId: 7 },
    { until: 0 },
    { until: 1.5 },
    { schemaVersion: 0 },
    { planKey: '' },
    { table: '' },
    { table: ['sales_orders'] },
    { afterLastModifiedMs: -1 },
    { afterLastModifiedMs: 1.5 },
    { afterLastModifiedMs: undefined },
  ])('is refused with %o', (change) => {
    expect(decodeSyncPullCursor(encode({ ...cursor, ...change }))).toBeUndefined()
  })

  const text = encodeSyncPullCursor(cursor)
  // The faults stop at different steps. Padding, the common alphabet and the line break fail the
  // character test, while "e30" decodes properly to {} and fails only at the schema.
  it.each([
    ['nothing', ''],
    ['padding', `${text}=`],
    ['the common base64 alphabet', `${text}+/`],
    ['a cut end', text.slice(0, -3)],
    ['a character too many', `${text}A`],
    ['a line break', `${text}\n`],
    ['an empty record', 'e30'],
    ['a list', encode([cursor])],
    ['null', encode(null)],
    ['bytes that are no text', Buffer.from([0x22, 0xff, 0x22]).toString('base64url')],
  ])('is refused as %s', (_fault, tampered) => {
    expect(decodeSyncPullCursor(tampered)).toBeUndefined()
  })

  it('is refused when a byte inside a name is no text any more', () => {
    const bytes = Buffer.from(text, 'base64url')
    // 0xff never occurs in UTF-8. Read leniently, the name would still be a non-empty string that
    // the schema accepts, so it takes the comparison with the re-encoded text to refuse it.
    bytes[bytes.indexOf('tenant-1')] = 0xff
    expect(decodeSyncPullCursor(bytes.toString('base64url'))).toBeUndefined()
  })
})

// No parts leave the hash at its starting value. The separator keeps ['a', 'b'] apart from ['ab'],
// and the last key shows the padding to 8 digits.
it.each([
  [[], '811c9dc5'],
  [['a'], 'e40c292c'],
  [['a', 'b'], '10f3abd2'],
  [['ab'], '4d2505ca'],
  [['', ''], '050c5d1f'],
])('the plan of %j has the key %s', (parts, key) => {
  expect(buildSyncPullPlanKey(parts)).toBe(key)
})

// What is not a finite number gets the default, even the text '100'; finite numbers are rounded
// down and then held between 1 and 5000.
it.each([
  [undefined, 2000],
  ['100', 2000],
  [Number.POSITIVE_INFINITY, 2000],
  [0, 1],
  [-3.5, 1],
  [4999.9, 4999],
  [1_000_000, 5000],
])('a page asked for with %o rows has %i', (asked, rows) => {
  expect(normalizeSyncPullPageSize(asked)).toBe(rows)
})

it('a reason unknown here passes when it is well formed', () => {
  expect(normalizeSyncPullReason(' post_write ')).toBe('post_write')
  expect(normalizeSyncPullReason('custom_reason_2')).toBe('custom_reason_2')
  // The run of 65 letters is one over the maximum length.
  for (const malformed of ['', 'Manual', '2fa', 'a'.repeat(65), 'a;b', 7]) {
    expect(normalizeSyncPullReason(malformed)).toBeUndefined()
  }
  expect(isSyncPullReason('manual')).toBe(true)
  expect(isSyncPullReason(' manual')).toBe(false)
})
