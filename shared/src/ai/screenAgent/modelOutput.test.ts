/*
 * Checks both ways an answer of the model can go: parsed into a normalised record, or refused with
 * null and then diagnosed. The small builders at the top make a valid answer, which the cases
 * spoil one point at a time. The parser cases fix what is accepted and what is dropped. The
 * diagnosis cases fix what may be told of a refused answer: where it failed, but not what it said.
 */
import { describe, expect, it } from 'vitest'
import {
  diagnoseScreenAgentModelOutput,
  parseScreenAgentModelOutput,
  SCREEN_AGENT_EMPTY_INTENT_OUTPUT,
} from './modelOutput'

const tap = { op: 'tap', targetRef: 'a' }
/**
 * The blanks around "g1" are there on purpose, so that the first test can see them trimmed.
 */
const intent = { groupRef: ' g1 ', sourceText: '清空', operation: tap }

function output(...intents: unknown[]) {
  return { result: 'intent', intents, clarifications: [] }
}

/**
 * The depth counts the arrays: nested(2) parses "[[]]". Building text first avoids a recursive
 * helper, which would itself fail at great depth.
 */
function nested(depth: number): unknown {
  return JSON.parse('['.repeat(depth) + ']'.repeat(depth))
}

describe('the answer of the model', () => {
  it('is normalised, and passes the check again', () => {
    const parsed = parseScreenAgentModelOutput(output(intent))
    expect(parsed).toEqual(output({ ...intent, groupRef: 'g1' }))
    // Parsing must be repeatable: what was accepted once has to come back unchanged.
    expect(parseScreenAgentModelOutput(parsed)).toEqual(parsed)
    expect(parseScreenAgentModelOutput(JSON.parse(SCREEN_AGENT_EMPTY_INTENT_OUTPUT))).toEqual(
      output(),
    )
  })

  it('may carry more than asked only in a decision, which loses it', () => {
    const item = { id: '1', label: '红' }
    const decision = { mode: 'select', items: [item] }
    // The extra field sits on the item and on the decision, and the call below adds it at the top,
    // so each level of the schema has to drop it.
    const talkative = { ...decision, items: [{ ...item, why: '' }], why: '' }
    expect(
      parseScreenAgentModelOutput({ result: 'decision', decision: talkative, why: '' }),
    ).toEqual({ result: 'decision', decision })
    // The same extra field on an intent answer refuses it outright, because intents can change the
    // screen.
    expect(parseScreenAgentModelOutput({ ...output(), why: '' })).toBeNull()
  })

  // Each row breaks one rule: blank source text, an extra field on a tap, an unknown tool, a null
  // value, no items to choose from, and a mode other than "select".
  it.each([
    [output({ ...intent, sourceText: ' ' })],
    [output({ ...intent, operation: { ...tap, force: true } })],
    [output({ ...intent, operation: { op: 'invoke', toolName: 'dropTable', args: {} } })],
    [output({ ...intent, operation: { op: 'setValue', targetRef: 'a', value: null } })],
    [{ result: 'decision', decision: { mode: 'select', items: [] } }],
    [{ result: 'decision', decision: { mode: 'confirm', items: [{ id: '1', label: '红' }] } }],
  ])('%j is refused', (value) => {
    expect(parseScreenAgentModelOutput(value)).toBeNull()
  })
})

describe('the diagnosis of a refused answer', () => {
  // A string is reported by its type even if it looks like JSON, since nothing here parses text.
  // The last row is a valid answer: it still gives "schema_invalid", but with no keys and no
  // issues.
  it.each([
    [null, { kind: 'null' }],
    [undefined, { kind: 'null' }],
    [[], { kind: 'non_object', receivedType: 'array' }],
    [3, { kind: 'non_object', receivedType: 'number' }],
    ['{"result":"int', { kind: 'non_object', receivedType: 'string' }],
    [
      output(),
      { kind: 'schema_invalid', topLevelKeys: [], unknownTopLevelKeyCount: 0, issues: [] },
    ],
  ])('%j gives %j', (value, diagnosis) => {
    expect(diagnoseScreenAgentModelOutput(value)).toEqual(diagnosis)
  })

  it('shows where an answer was cut off', () => {
    // The record stops in the middle of its first intent. Every field still to come is reported as
    // missing with its full path, the nested ones before the top-level `clarifications`.
    const cut = { result: 'intent', intents: [{ groupRef: 'g1', operation: { op: 'tap' } }] }
    expect(diagnoseScreenAgentModelOutput(cut)).toEqual({
      kind: 'schema_invalid',
      topLevelKeys: ['intents', 'result'],
      unknownTopLevelKeyCount: 0,
      issues: [
        { code: 'missing_field', path: ['intents', 0, 'sourceText'] },
        { code: 'missing_field', path: ['intents', 0, 'operation', 'targetRef'] },
        { code: 'missing_field', path: ['clarifications'] },
      ],
    })
  })

  it('repeats neither a value nor a name that the model made up', () => {
    // Parsed from text for two reasons: 1e999 becomes Infinity, which isn't a JSON value and makes
    // `args` fail, and "__proto__" becomes an ordinary own key, where an object literal would set
    // the prototype.
    const args = JSON.parse('{"13800000000":{"secret":1e999},"__proto__":{"secret":1}}')
    const operation = { op: 'invoke', toolName: 'addProduct', args }
    const hostile = {
      ...output({ ...intent, operation }, { secret: 'secret' }),
      secret: 'secret',
      constructor: 'secret',
    }
    const diagnosis = diagnoseScreenAgentModelOutput(hostile)
    // "secret" and "constructor" are the two unknown keys; they are counted but not named.
    expect(diagnosis).toMatchObject({
      topLevelKeys: ['clarifications', 'intents', 'result'],
      unknownTopLevelKeyCount: 2,
    })
    // The path ends at `args` and doesn't go on to the key inside it, which the model chose. Other
    // issues may stand beside these two, as the second intent is malformed as well.
    expect(diagnosis).toHaveProperty(
      'issues',
      expect.arrayContaining([
        { code: 'custom', path: ['intents', 0, 'operation', 'args'] },
        { code: 'unrecognized_keys', path: [] },
      ]),
    )
    // Searching the serialised diagnosis covers every level, including paths and codes.
    expect(JSON.stringify(diagnosis)).not.toMatch(/secret|138|proto|constructor/)
  })

  it('stays short and never fails, however long or deep the answer is', () => {
    // Each of the twelve zeros is an invalid intent, so there are more issues than the eight that
    // are kept.
    const many = Array.from({ length: 12 }, () => 0)
    expect(diagnoseScreenAgentModelOutput(output(...many))).toHaveProperty('issues.length', 8)
    // A check that called itself for each level would overflow the stack at this depth.
    const operation = { op: 'invoke', toolName: 'addProduct', args: { deep: nested(100_000) } }
    expect(() => diagnoseScreenAgentModelOutput(output({ ...intent, operation }))).not.toThrow()
  })
})
