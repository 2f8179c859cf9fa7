import type { ScreenAgentScreenId } from '@corvane/shared/ai'
import { ScreenAgentTelemetry } from '../run/telemetry'
import type { ToolCommandOutcome } from './outcomes'

export interface AdditionView {
  readonly scrollToNewItem?: ((index: number) => void) | undefined
}

/** Brings the line that has taken the goods before the user's eyes. */
export function showAddition(
  screenId: ScreenAgentScreenId,
  outcome: ToolCommandOutcome,
  { scrollToNewItem }: AdditionView,
): void {
  if (!outcome.ok || outcome.effect.kind !== 'productAdded') return
  const { index, productCode, telemetry } = outcome.effect
  if (index >= 0) scrollToNewItem?.(index)
  if (telemetry) {
    ScreenAgentTelemetry.emit('matrix_plan_applied', { screenId, productCode, ...telemetry })
  }
}
