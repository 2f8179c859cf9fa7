/** Finds the customer of a sale that somebody names, and asks where that isn't certain. */

import { resolveSalesCustomerParamsSchema } from '@corvane/shared/ai'
import { WALK_IN_DISPLAY_NAME } from '@corvane/shared/ledger'
import type { Database } from '@nozbe/watermelondb'
import { searchPartnersByVoiceKeyword } from '../../queries/partners/voiceSearch'
import type { ToolRegistry } from '../snapshot/toolRegistry'
import type { CustomerCandidate, CustomerIntent, ToolCommandOutcome } from './outcomes'
import {
  type CommandExecution,
  type CustomerSelection,
  customerExecution,
  INVALID_PARAMS,
} from './results'
import { commandToToolResult } from './toolResults'

/**
 * All that the decision needs. It has no way to change the sale, so `resolveSalesCustomerCommand`
 * can only answer what should happen.
 */
export interface SalesCustomerPort {
  readonly canCreateCustomer: boolean
  readonly searchCustomers: (intent: CustomerIntent) => Promise<readonly CustomerCandidate[]>
}

export interface CustomerToolPorts extends SalesCustomerPort {
  /** Goods of a sale come back from whom they were sold to. */
  readonly customerLocked?: boolean | undefined
  /**
   * Called by the tool after the command has answered, at most one of the three for an invocation.
   */
  readonly selectCustomer: (customer: CustomerCandidate) => void
  readonly openNewCustomer: (intent: CustomerIntent) => void
  readonly selectWalkInCustomer: () => void
}

/** As many as a card can offer. */
const MOST_CUSTOMERS = 20

/**
 * Shared by both checks of the command, before and after the search.
 */
const STALE: ToolCommandOutcome = { ok: false, error: 'stale_snapshot' }

/**
 * Splits the work in two: the command decides, and the tool carries out its effect through the
 * ports. A refusal or a question touches none of them and only goes into the answer.
 */
export function registerCustomerTool(registry: ToolRegistry, ports: CustomerToolPorts): void {
  registry.registerTool('resolveSalesCustomer', async (baseParams, execution) => {
    // Stands before the parameters are even read, so a locked customer is refused whatever was
    // said and nothing is searched.
    if (ports.customerLocked) return { ok: false, error: 'customer_locked' }
    const params = resolveSalesCustomerParamsSchema.safeParse(baseParams)
    if (!params.success) return INVALID_PARAMS
    const chosen = customerExecution(execution)
    const outcome = await resolveSalesCustomerCommand(ports, params.data, chosen)
    if (outcome.ok) {
      const { effect } = outcome
      if (effect.kind === 'customerSelected') ports.selectCustomer(effect.customer)
      if (effect.kind === 'customerCreateRequested') ports.openNewCustomer(effect.intent)
      if (effect.kind === 'walkInSelected') ports.selectWalkInCustomer()
    }
    return commandToToolResult({ toolName: 'resolveSalesCustomer', baseParams }, outcome)
  })
}

/**
 * Binds the search to one tenant, so callers pass only what was said.
 */
export function customerSearchOf(
  database: Database,
  tenantId: string,
): SalesCustomerPort['searchCustomers'] {
  return ({ phone, name }) => {
    // The phone goes before the name. The `||` also passes over a phone of mere spaces: with phone
    // "  " and name "王五 " the keyword is 王五.
    const keyword = phone?.trim() || name?.trim() || ''
    const limits = { limit: MOST_CUSTOMERS }
    return searchPartnersByVoiceKeyword(database, tenantId, 'customers', keyword, limits)
  }
}

/**
 * A choice of the user goes before what was said. Without one, the name for walk-in customers is
 * recognised, and everything else is searched. No execution means that nothing can have gone
 * stale.
 */
export async function resolveSalesCustomerCommand(
  { canCreateCustomer, searchCustomers }: SalesCustomerPort,
  intent: CustomerIntent,
  execution?: CommandExecution<CustomerSelection>,
): Promise<ToolCommandOutcome> {
  const isCurrent = () => !execution || execution.canCommit()
  if (!isCurrent()) return STALE
  const selection = execution?.selection
  // Needs no search: what was said goes on as the intent for the new customer. The permission is
  // checked again here, although the question already carried `canCreate`.
  if (selection?.kind === 'new') {
    return canCreateCustomer
      ? { ok: true, effect: { kind: 'customerCreateRequested', intent } }
      : { ok: false, error: 'customer_create_no_permission' }
  }
  // The name counts only without a choice. On the second run the parameters may still hold the
  // same name, and it must not override the customer who was picked.
  const isWalkIn = !selection && intent.name?.trim() === WALK_IN_DISPLAY_NAME
  if (isWalkIn || selection?.kind === 'walkIn') {
    return { ok: true, effect: { kind: 'walkInSelected' } }
  }
  const candidates = await searchCustomers(intent)
  if (!isCurrent()) return STALE
  // Without a choice, one hit is taken, and none or several lead to the question. With a choice
  // only its id counts, so a lone other hit can't take its place. By now `new` and `walkIn` have
  // returned, so the choice is an existing customer.
  const [only, another] = candidates
  const chosen = selection
    ? candidates.find(({ id }) => id === selection.id)
    : another
      ? undefined
      : only
  if (chosen) return { ok: true, effect: { kind: 'customerSelected', customer: chosen } }
  if (selection) return { ok: false, error: 'sales_customer_candidate_stale' }
  // The list may be empty here; `canCreate` then still tells whether a new customer can be
  // offered.
  return { ok: false, decision: { kind: 'customer', candidates, canCreate: canCreateCustomer } }
}
