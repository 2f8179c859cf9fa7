/*
 * Replays lists of events through the reducer, starting from the initial state, and checks the
 * resulting state or the gate flags derived from it. No store and no network take part, so each
 * case depends on its own events alone.
 */
import { expect, it } from 'vitest'
import {
  type AppVersionUpgradeEvent,
  INITIAL_UPGRADE_STATE,
  reduceAppVersionUpgradeState,
  resolveVersionGateFlags,
} from './upgradeState'

const POLICY = { minVersion: '2.4.0', message: '请升级' }
const required = (policy?: object): AppVersionUpgradeEvent => ({ type: 'force_required', policy })
/**
 * Without a policy argument the verdict carries an empty object, which the reducer treats as no
 * content.
 */
const verdict = (verdict: 'force' | 'suggest' | 'none', policy = {}): AppVersionUpgradeEvent => ({
  type: 'verdict',
  verdict,
  policy,
})
const after = (...events: readonly AppVersionUpgradeEvent[]) =>
  events.reduce(reduceAppVersionUpgradeState, INITIAL_UPGRADE_STATE)

it('a version that is too old is blocked from the start on, with no moment to synchronise in between', () => {
  // The first history blocks because the check is still pending; the other two are ready and block
  // because the force remains, even after a failed check.
  const blocked = [[], [verdict('force', POLICY)], [verdict('force'), { type: 'bootstrap_failed' }]]
  for (const events of blocked as AppVersionUpgradeEvent[][]) {
    expect(resolveVersionGateFlags(after(...events), true).isVersionGateBlocking).toBe(true)
  }
  const offline = after({ type: 'bootstrap_failed' })
  expect(resolveVersionGateFlags(offline, true).isVersionGateBlocking).toBe(false)
})

it('outside shops nobody waits for the policy, but a refusal blocks there too', () => {
  expect(resolveVersionGateFlags(after(), false).isVersionGateBlocking).toBe(false)
  // With the gate disabled nothing is pending, so the blocking comes from needsForceUpgrade alone.
  expect(resolveVersionGateFlags(after(required()), false)).toEqual({
    isVersionGatePending: false,
    isVersionGateBlocking: true,
  })
})

it.each([
  [
    'a refusal adds to what the wall says',
    [verdict('force', POLICY), required({ minVersion: '2.5' })],
    { ...POLICY, minVersion: '2.5' },
  ],
  ['a refusal without a policy leaves it', [verdict('force', POLICY), required()], POLICY],
  [
    'a new verdict replaces it',
    [required(POLICY), verdict('force', { minVersion: '3' })],
    { minVersion: '3' },
  ],
  [
    'a verdict without content leaves the wall with its own text',
    [required(POLICY), verdict('force')],
    undefined,
  ],
])('%s', (_, events, policy) => {
  // In the first case minVersion goes from 2.4.0 to 2.5 while the message stays, since a refusal
  // is merged over the earlier policy.
  expect(after(...events).force).toEqual({ needsForceUpgrade: true, policy })
})

it('a lower minimum lifts the wall, and a suggestion lasts until it is answered', () => {
  const suggested = after(required(POLICY), verdict('suggest', POLICY))
  expect(suggested).toMatchObject({ force: { needsForceUpgrade: false }, suggested: POLICY })
  expect(
    reduceAppVersionUpgradeState(suggested, { type: 'suggest_dismissed' }).suggested,
  ).toBeUndefined()
})
