/** A sale from one sentence on the home: opens the sales screen with what was said, or asks what was meant. */

import type { AiCardAction, AiChatBody } from '@corvane/shared/ai'
import {
  type AsrEvent,
  buildVoiceAsrInput,
  normalizeVoiceForPurpose,
  QUICK_SALE_TRANSCRIPT,
} from '@corvane/shared/recognition'
import { createStore } from 'zustand/vanilla'
import { type DecisionReply, readDecision } from '../../agent/decision/replies'
import type { AskAssistant } from '../../agent/run/askAssistant'
import { decisionReplyToTurn } from '../../agent/run/messages'
import { buildSalesHandoffFromAiParams, type SalesHandoffPayload } from '../../handoff/salesHandoff'
import { createLogger } from '../../log/logger'
import { isQuickSaleDecisionCard, isQuickSaleSalesNavigateAction } from './actions'

export interface QuickSaleView {
  readonly isThinking: boolean
  readonly card?: AiCardAction | undefined
  /** What went wrong, or what is asked back. The same words twice are two events. */
  readonly notice?: { readonly message: string } | undefined
}

interface Surroundings {
  readonly ask: AskAssistant
  readonly newId: () => string
  /** What the recogniser has heard last. */
  readonly readAsrEvent: () => AsrEvent | undefined
  readonly openSale: (sale: SalesHandoffPayload) => void
}

type Turn = NonNullable<AiChatBody['messages'][number]['turn']>

/** A request whose user has said something else since counts for nothing. */
interface Request {
  readonly conversationId: string
  readonly turns: readonly Turn[]
  readonly stop: AbortController
}

const FAILED = '语音助手暂时连不上，请稍后再试'

const log = createLogger('QuickSale')

export class QuickSale {
  readonly view = createStore<QuickSaleView>(() => ({ isThinking: false }))
  readonly #surroundings: Surroundings
  #request: Request | undefined

  constructor(surroundings: Surroundings) {
    this.#surroundings = surroundings
  }

  async hear(transcript: string): Promise<void> {
    const heard = this.#surroundings.readAsrEvent()
    // What is written here was not heard, whatever was spoken before.
    const event = heard?.text === transcript ? heard : undefined
    const { primary } = normalizeVoiceForPurpose(
      QUICK_SALE_TRANSCRIPT,
      buildVoiceAsrInput(transcript, event),
    )
    if (!primary) {
      log.info('Ignore empty quick sale transcript after normalization')
      return
    }
    const conversationId = this.#surroundings.newId()
    await this.#send(conversationId, [{ type: 'user_text_turn', text: primary }])
  }

  async answer(reply: DecisionReply): Promise<void> {
    if (!this.#request) return
    const { conversationId, turns } = this.#request
    await this.#send(conversationId, [...turns, decisionReplyToTurn(reply)])
  }

  /** The card was closed, or the home has gone. */
  drop(): void {
    this.#request?.stop.abort()
    this.#request = undefined
    this.view.setState({ isThinking: false }, true)
  }

  async #send(conversationId: string, turns: readonly Turn[]): Promise<void> {
    this.drop()
    const request = { conversationId, turns, stop: new AbortController() }
    this.#request = request
    this.view.setState({ isThinking: true })
    const next = await this.#ask(request)
    if (this.#request === request) this.view.setState({ isThinking: false, ...next }, true)
  }

  async #ask({ conversationId, turns, stop }: Request): Promise<Partial<QuickSaleView>> {
    const messages = turns.map((turn) => ({ role: 'user' as const, turn }))
    const body: AiChatBody = { target: 'sales', conversationId, messages }
    // What was left aside of the sentence is told while its sale opens.
    let told: Partial<QuickSaleView> = {}
    try {
      for await (const event of this.#surroundings.ask(body, stop.signal)) {
        if (stop.signal.aborted) return {}
        if (event.type === 'text') told = { notice: { message: event.delta } }
        if (event.type === 'card' && isQuickSaleDecisionCard(event.card)) {
          return hasChoice(event.card)
            ? { ...told, card: event.card }
            : { notice: { message: event.card.title } }
        }
        if (event.type === 'navigate' && isQuickSaleSalesNavigateAction(event.action)) {
          return { ...told, ...this.#open(event.action.params) }
        }
        if (event.type === 'error') return { notice: { message: FAILED } }
      }
      if (told.notice) return told
    } catch (error) {
      if (stop.signal.aborted) return {}
      log.warn('the assistant could not be asked', { error })
    }
    return { notice: { message: FAILED } }
  }

  #open(params: unknown): Partial<QuickSaleView> {
    const sale = buildSalesHandoffFromAiParams(params)
    if (!sale) return { notice: { message: '没听清商品，请重新说一次' } }
    this.#surroundings.openSale(sale)
    return {}
  }
}

/** A card that only says that nothing was found could not be answered. */
function hasChoice(card: AiCardAction): boolean {
  const decision = readDecision(card)
  return decision?.mode !== 'resolve' || decision.items.some(({ status }) => status === 'multiple')
}
