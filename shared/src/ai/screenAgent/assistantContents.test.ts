/*
 * Checks the records of the agent that the conversation keeps, as JSON text for decisions and as
 * objects for steps. Decisions are built, read back and tested for still being open; steps
 * messages go from the builder to the parser and must come out as the same object.
 */
import { describe, expect, it } from 'vitest'
import {
  buildDecisionCancelledAssistantContent,
  buildScreenAgentStepsMessage,
  isPendingDecisionAssistantContent,
  parseAssistantJsonContent,
  parseScreenAgentStepsMessage,
} from './assistantContents'

describe('what the conversation keeps of the agent', () => {
  it('a decision waits until it is cancelled', () => {
    const cancelled = buildDecisionCancelledAssistantContent()
    // Compares the exact text, so the order of the keys counts too.
    expect(cancelled).toBe(
      '{"result":"decision","execution":{"status":"cancelled","error":"interrupted"}}',
    )
    expect(isPendingDecisionAssistantContent('{"result":"decision"}')).toBe(true)
    expect(isPendingDecisionAssistantContent(cancelled)).toBe(false)
    expect(isPendingDecisionAssistantContent('{"result":"steps","steps":[]}')).toBe(false)
    expect(isPendingDecisionAssistantContent('好的')).toBe(false)
  })

  // Some of these are valid JSON, but null, a number and a string are no objects; the last is cut
  // off.
  it.each([[undefined], [''], ['null'], ['0'], ['"text"'], ['{"cut']])(
    '%j holds no record',
    (text) => {
      expect(parseAssistantJsonContent(text)).toBeNull()
    },
  )

  it('a steps message reads back as it was written', () => {
    const steps = [{ op: 'tap', targetRef: 'a' }] as const
    const applied = [{ stepIndex: 0, itemId: 'line-1', label: '2001' }]
    for (const message of [
      buildScreenAgentStepsMessage(steps, { status: 'completed', applied }),
      buildScreenAgentStepsMessage(steps, {
        status: 'cancelled',
        failedAt: 0,
        error: 'interrupted',
        applied: [],
      }),
    ]) {
      expect(parseScreenAgentStepsMessage(message)).toBe(message)
    }
    // failedAt 0 is fine, being the first step; the empty error is what throws.
    expect(() =>
      buildScreenAgentStepsMessage(steps, { status: 'failed', failedAt: 0, error: '', applied }),
    ).toThrow('failed execution requires failedAt and error')
  })

  // In turn: a cancelled run without failedAt, an item id that is null where only a missing one is
  // allowed, and an execution that is null instead of absent.
  it.each([
    [{ status: 'cancelled', error: 'interrupted' }],
    [{ status: 'completed', applied: [{ stepIndex: 0, itemId: null }] }],
    [null],
  ])('a steps message with the execution %j is malformed', (execution) => {
    expect(parseScreenAgentStepsMessage({ result: 'steps', steps: [], execution })).toBeNull()
  })
})
