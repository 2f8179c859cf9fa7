/** Whom the goods in the sales cart are for, in each shop. Nobody chosen: a walk-in customer. */

import { create } from 'zustand'
import { registerUserScopedStore } from '../../../services/session/userScopedStores'
import type { HandoffCustomer, Workspace } from './payloads'

/**
 * Name and phone are always strings here, '' when unknown, so readers need no null checks.
 */
export interface SalesCheckoutCustomer {
  readonly id: string
  readonly name: string
  readonly phone: string
}

interface CheckoutCustomerState {
  /**
   * Keyed by keyOf. A shop without an entry has nobody chosen.
   */
  readonly customers: Readonly<Record<string, SalesCheckoutCustomer>>
  readonly setCustomer: (workspace: Workspace, customer: SalesCheckoutCustomer | null) => void
}

export const useSalesCheckoutCustomerStore = create<CheckoutCustomerState>()((set) => ({
  customers: {},
  setCustomer: (workspace, customer) =>
    set(({ customers }) => {
      // The old entry is taken out first, so null leaves no key behind and the entries of other
      // shops stay as they are.
      const { [keyOf(workspace)]: _before, ...others } = customers
      return { customers: customer ? { ...others, [keyOf(workspace)]: customer } : others }
    }),
}))
registerUserScopedStore(() => useSalesCheckoutCustomerStore.setState({ customers: {} }))

/**
 * Reads the state once and does not subscribe, so a component calling this is not rendered again
 * on a change.
 */
export function getSalesCheckoutCustomer(workspace: Workspace): SalesCheckoutCustomer | null {
  return useSalesCheckoutCustomerStore.getState().customers[keyOf(workspace)] ?? null
}

export function toSalesCheckoutCustomerSnapshot({
  id,
  name = '',
  phone = '',
}: HandoffCustomer): SalesCheckoutCustomer {
  return { id, name, phone }
}

/**
 * Tenant and shop are encoded as a list, so ids that contain a separator cannot run together:
 * ["a-b","c"] and ["a","b-c"] stay different keys.
 */
function keyOf({ tenantId, shopId }: Workspace): string {
  return JSON.stringify([tenantId, shopId])
}
