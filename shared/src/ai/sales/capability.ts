/** The entry screens that the assistant can open filled in, and what it must know before it does. */

import type { PlainRecord } from '../../records/keyCase'
import { type AiParamSchema, deriveHandoffFieldsFromSchema } from '../lenientParams'
import { type NormalizedAiParams, normalizeAiParamsBySchema } from '../paramNormaliser'
import { SALES_HANDOFF_SCHEMA } from './handoffSchema'
import { SALES_TOOL_INPUT_EXAMPLES, type SalesToolInputExample } from './toolInputExamples'

/**
 * `handoffFields` is computed from the same schema that checks the parameters, so the two can't
 * drift apart. `as const` keeps the literal values in the type.
 */
export const SALES_SCREEN_CAPABILITY = {
  screen: 'Sales',
  workflowType: 'sales',
  kind: 'create',
  status: 'ready',
  supportedIntents: ['sales.create', 'sales.copy', 'sales.handoff'],
  openPolicy: {
    blockingMode: 'all',
    /** Met by any one of its groups of parameters. */
    requirements: [
      { key: 'product', label: '商品', paramGroups: [['initialItems'], ['handoffItems']] },
    ],
    /** Never hold the opening up. */
    deferredFields: [
      'initialPaymentMethod',
      'initialRemark',
      'initialDiscount',
      'initialTotal',
      'initialDue',
      'initialPaidAmount',
      'initialCustomerId',
      'initialCustomerName',
      'initialCustomerPhone',
    ],
    clarificationPriority: ['product'],
    openWhenUniqueEntityResolved: true,
  },
  entityResolutionRoles: ['productLines'],
  resolutionOrder: ['productLines'],
  blockingResolutionPolicy: { mode: 'all', requiredRoles: ['productLines'] },
  followUpIntents: [],
  handoffSchema: SALES_HANDOFF_SCHEMA,
  handoffFields: deriveHandoffFieldsFromSchema(SALES_HANDOFF_SCHEMA),
  toolInputExamples: SALES_TOOL_INPUT_EXAMPLES,
} as const

/**
 * Taken from the constant, so it holds the literals themselves: `screen` can be nothing but
 * 'Sales'. A second screen in the registry needs a wider type first.
 */
export type AiScreenCapability = typeof SALES_SCREEN_CAPABILITY

export const AI_SCREEN_CAPABILITY_REGISTRY: readonly AiScreenCapability[] = [
  SALES_SCREEN_CAPABILITY,
]

/**
 * Matches the name exactly: 'sales' finds nothing here, as that is the workflow type. The other
 * lookups by screen build on this one and turn a miss into undefined or an empty list.
 */
export function getAiScreenCapability(screen: string): AiScreenCapability | undefined {
  return AI_SCREEN_CAPABILITY_REGISTRY.find((capability) => capability.screen === screen)
}

/**
 * Searches by workflow type, so 'sales' is found and 'Sales' is not.
 */
export function getAiWorkflowScreenCapability(
  workflowType: string,
): AiScreenCapability | undefined {
  return AI_SCREEN_CAPABILITY_REGISTRY.find(
    (capability) => capability.workflowType === workflowType,
  )
}

export function getAiScreenOpenPolicy(screen: string) {
  return getAiScreenCapability(screen)?.openPolicy
}

export function getAiScreenEntityResolutionConfig(screen: string) {
  const capability = getAiScreenCapability(screen)
  if (!capability) return undefined
  const { entityResolutionRoles, resolutionOrder, blockingResolutionPolicy } = capability
  return { entityResolutionRoles, resolutionOrder, blockingResolutionPolicy }
}

export function getAiScreenHandoffSchema(screen: string): AiParamSchema | undefined {
  return getAiScreenCapability(screen)?.handoffSchema
}

/**
 * Empty for an unknown screen, so a caller can loop over the result without a test.
 */
export function getAiScreenToolInputExamples(screen: string): readonly SalesToolInputExample[] {
  return getAiScreenCapability(screen)?.toolInputExamples ?? []
}

/**
 * An unknown screen comes back as an ordinary invalid result with one error and no parameters, so
 * callers handle it like wrong parameters and need no catch.
 */
export function normalizeAiScreenParams(
  screen: string,
  params: PlainRecord | null | undefined,
): NormalizedAiParams {
  const schema = getAiScreenHandoffSchema(screen)
  if (schema) return normalizeAiParamsBySchema(schema, screen, params)
  return {
    valid: false,
    errors: [`Unknown AI screen capability: ${screen}`],
    normalizedParams: {},
    coercionsApplied: [],
  }
}

/**
 * Repairable slips count as valid, but the repaired values are dropped: initialDiscount '20'
 * passes and the caller still holds the text. Use `normalizeAiScreenParams` when the values are
 * needed.
 */
export function validateAiScreenParams(screen: string, params: PlainRecord | null | undefined) {
  const { valid, errors } = normalizeAiScreenParams(screen, params)
  return { valid, errors }
}
