/*
 * Follows a sync hint from addressing to receipt. User ids become aliases without the writer's, a
 * message is searched for the hint in its several wrappings, and the receiver's session then
 * decides whether the hint counts.
 */
import { describe, expect, it } from 'vitest'
import {
  collectJpushUserAliases,
  describeJpushSyncHintDecision,
  encodeJpushUserAlias,
  parseJpushSyncHintPayload,
} from './pushHint'

/**
 * Upper case on purpose: the alias must come out in lower case.
 */
const A = 'AAAAAAAA-0000-4000-8000-000000000001'
const B = 'bbbbbbbb-0000-4000-8000-000000000002'
const writer = 'cccccccc-0000-4000-8000-000000000003'
const aliasOfA = 'uaaaaaaaa000040008000000000000001'

it('everybody but the writer is addressed once', () => {
  expect(encodeJpushUserAlias(` ${A} `)).toBe(aliasOfA)
  expect(encodeJpushUserAlias('admin')).toBeUndefined()
  // A is listed twice and gives one alias, 'admin' is no UUID and gives none, and the writer is
  // recognised despite the spaces.
  expect(
    collectJpushUserAliases([A, B, 'admin', A, writer], { excludeUserId: ` ${writer} ` }),
  ).toEqual([aliasOfA, 'ubbbbbbbb000040008000000000000002'])
  expect(collectJpushUserAliases([A])).toEqual([aliasOfA])
})

describe('a received message', () => {
  const hint = { type: 'sync_hint', tenantId: 'T1', excludeUserId: 'U1', hintAt: 1_772_352_000_000 }

  // Extras are looked at first, then content, then the message itself. In the last row the extras
  // are of another type, so the search goes on to the content.
  it.each([
    ['the hint itself', hint],
    ['its text', JSON.stringify(hint)],
    ['extras', { extras: hint }],
    [
      'extras as text, with the time in digits',
      {
        extras: JSON.stringify({ ...hint, hintAt: '1772352000000' }),
      },
    ],
    ['content beside other extras', { extras: { type: 'ad' }, content: JSON.stringify(hint) }],
  ])('is read from %s', (_place, message) => {
    expect(parseJpushSyncHintPayload(message)).toEqual(hint)
  })

  it.each([
    undefined,
    '',
    'hello',
    [hint],
    { ...hint, type: 'ad' },
    { ...hint, tenantId: ' ' },
    { ...hint, excludeUserId: undefined },
    { ...hint, hintAt: 'soon' },
    { ...hint, hintAt: '' },
  ])('is no hint as %o', (message) => {
    expect(parseJpushSyncHintPayload(message)).toBeUndefined()
  })

  // The order of the checks shows in the third row: U1 is also the writer, but the foreign tenant
  // is reported first.
  it.each([
    [{ tenantId: 'T1', userId: 'U2' }, { accept: true }],
    [{}, { accept: false, reason: 'no_session' }],
    [
      { tenantId: 'T2', userId: 'U1' },
      { accept: false, reason: 'tenant_mismatch' },
    ],
    [
      { tenantId: 'T1', userId: 'U1' },
      { accept: false, reason: 'self_excluded' },
    ],
  ])('for %o is decided as %o', (current, decision) => {
    expect(describeJpushSyncHintDecision({ ...hint, type: 'sync_hint' }, current)).toEqual(decision)
  })
})
