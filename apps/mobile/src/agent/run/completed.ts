/** "都是M", said while the agent asks which size: the sentence is heard once more, with what it lacked. */

import type { AiChatMessage, ScreenAgentAction, ScreenAgentStep } from '@corvane/shared/ai'
import { createLogger } from '../../log/logger'
import type { LocalDecision, ProductSelection, ToolParams } from '../tools/results'
import { type AgentScreen, readSnapshot, requestOf } from './agentScreen'
import type { AskAssistant } from './askAssistant'
import { inTime } from './inTime'
import type { PreparedStep } from './plan'

export interface OpenSentence {
  readonly text: string
  readonly steps: readonly ScreenAgentStep[]
  /** What is asked about. */
  readonly goods: string
  /** Chosen before, and asked no second time. */
  readonly product: ProductSelection['product']
}

export interface CompletedSentence {
  readonly text: string
  readonly action: ScreenAgentAction
  readonly open: OpenSentence
}

interface OpenRun {
  readonly open?: OpenSentence | undefined
  readonly screen: AgentScreen
  readonly stop: AbortController
  readonly messages: readonly AiChatMessage[]
}

const log = createLogger('CompletedSentence')

/** Nothing where other goods of the sentence may be done already: these would come in twice. */
export function findOpenSentence(
  messages: readonly AiChatMessage[],
  steps: readonly ScreenAgentStep[],
  { toolName, baseParams }: Pick<LocalDecision, 'toolName' | 'baseParams'>,
  product: ProductSelection['product'],
): OpenSentence | undefined {
  const turn = messages.at(-1)?.turn
  const [step, another] = steps.filter(isOfGoods)
  const isOnly = step?.op === 'invoke' && step.toolName === toolName && !another
  if (turn?.type !== 'user_text_turn' || !isOnly) return undefined
  return { text: turn.text, steps, goods: nameOf(baseParams), product }
}

/** Nothing where the assistant would have to ask again, or has learnt nothing. */
export async function completeSentence(
  ask: AskAssistant,
  { open, screen, stop, messages }: OpenRun,
  spoken: string,
): Promise<CompletedSentence | undefined> {
  const bundle = open && readSnapshot(screen)
  if (!bundle) return undefined
  const text = `${open.text}，${spoken}`
  const said: AiChatMessage = { role: 'user', turn: { type: 'user_text_turn', text } }
  const body = requestOf(screen.screenId, bundle, [...messages.slice(0, -1), said])
  const actions: ScreenAgentAction[] = []
  try {
    for await (const event of inTime(ask(body, stop.signal))) {
      if (event.type === 'screenAgent') actions.push(event.action)
    }
  } catch (error) {
    log.warn('the assistant could not be asked about an answer', { error })
  }
  const known = JSON.stringify(open.steps)
  const action = actions.find(({ steps, pending }) => {
    return steps.length > 0 && pending.length === 0 && JSON.stringify(steps) !== known
  })
  return action && { text, action, open }
}

export function keepChoice(
  steps: readonly ScreenAgentStep[],
  { goods, product }: OpenSentence,
): readonly PreparedStep[] {
  return steps.map((step) => {
    const isSame = step.op === 'invoke' && isOfGoods(step) && nameOf(step.args) === goods
    return product && isSame
      ? { step, continuation: { kind: 'product', selection: { product } } }
      : { step }
  })
}

/** Whoever buys may be looked for again. */
function isOfGoods(step: ScreenAgentStep): boolean {
  return step.op === 'invoke' && !step.toolName.startsWith('resolve')
}

export function nameOf({ lineRef, productCode, productName }: ToolParams): string {
  return JSON.stringify([lineRef, productCode, productName])
}
