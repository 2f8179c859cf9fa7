/** Turns what a model has understood into the one action that the device carries out on its screen. */

import {
  diagnoseScreenAgentModelOutput,
  parseScreenAgentModelOutput,
  type ScreenAgentAction,
  type ScreenAgentRequestPayload,
  validateScreenAgentStepsAgainstSnapshot,
} from '@corvane/shared/ai'

export interface ScreenWish {
  readonly screenId: ScreenAgentRequestPayload['screenId']
  readonly snapshot: ScreenAgentRequestPayload['snapshot']
  /** What the user said, as the device has tidied it. */
  readonly text: string
  /** Why the last plan was not taken. */
  readonly refusal?: string | undefined
}

export interface ScreenPlanner {
  /** The model's output as it comes: it is checked here, whoever made it. */
  planScreen(wish: ScreenWish): Promise<unknown>
}

const NOT_UNDERSTOOD = '没听懂，请换个说法'

/** A model that can't plan for the screen at all leaves it as it is, and the user is asked for other words. */
export async function planScreenAction(
  planner: ScreenPlanner,
  request: ScreenAgentRequestPayload,
  text: string,
): Promise<ScreenAgentAction> {
  const wish = { screenId: request.screenId, snapshot: request.snapshot, text }
  const first = readPlan(await planner.planScreen(wish), request, text)
  if (typeof first !== 'string') return first
  const second = readPlan(await planner.planScreen({ ...wish, refusal: first }), request, text)
  if (typeof second !== 'string') return second
  return askAgain(request, text)
}

/** A text says why the output can't be used. */
function readPlan(
  output: unknown,
  request: ScreenAgentRequestPayload,
  text: string,
): ScreenAgentAction | string {
  const { screenId, snapshotId, snapshot, protocolVersion } = request
  const plan = parseScreenAgentModelOutput(output)
  if (plan?.result !== 'intent') return JSON.stringify(diagnoseScreenAgentModelOutput(output))
  const { intents, clarifications } = plan
  const action = { kind: 'screen_agent', protocolVersion, screenId, snapshotId } as const
  if (intents.length === 0) {
    return clarifications.length === 0
      ? askAgain(request, text)
      : { ...action, steps: [], groupRefsByStep: [], pending: [...clarifications] }
  }
  const steps = intents.map(({ operation }) => operation)
  const checked = validateScreenAgentStepsAgainstSnapshot(steps, snapshot, screenId)
  if (!checked.ok) return checked.reason
  return {
    ...action,
    steps: [...checked.steps],
    groupRefsByStep: intents.map(({ groupRef }) => [groupRef]),
    pending: [...clarifications],
  }
}

function askAgain(
  { screenId, snapshotId, protocolVersion }: ScreenAgentRequestPayload,
  sourceText: string,
): ScreenAgentAction {
  return {
    kind: 'screen_agent',
    protocolVersion,
    screenId,
    snapshotId,
    steps: [],
    groupRefsByStep: [],
    pending: [{ groupRef: 'all', sourceText, question: NOT_UNDERSTOOD }],
  }
}
