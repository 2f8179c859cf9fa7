/** Decides whether the steps that the language model planned may run on the screen it was shown. */

import { isPlainRecord, type PlainRecord } from '../../records/keyCase'
import {
  type InvokeParamsDiagnostic,
  invalidParamsReason,
  parseScreenAgentInvokeParams,
  unknownInvokeReason,
} from './invokeParams'
import { isScreenAgentStep, type ScreenAgentScreenId, type ScreenAgentStep } from './protocol'
import type { ScreenAgentPageSnapshot } from './requestPayload'
import {
  SCREEN_AGENT_DEFINITIONS,
  screenAgentCollections,
  screenAllowsTool,
  validateScreenAgentToolForDefinition,
} from './screens'
import { screenAgentToolUsesCollection } from './tools'

export type ScreenAgentStepCheckResult =
  | { readonly ok: true; readonly steps: readonly ScreenAgentStep[] }
  | {
      readonly ok: false
      /**
       * A code, in some cases followed by details after a colon, as in
       * 'unknown_target_ref:footer/print'.
       */
      readonly reason: string
      /** Known only for a step that is wrong in itself, whatever the screen. */
      readonly failedAt?: number
      readonly diagnostic?: InvokeParamsDiagnostic
    }

type InvokeStep = Extract<ScreenAgentStep, { op: 'invoke' }>
/**
 * The steps that act on a control through its `targetRef`.
 */
type OperableStep = Exclude<ScreenAgentStep, InvokeStep>

interface Page {
  readonly screenId: ScreenAgentScreenId
  readonly snapshot: ScreenAgentPageSnapshot
}

/** The steps with their arguments as the tools expect them. */
export function canonicalizeScreenAgentSteps(value: unknown): ScreenAgentStepCheckResult {
  // Something that isn't an array gets the same reason as an empty list.
  if (!Array.isArray(value) || value.length === 0) return { ok: false, reason: 'empty_steps' }
  const steps: ScreenAgentStep[] = []
  for (const [index, step] of value.entries()) {
    // Has to come first: the lines below read `op`, `toolName` and `args` as the guard has typed
    // them.
    if (!isScreenAgentStep(step)) return { ok: false, reason: 'invalid_step', failedAt: index }
    if (step.op !== 'invoke') {
      steps.push(step)
      continue
    }
    const params = parseScreenAgentInvokeParams(step.toolName, step.args)
    // The spread passes on the parser's reason and diagnostic; only the index is added.
    if (!params.ok) return { ...params, failedAt: index }
    // Replaces the planned arguments with the parsed ones, so later checks and the tools see the
    // same values.
    steps.push({ ...step, args: params.args })
  }
  return { ok: true, steps }
}

/**
 * Checks in two passes: first every step by itself, then each against the screen. The first
 * refusal rejects the whole plan, so a caller never gets a part of it.
 */
export function validateScreenAgentStepsAgainstSnapshot(
  value: unknown,
  snapshot: ScreenAgentPageSnapshot,
  screenId: ScreenAgentScreenId,
): ScreenAgentStepCheckResult {
  const result = canonicalizeScreenAgentSteps(value)
  if (!result.ok) return result
  const page = { screenId, snapshot }
  for (const step of result.steps) {
    const reason = step.op === 'invoke' ? refuseInvoke(step, page) : refuseOperation(step, page)
    if (reason !== undefined) return { ok: false, reason }
  }
  // Returns the canonical steps, not the `value` that came in.
  return result
}

/** Saving, confirming and settling a document stay with the user. */
export function isScreenAgentCommitBarrier(step: ScreenAgentStep): boolean {
  // The group at the end of the pattern wants a slash or the end of the path: 'footer/save' and
  // 'footer/settle/cash' match, 'footer/saveDraft' doesn't.
  return (
    step.op === 'tap' && /^footer\/(?:save|confirm|checkout|settle)(?:\/|$)/.test(step.targetRef)
  )
}

function refuseOperation(step: OperableStep, { screenId, snapshot }: Page): string | undefined {
  const { op, targetRef } = step
  // Only screens with collections have this barrier. It stands before the lookup, so the reason is
  // the same whether or not the button is on the page.
  if (screenAgentCollections(screenId) && isScreenAgentCommitBarrier(step)) {
    return 'voice_submission_unavailable'
  }
  const operable = snapshot.operables.find((candidate) => candidate.targetRef === targetRef)
  if (!operable) return `unknown_target_ref:${targetRef}`
  // A control that doesn't state `enabled` counts as enabled.
  if (operable.enabled === false) return `disabled_target_ref:${targetRef}`
  const expectedType = op === 'tap' ? 'button' : 'input'
  return operable.type === expectedType ? undefined : `operation_not_allowed:${op}:${targetRef}`
}

function refuseInvoke({ toolName, args }: InvokeStep, page: Page): string | undefined {
  const { screenId, snapshot } = page
  // Both are needed: the definition says what the screen can ever do, the snapshot what it offered
  // this time. Either failure gives the same reason as a tool that doesn't exist.
  if (!screenAllowsTool(screenId, toolName) || !snapshot.toolNames.includes(toolName)) {
    return unknownInvokeReason(toolName)
  }
  if (toolName === 'fillTransferQuantitiesFromStock' && !showsInventory(snapshot)) {
    return 'inventory_permission_required'
  }
  const definition = SCREEN_AGENT_DEFINITIONS[screenId]
  const refusal = validateScreenAgentToolForDefinition(definition, toolName, args)
  if (refusal) return invalidParamsReason(toolName, refusal)
  return screenAgentToolUsesCollection(toolName)
    ? refuseCollection(toolName, args, page)
    : undefined
}

function showsInventory({ context }: ScreenAgentPageSnapshot): boolean {
  // Not every context has this field, so its presence is tested first; a missing field means no.
  return 'canViewInventory' in context && context.canViewInventory === true
}

/**
 * Ties a step to one list of the screen: the collection must be the screen's own, and each line
 * named must be in that very collection. The salesReturnExchange line 'back' is thus refused in a
 * step on 'salesExchangeOut'.
 */
function refuseCollection(
  toolName: string,
  args: PlainRecord,
  { screenId, snapshot }: Page,
): string | undefined {
  const collections = screenAgentCollections(screenId)
  if (!collections) return undefined
  const collectionRef = collections.find((name) => name === args.collectionRef)
  if (!collectionRef) return 'invalid_collection_ref'
  const lines = snapshot.context.productLines ?? []
  const isCurrent = (lineRef: unknown) =>
    lines.some((line) => line.lineRef === lineRef && line.collectionRef === collectionRef)
  // `every` is true for an empty list, so a step that names no lines, such as clearing the
  // collection, passes.
  if (!namedLineRefs(args).every(isCurrent)) return 'stale_collection_line_ref'
  if (toolName !== 'configureProductLine' || !asksForSpecs(args)) return undefined
  const line = lines.find(({ lineRef }) => lineRef === args.lineRef)
  // When the step gives no `lineRef`, as with a product named by `targetIdentity`, there is no
  // `line` and nothing is locked.
  const isLocked = line?.specMode === 'single' && !line.canRegisterSpecs
  return isLocked ? 'single_spec_registration_unavailable' : undefined
}

/**
 * Takes the first form present: one `lineRef`, then `lineRefs`, then those inside `target`. A
 * target with `scope: 'all'` and no list names none.
 */
function namedLineRefs({ lineRef, lineRefs, target }: PlainRecord): readonly unknown[] {
  if (typeof lineRef === 'string') return [lineRef]
  if (Array.isArray(lineRefs)) return lineRefs
  return isPlainRecord(target) && Array.isArray(target.lineRefs) ? target.lineRefs : []
}

/**
 * An empty `axisChanges` changes nothing and doesn't count as asking.
 */
function asksForSpecs({ targetMode, axisChanges }: PlainRecord): boolean {
  return targetMode === 'multi' || (Array.isArray(axisChanges) && axisChanges.length > 0)
}
