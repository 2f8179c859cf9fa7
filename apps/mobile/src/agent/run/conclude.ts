/** Whatever happened, the conversation keeps one outcome, and the user reads one message. */

import type { AiChatMessage, ScreenAgentScreenId, ScreenAgentStep } from '@corvane/shared/ai'
import type { SnapshotBundle } from '../snapshot/bundle'
import { formatScreenAgentError } from './errorTexts'
import {
  type DispatchResult,
  stepsToAssistantMessage,
  writeStepsCancelledOutcome,
} from './messages'
import type { Progress } from './plan'
import { screenAgentSuccessMessage } from './successMessage'
import { emitStepsCompletedTelemetry, emitStepsFailedTelemetry } from './telemetry'
import { tellTogether } from './toldTogether'

export interface Teller {
  readonly remember: (message: AiChatMessage) => void
  /** What has been done. */
  readonly flash: (message: string) => void
  /** What could not be done, or is asked back. */
  readonly notify: (message: string) => void
}

interface Outcome extends Progress {
  readonly screenId: ScreenAgentScreenId
  readonly steps: readonly ScreenAgentStep[]
  /** The screen before the first step. */
  readonly before: SnapshotBundle
}

/**
 * Three ends are possible, and the order of the checks decides. A failure in a cancelled run is
 * recorded as cancelled, any other failure as failed, and a run without failures as completed,
 * even if isCancelled is set.
 */
export function conclude(
  { screenId, steps, before, applied, labels, questions, failures, isCancelled }: Outcome,
  { remember, flash, notify }: Teller,
): DispatchResult {
  const told = tellTogether(labels)
  const [failure] = failures
  if (failure && isCancelled) {
    const { failedAt } = failure
    writeStepsCancelledOutcome(screenId, remember, flash, { steps, failedAt, applied })
    return { ok: false, error: failure.error }
  }
  if (failure) {
    const { failedAt, error } = failure
    // Only the first failure goes into the record and the telemetry; the message below gives the
    // reasons of them all.
    remember(stepsToAssistantMessage(steps, { status: 'failed', applied, ...failure }))
    emitStepsFailedTelemetry(screenId, steps.length, failedAt, error)
    // A set of texts, not of codes: empty_steps and invalid_step read the same to the user and are
    // told once.
    const reasons = new Set(failures.map((each) => formatScreenAgentError(each.error)))
    notify(inOneMessage(told, ...reasons, ...questions))
    return { ok: false, error }
  }
  remember(stepsToAssistantMessage(steps, { status: 'completed', applied }))
  emitStepsCompletedTelemetry(screenId, steps.length)
  const last = steps.at(-1)
  // Without labels the last step speaks for the whole plan, described with the operables from
  // before the first step.
  const done = told || (last ? screenAgentSuccessMessage(last, before.operables) : '')
  if (questions.length > 0) notify(inOneMessage(done, ...questions))
  else if (done) flash(done)
  return { ok: true, kind: 'executed' }
}

/**
 * Empty parts are left out, so that no stray mark appears: '', 'A' and 'B' become 'A。B'.
 */
function inOneMessage(...parts: readonly string[]): string {
  return parts.filter(Boolean).join('。')
}
