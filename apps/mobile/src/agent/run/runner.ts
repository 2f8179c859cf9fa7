/** Carries out the steps that the agent has planned, one after the other, until one fails or has to ask. */

import type { ScreenAgentStep } from '@corvane/shared/ai'
import { unknownInvokeReason } from '@corvane/shared/ai'
import { isPlainRecord } from '@corvane/shared/records'
import { ownValue } from '@corvane/shared/sync'
import { createLogger } from '../../log/logger'
import { blurFocusedSmartVoiceInputs } from '../../ui/inputs/focusedInputs'
import type { SnapshotHandlers } from '../snapshot/bundle'
import type { LocalDecision, ToolExecution } from '../tools/results'

/**
 * `ok: false` has two forms, told apart by `error` or `needsLocalDecision`. `failedAt` counts from
 * zero within the steps passed in; `runPlan` passes one step at a time and therefore records its
 * own index.
 */
export type StepRunResult =
  | {
      readonly ok: true
      readonly lastPath?: string | undefined
      readonly flashLabel?: string | undefined
    }
  | {
      readonly ok: false
      readonly error: string
      readonly failedAt: number
      readonly lastPath?: string | undefined
    }
  | {
      readonly ok: false
      readonly needsLocalDecision: LocalDecision
      readonly lastPath: string
    }

/**
 * A failure without a `path` means that no target or tool was reached.
 */
type StepAnswer =
  | { readonly kind: 'done'; readonly path: string; readonly flashLabel?: string | undefined }
  | { readonly kind: 'ask'; readonly path: string; readonly decision: LocalDecision }
  | { readonly kind: 'failed'; readonly path?: string | undefined; readonly error: string }

const log = createLogger('executeScreenAgentSteps')

/** `lastPath` is the target or tool that was reached last. */
export async function executeScreenAgentSteps(
  steps: readonly ScreenAgentStep[],
  handlers: SnapshotHandlers,
  execution?: ToolExecution,
): Promise<StepRunResult> {
  log.info('executeScreenAgentSteps start', { steps })
  let lastPath: string | undefined
  let flashLabel: string | undefined
  for (const [failedAt, step] of steps.entries()) {
    // Asked before each step and not during one, so a step that has begun is finished. Without
    // `execution` nothing can stop the run from outside.
    if (execution && !execution.canCommit()) return { ok: false, error: 'stale_snapshot', failedAt }
    log.info('executeScreenAgentSteps step', { step, stepIndex: failedAt })
    const answer = await runStep(step, handlers, execution)
    // An unknown target has no path, so the one reached before it is kept.
    lastPath = answer.path ?? lastPath
    if (answer.kind === 'failed') return { ok: false, error: answer.error, failedAt, lastPath }
    if (answer.kind === 'ask') {
      // The steps behind the question are dropped. Whoever called has to run this step again with
      // the user's choice, as `runStep` in the plan does.
      return { ok: false, needsLocalDecision: answer.decision, lastPath: answer.path }
    }
    // Overwritten even with undefined, so an earlier step's words are never reported for a later
    // one.
    flashLabel = answer.flashLabel
  }
  return { ok: true, lastPath, flashLabel }
}

async function runStep(
  step: ScreenAgentStep,
  handlers: SnapshotHandlers,
  execution: ToolExecution | undefined,
): Promise<StepAnswer> {
  switch (step.op) {
    case 'tap': {
      const { targetRef: path } = step
      // Looks at own entries only: a name such as "toString" must not reach an inherited function.
      const tap = ownValue(handlers.tap, path)
      if (!tap) return { kind: 'failed', error: `unknown_tap_target:${path}` }
      const failure = `tap_failed:${path}`
      return attempt(path, failure, async () => readOutcome(path, await tap(execution), failure))
    }
    case 'setValue': {
      const { targetRef: path, value } = step
      const setValue = ownValue(handlers.setValue, path)
      if (!setValue) return { kind: 'failed', error: `unknown_setValue_target:${path}` }
      return attempt(path, `setValue_failed:${path}`, async () => {
        // A field that is left later would write its old text over the new value.
        blurFocusedSmartVoiceInputs()
        // A refused value gives "invalid_value", unless the field states its own error; a field
        // that throws gives the `setValue_failed` code.
        return readOutcome(path, await setValue(value), 'invalid_value')
      })
    }
    case 'invoke': {
      const { toolName: path, args } = step
      const invoke = ownValue(handlers.invoke, path)
      if (!invoke) return { kind: 'failed', error: unknownInvokeReason(path) }
      const failure = `invoke_failed:${path}`
      return attempt(path, failure, async () => {
        const result = await invoke(args, execution)
        // Must come before the look at `ok`: a question has `ok: false` too and would end as a
        // failure.
        if ('needsLocalDecision' in result) {
          return { kind: 'ask', path, decision: result.needsLocalDecision }
        }
        if (!result.ok) return readOutcome(path, result, failure)
        // Trimming only tests for blank words: " 已清空 " is passed on with its spaces, while blanks
        // alone give an empty label, which `runPlan` doesn't collect.
        return { kind: 'done', path, flashLabel: result.flashLabel?.trim() && result.flashLabel }
      })
    }
    default:
      return { kind: 'failed', error: 'invalid_step' }
  }
}

/**
 * Turns an exception from a handler into a failed step, so that the caller gets a result with an
 * index instead of a rejection. The cause goes to the log only.
 */
async function attempt(
  path: string,
  failure: string,
  run: () => Promise<StepAnswer>,
): Promise<StepAnswer> {
  try {
    // The `await` is needed: a promise returned as it is would reject after the `try` had been
    // left.
    return await run()
  } catch (error) {
    log.error(failure, { error })
    return { kind: 'failed', path, error: failure }
  }
}

/**
 * Only an explicit `ok: false` is a failure. Undefined, a number or a record without `ok` all
 * count as done, since many controls return nothing. An empty or non-text `error` gives way to
 * `fallback`.
 */
function readOutcome(path: string, answer: unknown, fallback: string): StepAnswer {
  if (!isPlainRecord(answer)) return { kind: 'done', path }
  const { ok, error, flashLabel } = answer
  if (ok !== false) {
    return { kind: 'done', path, ...(typeof flashLabel === 'string' && { flashLabel }) }
  }
  return { kind: 'failed', path, error: typeof error === 'string' && error ? error : fallback }
}
