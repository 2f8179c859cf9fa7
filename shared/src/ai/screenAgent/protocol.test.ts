/*
 * Checks the guards for steps and actions and the lookup of what belongs to a screen. The tests
 * start from one valid tap and one valid action and change a single thing at a time, so each
 * refusal has one cause.
 */
import { describe, expect, it } from 'vitest'
import {
  isScreenAgentAction,
  isScreenAgentStep,
  parseScreenAgentSteps,
  screenAgentTargetFor,
  screenAgentVoicePurposeFor,
} from './protocol'

const tap = { op: 'tap', targetRef: 'toolbar/addProduct' }
const action = {
  kind: 'screen_agent',
  protocolVersion: 8,
  screenId: 'sales',
  snapshotId: 'sa1_fa1969c0',
  steps: [tap],
  groupRefsByStep: [[]],
  pending: [{ groupRef: 'g1', sourceText: '来几件', question: '要几件？' }],
}

describe('steps and actions', () => {
  it.each([
    [{ op: 'tap', targetRef: '' }],
    [{ op: 'setValue', targetRef: 'a', value: null }],
    [{ op: 'invoke', toolName: 'addProduct', args: [] }],
    [{ op: 'submit', targetRef: 'a' }],
    [null],
  ])('%j is no step, and one such step spoils the list', (step) => {
    expect(isScreenAgentStep(step)).toBe(false)
    // The list is refused as a whole; the valid tap before the bad step is not returned on its
    // own.
    expect(parseScreenAgentSteps([tap, step])).toBeNull()
  })

  it('an action may ask without doing anything', () => {
    expect(isScreenAgentAction(action)).toBe(true)
    // Both lists are emptied together, because an action needs exactly one list of group
    // references for each step.
    expect(isScreenAgentAction({ ...action, steps: [], groupRefsByStep: [] })).toBe(true)
  })

  it.each([
    [{ protocolVersion: 7 }],
    [{ protocolVersion: '8' }],
    [{ screenId: 'home' }],
    [{ snapshotId: '' }],
    [{ groupRefsByStep: [[], []] }],
    [{ groupRefsByStep: [['']] }],
    [{ pending: [{ groupRef: 'g1', sourceText: '来几件', question: '' }] }],
  ])('an action with %j is refused', (change) => {
    expect(isScreenAgentAction({ ...action, ...change })).toBe(false)
  })

  it('only a known screen has a target and a purpose', () => {
    expect(screenAgentTargetFor('salesDraft')).toBe('screenAgent')
    // A known screen without speech gives undefined; only an unknown screen throws.
    expect(screenAgentVoicePurposeFor('salesDraft')).toBeUndefined()
    expect(screenAgentVoicePurposeFor('sales')).toBe('purchaseAgent.transcript')
    // Every plain object inherits 'constructor', so this name shows that the lookup considers own
    // keys only.
    expect(() => screenAgentTargetFor('constructor')).toThrow(
      'unregistered_screen_agent_screen:constructor',
    )
  })
})
