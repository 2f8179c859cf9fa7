/** For tests: talks to the agent of a screen as its user does, with the rules of the server behind it. */

import { type AiCardAction, decisionCardPayloadSchema } from '@corvane/shared/ai'
import { vi } from 'vitest'
import { planSentence } from '../../../server/src/assistant/reading/sentences/planSentence'
import {
  type FindWords,
  NO_WORDS,
  type ShopWords,
} from '../../../server/src/assistant/reading/words/words'
import { planScreenAction } from '../../../server/src/assistant/screenAgent/planner'
import { buildConfirmReply, buildSelectReply } from './decision/replies'
import type { AgentScreen } from './run/agentScreen'
import type { AskAssistant } from './run/askAssistant'
import type { PreparedStep } from './run/plan'
import { AgentSession, type AgentView } from './run/session'

export interface TestAgent {
  readonly session: AgentSession
  readonly screen: AgentScreen
  readonly view: () => AgentView
  /** Until all is done, or what was said waits for a choice: then the choices, as they are labelled. */
  readonly say: (text: string) => Promise<readonly string[]>
  /** Says it to an open choice. Ends as `say` does; where it fits none, the choice stays. */
  readonly reply: (text: string) => Promise<readonly string[]>
  /** Ends as `say` does. */
  readonly carryOut: (steps: readonly PreparedStep[]) => Promise<readonly string[]>
  /** To a question for a yes. */
  readonly agree: () => Promise<readonly string[]>
  /** Takes the first choice with this label. Ends as `say` does. */
  readonly choose: (label: string) => Promise<readonly string[]>
}

const RULES = { planScreen: planSentence }

/** Of the shop of `openTestShop`. */
const WORDS: ShopWords = {
  ...NO_WORDS,
  products: [
    { number: 'A1', name: '', colors: ['红', '蓝'], sizes: ['M'] },
    { number: 'B2001', name: '' },
  ],
  colors: ['红', '蓝', '黑', '绿', '紫'],
  sizes: ['S', 'M', 'L'],
  customers: ['王姐'],
  suppliers: ['广州制衣'],
  shops: ['总店', '南门店'],
}

/** The server's planner, without the network between. */
export const askRules = askRulesOf(async () => WORDS)

/** As a shop's server answers that knows these words. */
export function askRulesOf(findWords: FindWords): AskAssistant {
  return async function* ({ screenAgent, messages }) {
    const turn = messages.at(-1)?.turn
    const text = turn?.type === 'user_text_turn' ? turn.text : turn?.selectedLabel
    if (!screenAgent || !text) throw new Error('nothing was asked')
    const history = messages.slice(0, -1).flatMap(({ role, turn: said, content }) => {
      const text = said?.type === 'user_text_turn' ? said.text : content
      return role !== 'system' && typeof text === 'string' ? [{ role, text }] : []
    })
    const cards: AiCardAction[] = []
    const showCard = (card: AiCardAction) => cards.push(card)
    const options = { history, findWords, showCard }
    const action = await planScreenAction(RULES, screenAgent, text, options)
    for (const card of cards) yield { type: 'card', card }
    yield { type: 'screenAgent', action }
    yield { type: 'done' }
  }
}

export function openTestAgent(
  described: Pick<AgentScreen, 'screenId' | 'getSnapshot'> & Partial<AgentScreen>,
  ask: AskAssistant = askRules,
): TestAgent {
  const session = new AgentSession(ask)
  const screen = { getResourceKey: () => 'test', ...described }
  const view = () => session.view.getState()
  let heard: Promise<void> | undefined
  const readOptions = () => {
    const payload = decisionCardPayloadSchema.safeParse(view().card?.payload).data
    return payload?.mode === 'select' ? payload.items : []
  }
  /** A card that was answered doesn't leave at once. */
  const settle = async (answered?: AgentView['card']) => {
    let isDone = false
    void heard?.then(() => {
      isDone = true
    })
    const checkDone = () => {
      const { card } = view()
      if (!isDone && (!card || card === answered)) throw new Error('The agent is still at work')
    }
    await vi.waitFor(checkDone, { interval: 2 })
    return readOptions().map(({ label }) => label)
  }
  return {
    session,
    screen,
    view,
    say(text) {
      heard = session.hear(text, screen)
      return settle()
    },
    reply(text) {
      const { card } = view()
      const answered = session.hear(text, screen)
      heard = Promise.all([heard, answered]).then(() => undefined)
      // One that fits none leaves the choice open, and is told so.
      const refused = answered.then(() => settle(view().notice ? undefined : card))
      return Promise.race([settle(card), refused])
    },
    carryOut(steps) {
      heard = session.carryOut(steps, screen)
      return settle()
    },
    agree() {
      const { card } = view()
      session.answer(buildConfirmReply(card?.cardId ?? ''))
      return settle(card)
    },
    choose(label) {
      const option = readOptions().find((each) => each.label === label)
      const { card } = view()
      if (!card || !option) throw new Error(`No choice ${label}`)
      session.answer(buildSelectReply(card.cardId, option))
      return settle(card)
    },
  }
}
