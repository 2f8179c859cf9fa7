/** Finds the customer of a sale that somebody names, and asks where that isn't certain. */

import type { CustomerCandidate, CustomerIntent, ToolCommandOutcome } from './outcomes'
import type { CommandExecution, CustomerSelection } from './results'

export interface SalesCustomerPort {
  readonly canCreateCustomer: boolean
  readonly searchCustomers: (intent: CustomerIntent) => Promise<readonly CustomerCandidate[]>
}

const STALE: ToolCommandOutcome = { ok: false, error: 'stale_snapshot' }

export async function resolveSalesCustomerCommand(
  { canCreateCustomer, searchCustomers }: SalesCustomerPort,
  intent: CustomerIntent,
  execution?: CommandExecution<CustomerSelection>,
): Promise<ToolCommandOutcome> {
  const isCurrent = () => !execution || execution.canCommit()
  if (!isCurrent()) return STALE
  const selection = execution?.selection
  if (selection?.kind === 'new') {
    return canCreateCustomer
      ? { ok: true, effect: { kind: 'customerCreateRequested', intent } }
      : { ok: false, error: 'customer_create_no_permission' }
  }
  if (selection?.kind === 'walkIn') return { ok: true, effect: { kind: 'walkInSelected' } }
  const candidates = await searchCustomers(intent)
  if (!isCurrent()) return STALE
  const [only, another] = candidates
  const chosen = selection
    ? candidates.find(({ id }) => id === selection.id)
    : another
      ? undefined
      : only
  if (chosen) return { ok: true, effect: { kind: 'customerSelected', customer: chosen } }
  if (selection) return { ok: false, error: 'sales_customer_candidate_stale' }
  return { ok: false, decision: { kind: 'customer', candidates, canCreate: canCreateCustomer } }
}
