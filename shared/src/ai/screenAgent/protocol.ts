/** The words that the device and the language model share: screens, steps and the action that carries them. */

import { z } from 'zod'
import { PURCHASE_AGENT_TRANSCRIPT } from '../../recognition/speech/voiceTypes'
import { ownValue } from '../../sync/rows/ownValue'

export const SCREEN_AGENT_PROTOCOL_VERSION = 8

export const SCREEN_AGENT_SCREEN_IDS = [
  'purchase',
  'purchaseOcr',
  'purchaseDraft',
  'sales',
  'salesDraft',
  'salesReturnExchange',
  'purchaseReturn',
  'inventoryCheck',
  'inventoryTransfer',
] as const

export type ScreenAgentScreenId = (typeof SCREEN_AGENT_SCREEN_IDS)[number]

interface ScreenMeta {
  readonly agentTarget: 'screenAgent'
  readonly voicePurposeId?: typeof PURCHASE_AGENT_TRANSCRIPT
}

const TYPED: ScreenMeta = { agentTarget: 'screenAgent' }
const SPOKEN: ScreenMeta = { ...TYPED, voicePurposeId: PURCHASE_AGENT_TRANSCRIPT }

export const SCREEN_AGENT_SCREEN_META: Readonly<Record<ScreenAgentScreenId, ScreenMeta>> = {
  inventoryTransfer: SPOKEN,
  inventoryCheck: SPOKEN,
  purchase: SPOKEN,
  purchaseOcr: TYPED,
  purchaseDraft: TYPED,
  sales: SPOKEN,
  salesDraft: TYPED,
  salesReturnExchange: SPOKEN,
  purchaseReturn: SPOKEN,
}

/** The lists of the screens that hold their lines in named lists. */
export const screenAgentCollectionRefSchema = z.enum([
  'salesExchangeReturn',
  'salesExchangeOut',
  'purchaseReturn',
  'inventoryCheck',
  'inventoryTransfer',
])

export type ScreenAgentCollectionRef = z.infer<typeof screenAgentCollectionRefSchema>

/** The user cancelled a run or a decision. */
export const SCREEN_AGENT_INTERRUPTED_ERROR = 'interrupted'
export const SCREEN_AGENT_INVALID_PLAN_ERROR = 'screen_agent_invalid_plan'

const filledText = z.string().min(1)

export const screenAgentTapSchema = z.object({ op: z.literal('tap'), targetRef: filledText })

export const screenAgentSetValueSchema = z.object({
  op: z.literal('setValue'),
  targetRef: filledText,
  value: z.union([z.string(), z.number(), z.boolean()]),
})

const invokeSchema = z.object({
  op: z.literal('invoke'),
  toolName: filledText,
  args: z.record(z.string(), z.unknown()),
})

const stepSchema = z.discriminatedUnion('op', [
  screenAgentTapSchema,
  screenAgentSetValueSchema,
  invokeSchema,
])

const actionSchema = z
  .object({
    kind: z.literal('screen_agent'),
    protocolVersion: z.literal(SCREEN_AGENT_PROTOCOL_VERSION),
    screenId: z.enum(SCREEN_AGENT_SCREEN_IDS),
    /** Names the snapshot for which the steps were planned. */
    snapshotId: filledText,
    steps: z.array(stepSchema),
    /** The wishes of the user that each step serves. */
    groupRefsByStep: z.array(z.array(filledText)),
    /** Questions back to the user. */
    pending: z.array(
      z.object({ groupRef: filledText, sourceText: filledText, question: filledText }),
    ),
  })
  .refine(({ steps, groupRefsByStep }) => steps.length === groupRefsByStep.length)

export type ScreenAgentStep = Readonly<z.infer<typeof stepSchema>>
export type ScreenAgentAction = Readonly<z.infer<typeof actionSchema>>

export function isScreenAgentStep(value: unknown): value is ScreenAgentStep {
  return stepSchema.safeParse(value).success
}

export function parseScreenAgentSteps(value: unknown): ScreenAgentStep[] | null {
  return Array.isArray(value) && value.every(isScreenAgentStep) ? [...value] : null
}

export function isScreenAgentAction(value: unknown): value is ScreenAgentAction {
  return actionSchema.safeParse(value).success
}

/** The `target` under which the screen's requests go to the assistant. */
export function screenAgentTargetFor(screenId: string) {
  return screenMeta(screenId).agentTarget
}

export function screenAgentVoicePurposeFor(screenId: string) {
  return screenMeta(screenId).voicePurposeId
}

/** The button that brings a list to the front. */
export function screenAgentCollectionActivationRef(collectionRef: ScreenAgentCollectionRef) {
  return `collections/${collectionRef}/activate`
}

export function unregisteredScreenError(screenId: unknown): Error {
  return new Error(`unregistered_screen_agent_screen:${String(screenId)}`)
}

function screenMeta(screenId: string): ScreenMeta {
  const meta = ownValue(SCREEN_AGENT_SCREEN_META, screenId)
  if (!meta) throw unregisteredScreenError(screenId)
  return meta
}
