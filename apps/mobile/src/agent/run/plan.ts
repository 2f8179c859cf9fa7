/** Carries out a plan, asks where a step needs the user, and leaves out what a failure has spoiled. */

import {
  resolveScreenAgentAppliedEffect,
  SCREEN_AGENT_INTERRUPTED_ERROR,
  type ScreenAgentAction,
  type ScreenAgentAppliedEffect,
  type ScreenAgentStep,
  screenAgentStopsOnFailure,
} from '@corvane/shared/ai'
import type { SnapshotBundle } from '../snapshot/bundle'
import type { LocalDecision, LocalDecisionOption, ToolContinuation } from '../tools/results'
import { type AgentScreen, checkSteps, readSnapshot } from './agentScreen'
import { executeScreenAgentSteps } from './runner'

export interface PlanRun {
  readonly screen: AgentScreen
  /** False once the user has cancelled, or has gone. */
  readonly canCommit: () => boolean
  readonly letChoose: (decision: LocalDecision) => Promise<LocalDecisionOption | undefined>
}

/** A step that was planned elsewhere, with what the user has chosen there already. */
export interface PreparedStep {
  readonly step: ScreenAgentStep
  readonly continuation?: ToolContinuation | undefined
  /** Where one fails, those behind it aren't done. */
  readonly group?: string | undefined
}

export interface Progress {
  readonly applied: ScreenAgentAppliedEffect[]
  /** Confirmations that the user must not miss, whatever came after them. */
  readonly labels: Set<string>
  /** What is left to ask of the sentence. */
  readonly questions: readonly string[]
  /** In the order of their steps. */
  readonly failures: { readonly failedAt: number; readonly error: string }[]
  isCancelled: boolean
}

type StepEnd = { /** As the screen was described last. */ readonly bundle: SnapshotBundle } & (
  | { readonly kind: 'done'; readonly flashLabel: string | undefined }
  | { readonly kind: 'failed' | 'cancelled'; readonly error: string }
)

export async function runPlan(
  run: PlanRun,
  first: SnapshotBundle,
  prepared: readonly PreparedStep[],
  { groupRefsByStep, pending }: Pick<ScreenAgentAction, 'groupRefsByStep' | 'pending'>,
): Promise<Progress> {
  const { screenId } = run.screen
  const questions = pending.map(({ question }) => question)
  const progress: Progress = {
    applied: [],
    labels: new Set(),
    questions,
    failures: [],
    isCancelled: false,
  }
  const spoiled = new Set<string>()
  let bundle = first
  for (const [index, { step, continuation }] of prepared.entries()) {
    const groups = groupRefsByStep[index] ?? []
    if (groups.some((group) => spoiled.has(group))) continue
    // A choice has changed the screen since the steps were checked.
    const late = bundle === first ? undefined : checkSteps([step], bundle, screenId)
    if (index > 0) await bundle.handlers.quoteGoods?.()
    const end: StepEnd =
      late?.ok === false
        ? { kind: 'failed', error: late.reason, bundle }
        : await runStep(run, step, bundle, continuation)
    bundle = end.bundle
    if (end.kind === 'done') {
      progress.applied.push(resolveScreenAgentAppliedEffect(step, index, bundle.lineTargets))
      if (end.flashLabel) progress.labels.add(end.flashLabel)
      continue
    }
    progress.failures.push({ failedAt: index, error: end.error })
    progress.isCancelled = end.kind === 'cancelled'
    if (progress.isCancelled || screenAgentStopsOnFailure(screenId)) break
    for (const group of groups) spoiled.add(group)
  }
  return progress
}

/** Asks the user as often as the step needs it. */
async function runStep(
  run: PlanRun,
  step: ScreenAgentStep,
  bundle: SnapshotBundle,
  continuation?: ToolContinuation,
): Promise<StepEnd> {
  const { screen, canCommit, letChoose } = run
  const execution = { canCommit, continuation }
  const result = await executeScreenAgentSteps([step], bundle.handlers, execution)
  if (result.ok) return { kind: 'done', flashLabel: result.flashLabel, bundle }
  if ('error' in result) {
    return { kind: canCommit() ? 'failed' : 'cancelled', error: result.error, bundle }
  }
  const option = await letChoose(result.needsLocalDecision)
  const fresh = option && readSnapshot(screen)
  if (!fresh) return { kind: 'cancelled', error: SCREEN_AGENT_INTERRUPTED_ERROR, bundle }
  const chosen =
    step.op === 'invoke' ? { ...step, args: { ...step.args, ...option.resolvedParams } } : step
  return runStep(run, chosen, fresh, option.continuation)
}
