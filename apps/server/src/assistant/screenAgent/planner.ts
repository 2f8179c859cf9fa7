/** Turns what a model has understood into the one action that the device carries out on its screen. */

import { randomUUID } from 'node:crypto'
import {
  type AiCardAction,
  diagnoseScreenAgentModelOutput,
  parseScreenAgentModelOutput,
  type ScreenAgentAction,
  type ScreenAgentRequestPayload,
  validateScreenAgentStepsAgainstSnapshot,
} from '@corvane/shared/ai'
import { type AssistantModel, LONGEST_SENTENCE, type ScreenWish, TOO_LONG } from '../model'
import { askIfOdd, CONFIRMATION } from '../reading/sentences/unusual'
import { type FindWords, NO_WORDS } from '../reading/words/words'

export type ScreenPlanner = Pick<AssistantModel, 'planScreen'>

/** The second with the reason why the first was no good. */
const MOST_ATTEMPTS = 2
/** More than a device has room to send, with all that can be done with each. */
const MOST_LINES = 10_000
export const NOT_UNDERSTOOD = '没听懂，请换个说法'

/** A model that can't plan for the screen at all leaves it as it is, and the user is asked for other words. */
export async function planScreenAction(
  planner: ScreenPlanner,
  request: ScreenAgentRequestPayload,
  spoken: string,
  { showCard, findWords = async () => NO_WORDS, ...options }: PlanOptions = {},
): Promise<ScreenAgentAction> {
  const { screenId, snapshot } = request
  const text = spoken.replace(CONFIRMATION, '')
  const { productLines = [] } = snapshot.context
  if (text.length > LONGEST_SENTENCE || productLines.length > MOST_LINES)
    return askAgain(request, text.slice(0, 20), TOO_LONG)
  let refusal: string | undefined
  for (let attempt = 0; attempt < MOST_ATTEMPTS; attempt += 1) {
    const wish = { ...options, screenId, snapshot, text, refusal, findWords }
    const output = await planner.planScreen(wish)
    const plan = readPlan(output, request, text)
    const { steps } = typeof plan === 'string' ? { steps: [] } : plan
    const card =
      showCard && (readQuestion(output) ?? readQuestion(await askIfOdd(steps, wish, spoken)))
    if (card) {
      showCard(card)
      return { ...emptyAction(request), pending: [] }
    }
    if (typeof plan !== 'string') return plan
    refusal = plan
  }
  return askAgain(request, text, NOT_UNDERSTOOD)
}

export interface PlanOptions extends Pick<ScreenWish, 'history' | 'signal'> {
  /** Takes a question with its answers. The action is then empty. */
  readonly showCard?: ((card: AiCardAction) => void) | undefined
  /** Without it, only what stands on the screen is known by name. */
  readonly findWords?: FindWords | undefined
}

function readQuestion(output: unknown): AiCardAction | undefined {
  const plan = parseScreenAgentModelOutput(output)
  if (plan?.result !== 'decision') return undefined
  const { title = '请选择', ...payload } = plan.decision
  return {
    kind: 'card',
    cardType: 'decision',
    cardId: randomUUID(),
    title,
    interactionMode: 'blocking',
    payload,
  }
}

/** A text says why the output can't be used. */
function readPlan(
  output: unknown,
  request: ScreenAgentRequestPayload,
  text: string,
): ScreenAgentAction | string {
  const { screenId, snapshot } = request
  const plan = parseScreenAgentModelOutput(output)
  if (plan?.result !== 'intent') return JSON.stringify(diagnoseScreenAgentModelOutput(output))
  const { intents, clarifications } = plan
  const action = emptyAction(request)
  if (intents.length === 0) {
    return clarifications.length === 0
      ? askAgain(request, text, NOT_UNDERSTOOD)
      : { ...action, pending: [...clarifications] }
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
  request: ScreenAgentRequestPayload,
  sourceText: string,
  question: string,
): ScreenAgentAction {
  const pending = [{ groupRef: 'all', sourceText, question }]
  return { ...emptyAction(request), pending }
}

function emptyAction({ screenId, snapshotId, protocolVersion }: ScreenAgentRequestPayload) {
  return {
    kind: 'screen_agent',
    protocolVersion,
    screenId,
    snapshotId,
    steps: [],
    groupRefsByStep: [],
  } as const satisfies Omit<ScreenAgentAction, 'pending'>
}
