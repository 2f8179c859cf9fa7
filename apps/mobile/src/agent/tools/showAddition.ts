/*
 * Takes the outcome of a command and, if it added a product, shows the line at the reported
 * position and emits the telemetry that came with it.
 */
import type { ScreenAgentScreenId } from '@corvane/shared/ai'
import type { CartScene } from '../../cart/scenes'
import { showSpokenLine } from '../../cart/ui/list/spokenLine'
import { getCartSceneItems } from '../../cart/ui/stores/cartStore'
import { ScreenAgentTelemetry } from '../run/telemetry'
import type { ToolCommandOutcome } from './outcomes'

/** Brings the line that has taken the goods before the user's eyes. */
export function showAddition(
  screenId: ScreenAgentScreenId,
  scene: CartScene,
  outcome: ToolCommandOutcome,
): void {
  if (!outcome.ok || outcome.effect.kind !== 'productAdded') return
  const { index, productCode, telemetry } = outcome.effect
  // The index is looked up in the list as it is now. If no line is there, showing is skipped, but
  // telemetry still goes out.
  const line = getCartSceneItems(scene)[index]
  if (line) showSpokenLine(scene, line.id)
  if (telemetry) {
    ScreenAgentTelemetry.emit('matrix_plan_applied', { screenId, productCode, ...telemetry })
  }
}
