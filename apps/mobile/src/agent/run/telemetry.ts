/** How the agent fares, in the run log of the device. */

import type { ScreenAgentScreenId } from '@corvane/shared/ai'
import { createLogger } from '../../log/logger'
import type { LocalDecision } from '../tools/results'

/**
 * Names the events of the agent and writes them to the device log through one `emit`. The helpers
 * below fix the event name and the fields, so callers pass plain values.
 */
export type ScreenAgentEvent =
  | 'local_decision_shown'
  | 'steps_executed'
  | 'stream_error'
  | 'matrix_plan_applied'
  | 'session_reset'

const log = createLogger('ScreenAgentTelemetry')

export const ScreenAgentTelemetry = {
  emit(event: ScreenAgentEvent, fields: Readonly<Record<string, unknown>>): void {
    log.info(event, fields)
  },
}

export function emitLocalDecisionShownTelemetry(
  screenId: ScreenAgentScreenId,
  { toolName, options }: LocalDecision,
): void {
  // Of the options only their number is logged, not their labels or ids.
  ScreenAgentTelemetry.emit('local_decision_shown', {
    screenId,
    toolName,
    optionCount: options.length,
  })
}

export function emitStepsCompletedTelemetry(
  screenId: ScreenAgentScreenId,
  stepCount: number,
): void {
  ScreenAgentTelemetry.emit('steps_executed', { screenId, stepCount, status: 'completed' })
}

export function emitStepsFailedTelemetry(
  screenId: ScreenAgentScreenId,
  stepCount: number,
  failedAt: number,
  error: string,
): void {
  // Shares the event name with completed runs; `status` tells the two apart, and only a failed run
  // has `failedAt` and `error`.
  const fields = { screenId, stepCount, status: 'failed', failedAt, error }
  ScreenAgentTelemetry.emit('steps_executed', fields)
}
