/** A screen as its agent knows it. */

import {
  type AiChatBody,
  type AiChatMessage,
  normalizeScreenAgentPageSnapshot,
  SCREEN_AGENT_PROTOCOL_VERSION,
  type ScreenAgentScreenId,
  type ScreenAgentStep,
  validateScreenAgentStepsAgainstSnapshot,
} from '@corvane/shared/ai'
import { createLogger } from '../../log/logger'
import type { SnapshotBundle } from '../snapshot/bundle'

export interface AgentScreen {
  readonly screenId: ScreenAgentScreenId
  /** Names the document that is open now: what is said is about this one, whatever is opened meanwhile. */
  readonly getResourceKey: () => string
  /** From the newest state of the screen. */
  readonly getSnapshot: () => SnapshotBundle
  readonly beforeTranscript?: (() => void) | undefined
}

const log = createLogger('AgentScreen')

/** Undefined when the screen can't be described. */
export function readSnapshot({ getSnapshot, screenId }: AgentScreen): SnapshotBundle | undefined {
  try {
    return getSnapshot()
  } catch (error) {
    log.error('the screen could not be described', { screenId, error })
    return undefined
  }
}

/** Whether the steps fit the screen as it was described. */
export function checkSteps(
  steps: readonly ScreenAgentStep[],
  bundle: SnapshotBundle,
  screenId: ScreenAgentScreenId,
) {
  const snapshot = normalizeScreenAgentPageSnapshot(screenId, bundle)
  return validateScreenAgentStepsAgainstSnapshot(steps, snapshot, screenId)
}

export function requestOf(
  screenId: ScreenAgentScreenId,
  bundle: SnapshotBundle,
  messages: readonly AiChatMessage[],
): AiChatBody {
  return {
    target: 'screenAgent',
    screenAgent: {
      protocolVersion: SCREEN_AGENT_PROTOCOL_VERSION,
      screenId,
      // Made again without what only the device knows, it would be another one.
      snapshotId: bundle.snapshotId,
      snapshot: normalizeScreenAgentPageSnapshot(screenId, bundle),
    },
    messages: [...messages],
  }
}
