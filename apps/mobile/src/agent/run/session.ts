/** The agent of one screen at work: takes an instruction, has it planned, and carries it out before the user's eyes. */

import {
  type AiCardAction,
  type AiChatMessage,
  SCREEN_AGENT_INTERRUPTED_ERROR,
  SCREEN_AGENT_INVALID_PLAN_ERROR,
  type ScreenAgentAction,
  type ScreenAgentScreenId,
  type ScreenAgentStep,
  screenAgentVoicePurposeFor,
} from '@corvane/shared/ai'
import { normalizePurchaseAgentTranscript } from '@corvane/shared/recognition'
import { createStore } from 'zustand/vanilla'
import { blurFocusedSmartVoiceInputs } from '../../ui/inputs/focusedInputs'
import type { DecisionReply } from '../decision/replies'
import type { SnapshotBundle } from '../snapshot/bundle'
import type { LocalDecision, LocalDecisionOption } from '../tools/results'
import { type AgentScreen, checkSteps, readSnapshot, requestOf } from './agentScreen'
import type { AskAssistant } from './askAssistant'
import { readCardAnswer } from './cardAnswer'
import {
  type CompletedSentence,
  completeSentence,
  findOpenSentence,
  keepChoice,
  nameOf,
  type OpenSentence,
} from './completed'
import { conclude, type Teller } from './conclude'
import { type Consent, findNeededConsent } from './consent'
import { screenAgentConversationKey } from './conversationKeys'
import { useScreenAgentConversationStore } from './conversations'
import { hearPlan } from './hearPlan'
import {
  type DispatchResult,
  decisionCancelledAssistantMessage,
  decisionCard,
  decisionReplyToTurn,
  failStream,
  localDecisionToCard,
} from './messages'
import { type PreparedStep, runPlan } from './plan'
import { emitLocalDecisionShownTelemetry } from './telemetry'

export interface AgentView {
  readonly phase: 'idle' | 'thinking' | 'executing'
  /** Waits for the user's choice. */
  readonly card?: AiCardAction | undefined
  /** What has been done. The same words twice are two events. */
  readonly flash?: { readonly message: string } | undefined
  /** What could not be done, or what the agent asks back. */
  readonly notice?: { readonly message: string } | undefined
}

interface Run {
  readonly screen: AgentScreen
  /** The document in which it was said. */
  readonly resourceKey: string
  readonly stop: AbortController
  /** The talk up to what the user said last, or chose. */
  messages: readonly AiChatMessage[]
  /** That the assistant has asked with. */
  cards: number
  /** A screen that changes again and again is left alone. */
  hasAskedAgain: boolean
  /** While the user may complete it: the sentence of which something is asked. */
  open?: OpenSentence | undefined
  product?: OpenSentence['product']
  /** By the name under which they were asked about: it means the same goods all through a sentence. */
  readonly chosen: Map<string, LocalDecisionOption['id']>
}

/** A model that only asks never does anything. */
const MOST_CARDS = 3

export class AgentSession {
  readonly view = createStore<AgentView>(() => ({ phase: 'idle' }))
  readonly #ask: AskAssistant
  #run: Run | undefined
  /** Until that run has ended. */
  #working: Promise<unknown> | undefined
  /** Ends the open card; without a reply it was closed. */
  #answerCard: ((reply: DecisionReply | undefined) => void) | undefined

  constructor(ask: AskAssistant) {
    this.#ask = ask
  }

  /**
   * One instruction at a time: what is said meanwhile answers the open card, or is not heard. `resourceKey` names the
   * document in which somebody began to speak.
   */
  async hear(
    spoken: string,
    screen: AgentScreen,
    resourceKey = screen.getResourceKey(),
  ): Promise<void> {
    if (this.#run) return this.#hearAnswer(spoken, this.#run)
    if (resourceKey !== screen.getResourceKey()) {
      return void this.#fail(screen.screenId, 'document_changed')
    }
    blurFocusedSmartVoiceInputs()
    screen.beforeTranscript?.()
    const say = normalise(spoken, screen.screenId)
    if (!say) return this.#notify('没听清，请再说一次')
    await this.#work(screen, 'thinking', (run) => {
      this.#takeTurn(run, { type: 'user_text_turn', text: say })
      return this.#instruct(run)
    })
  }

  /** What was said and understood elsewhere is done as if it had been said here, after what is being done already. */
  async carryOut(prepared: readonly PreparedStep[], screen: AgentScreen): Promise<void> {
    while (this.#run) await this.#working
    await this.#work(screen, 'executing', async (run) => {
      const bundle = readSnapshot(screen)
      if (!bundle) return this.#fail(screen.screenId, 'snapshot_unavailable')
      const groupRefsByStep = prepared.map(({ group }, index) => [group ?? String(index)])
      return this.#runSteps(run, bundle, prepared, { groupRefsByStep, pending: [] })
    })
  }

  /** A step that has begun runs to its end; no other follows. */
  cancel(): void {
    this.#run?.stop.abort()
    this.#answerCard?.(undefined)
  }

  /** The screen is gone, or its user: nothing more is written anywhere. */
  close(): void {
    this.cancel()
    this.#run = undefined
  }

  answer(reply: DecisionReply): void {
    this.#answerCard?.(reply)
  }

  dismissCard(): void {
    this.#answerCard?.(undefined)
  }

  async #work(
    screen: AgentScreen,
    phase: AgentView['phase'],
    work: (run: Run) => Promise<DispatchResult>,
  ): Promise<void> {
    const resourceKey = screen.getResourceKey()
    const stop = new AbortController()
    const run: Run = {
      screen,
      resourceKey,
      stop,
      messages: [],
      hasAskedAgain: false,
      cards: 0,
      chosen: new Map(),
    }
    this.#run = run
    this.view.setState({ phase, notice: undefined, flash: undefined })
    this.#working = work(run).finally(() => {
      if (this.#run === run) this.#run = undefined
      this.view.setState({ phase: 'idle', card: undefined })
    })
    await this.#working
  }

  async #hearAnswer(spoken: string, run: Run): Promise<void> {
    const { card } = this.view.getState()
    const answer = card && readCardAnswer(spoken, card)
    if (answer?.kind === 'cancel') return this.dismissCard()
    if (!answer) return
    // "都是M" is more than the size of one colour.
    const isWhole = answer.kind === 'reply' && !(run.open && spoken.includes('都'))
    const completed = isWhole
      ? undefined
      : await completeSentence(this.#ask, run, normalise(spoken, run.screen.screenId))
    if (this.view.getState().card !== card) return
    if (completed) return this.#hearCompleted(run, completed)
    if (answer.kind === 'reply') this.answer(answer.reply)
    else this.#notify('没听清选哪一个，请说名称或“第几个”')
  }

  async #hearCompleted({ screen }: Run, { text, action, open }: CompletedSentence): Promise<void> {
    this.dismissCard()
    await this.#working
    await this.#work(screen, 'executing', (run) => {
      this.#takeTurn(run, { type: 'user_text_turn', text })
      return this.#execute(run, action, open)
    })
  }

  /** Asked again about a screen that has changed, the server hears the sentence once, too. */
  #takeTurn(run: Run, turn: NonNullable<AiChatMessage['turn']>): void {
    const message: AiChatMessage = { role: 'user', turn }
    const history = useScreenAgentConversationStore.getState().messages[keyOf(run)] ?? []
    run.messages = [...history, message]
    this.#remember(run, message)
  }

  async #instruct(run: Run): Promise<DispatchResult> {
    const { screenId } = run.screen
    const { notify, remember } = this.#tellerOf(run)
    const bundle = readSnapshot(run.screen)
    if (!bundle) return failStream(screenId, 'snapshot_unavailable', notify)
    const body = requestOf(screenId, bundle, run.messages)
    const asked = await hearPlan(() => this.#ask(body, run.stop.signal), {
      ...run,
      notify,
      remember,
      execute: (planned) => this.#execute(run, planned),
    })
    if (!asked.ok) return asked
    const reply = asked.card ? await this.#showCard(run, asked.card) : asked.reply
    if (!reply) return { ok: true, kind: 'executed' }
    run.cards += 1
    if (run.cards > MOST_CARDS) {
      return failStream(screenId, SCREEN_AGENT_INVALID_PLAN_ERROR, notify)
    }
    run.hasAskedAgain = false
    this.#takeTurn(run, decisionReplyToTurn(reply))
    return this.#instruct(run)
  }

  async #execute(
    run: Run,
    action: ScreenAgentAction,
    completed?: OpenSentence,
  ): Promise<DispatchResult> {
    const { screenId } = run.screen
    const bundle = readSnapshot(run.screen)
    if (bundle?.snapshotId !== action.snapshotId) {
      if (run.hasAskedAgain) return this.#fail(screenId, 'stale_snapshot')
      run.hasAskedAgain = true
      return this.#instruct(run)
    }
    const checked = checkSteps(action.steps, bundle, screenId)
    if (!checked.ok) return this.#fail(screenId, checked.reason)
    const prepared = completed
      ? keepChoice(checked.steps, completed)
      : checked.steps.map((step) => ({ step }))
    return this.#runSteps(run, bundle, prepared, action)
  }

  async #runSteps(
    run: Run,
    bundle: SnapshotBundle,
    prepared: readonly PreparedStep[],
    groups: Pick<ScreenAgentAction, 'groupRefsByStep' | 'pending'>,
  ): Promise<DispatchResult> {
    const { screen } = run
    const steps = prepared.map(({ step }) => step)
    const consent = findNeededConsent(steps, bundle)
    if (consent && !(await this.#letConfirm(run, consent))) {
      return { ok: false, error: SCREEN_AGENT_INTERRUPTED_ERROR }
    }
    this.view.setState({ phase: 'executing' })
    const planRun = {
      screen,
      canCommit: () => !run.stop.signal.aborted && this.#run === run,
      letChoose: (decision: LocalDecision) => this.#letChoose(run, steps, decision),
    }
    const progress = await runPlan(planRun, bundle, prepared, groups)
    const { screenId } = screen
    return conclude({ ...progress, screenId, steps, before: bundle }, this.#tellerOf(run))
  }

  async #letChoose(
    run: Run,
    steps: readonly ScreenAgentStep[],
    decision: LocalDecision,
  ): Promise<LocalDecisionOption | undefined> {
    if (run.stop.signal.aborted) return undefined
    const name = nameOf(decision.baseParams)
    const known = decision.options.find(({ id }) => id === run.chosen.get(name))
    if (known) return known
    emitLocalDecisionShownTelemetry(run.screen.screenId, decision)
    run.open = findOpenSentence(run.messages, steps, decision, run.product)
    const reply = await this.#showCard(run, localDecisionToCard(decision))
    run.open = undefined
    const option = decision.options.find(
      ({ id }) => reply?.decisionMode === 'select' && id === reply.selectedId,
    )
    const chosen = option?.continuation
    if (chosen?.kind === 'product') run.product = chosen.selection.product
    if (option?.resolvedKey === 'productBusinessId') run.chosen.set(name, option.id)
    return option
  }

  async #letConfirm(run: Run, { title, ...consent }: Consent): Promise<boolean> {
    const payload = { mode: 'confirm', ...consent }
    const reply = await this.#showCard(run, decisionCard('screen_agent_consent', title, payload))
    return reply !== undefined
  }

  async #showCard(run: Run, card: AiCardAction): Promise<DecisionReply | undefined> {
    this.view.setState({ card })
    const reply = await new Promise<DecisionReply | undefined>((resolve) => {
      this.#answerCard = resolve
    })
    this.#answerCard = undefined
    this.view.setState({ card: undefined, notice: undefined })
    if (!reply) this.#remember(run, decisionCancelledAssistantMessage())
    return reply
  }

  #tellerOf(run: Run): Teller {
    return {
      remember: (message) => this.#remember(run, message),
      flash: (message) => this.view.setState({ flash: { message } }),
      notify: (message) => this.#notify(message),
    }
  }

  #fail(screenId: ScreenAgentScreenId, error: string): DispatchResult {
    return failStream(screenId, error, (message) => this.#notify(message))
  }

  #notify(message: string): void {
    this.view.setState({ notice: { message } })
  }

  /** Nothing is kept of a talk that was cut off: somebody else may have signed in. */
  #remember(run: Run, message: AiChatMessage): void {
    if (this.#run === run) {
      useScreenAgentConversationStore.getState().append(keyOf(run), message)
    }
  }
}

function keyOf({ screen, resourceKey }: Run): string {
  return screenAgentConversationKey(screen.screenId, resourceKey)
}

function normalise(spoken: string, screenId: ScreenAgentScreenId): string {
  return screenAgentVoicePurposeFor(screenId)
    ? normalizePurchaseAgentTranscript({ rawText: spoken }).primary
    : spoken.trim()
}
