/** For tests: the assistant at work on a screen, with the server's planner and no network between. */

import type { AiCardAction } from '@corvane/shared/ai'
import { planScreenAction } from '../../../../server/src/assistant/screenAgent/planner'
import { screenRules } from '../../../../server/src/assistant/screenAgent/rules/screenRules'
import { buildSelectReply, readDecision } from '../decision/replies'
import type { AskAssistant } from './askAssistant'
import { type AgentScreen, AgentSession } from './session'

export const askRules: AskAssistant = async function* ({ screenAgent, messages }) {
  const turn = messages.at(-1)?.turn
  if (!screenAgent || turn?.type !== 'user_text_turn') throw new Error('nothing was asked')
  yield { type: 'screenAgent', action: await planScreenAction(screenRules, screenAgent, turn.text) }
  yield { type: 'done' }
}

export function startTestAgent(
  screen: Pick<AgentScreen, 'screenId' | 'getSnapshot'>,
  ask: AskAssistant = askRules,
) {
  const session = new AgentSession(ask)
  const { view } = session
  /** The next card that opens. */
  const nextCard = () =>
    new Promise<AiCardAction>((resolve) => {
      const { card } = view.getState()
      if (card) return resolve(card)
      const stop = view.subscribe(({ card: opened }) => {
        if (!opened) return
        stop()
        resolve(opened)
      })
    })
  return {
    session,
    nextCard,
    view: () => view.getState(),
    /** What the user reads in the end. */
    async say(text: string) {
      view.setState({ flash: undefined, notice: undefined })
      await session.hear(text, { ...screen, resourceKey: 'test' })
      const { flash, notice } = view.getState()
      return (notice ?? flash)?.message
    },
    /** Chooses from the card that is open or about to open, and gives back what it offered. */
    async choose(index = 0) {
      const card = await nextCard()
      const decision = readDecision(card)
      const items = decision?.mode === 'select' ? decision.items : []
      const option = items[index]
      if (!option) throw new Error(`the card has no option ${index}`)
      session.answer(buildSelectReply(card.cardId, option))
      return items.map(({ label }) => label)
    },
  }
}
