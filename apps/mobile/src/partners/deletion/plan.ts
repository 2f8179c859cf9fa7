/** The way out of the screens of a partner who was just deleted: back to the list, with no page of theirs left below. */

import type { PartnerType } from '@corvane/shared/ledger'

export interface OpenRoute {
  readonly key?: string
  readonly name: string
  readonly params?: object | undefined
}

export interface OpenStack<Route extends OpenRoute> {
  readonly index: number
  readonly routes: readonly Route[]
}

export interface DeletedPartner {
  readonly partnerType: PartnerType
  readonly partnerId: string
  readonly warningRouteKey: string
}

/**
 * `pop` leaves the screens below untouched. `reset` replaces the whole stack, with `index`
 * pointing at the list as its last route.
 */
export type DeletionNavigationPlan<Route extends OpenRoute> =
  | { readonly kind: 'pop'; readonly count: number }
  | { readonly kind: 'reset'; readonly index: number; readonly routes: readonly (Route | Added)[] }

/** Opened only now. */
interface Added {
  readonly name: 'Home' | 'Customers' | 'Suppliers'
}

const HOME: Added = { name: 'Home' }

const ROUTES = {
  customer: { list: 'Customers', detail: 'CustomerDetail', idParameter: 'customerId' },
  supplier: { list: 'Suppliers', detail: 'SupplierDetail', idParameter: 'supplierId' },
} as const

/** None when another screen has been opened above the warning. */
export function planPartnerDeletionNavigation<Route extends OpenRoute>(
  { index, routes }: OpenStack<Route>,
  { partnerType, partnerId, warningRouteKey }: DeletedPartner,
): DeletionNavigationPlan<Route> | undefined {
  // `warningRouteKey` tells this warning from others of the same name.
  if (routes[index]?.key !== warningRouteKey) return undefined
  const { list, detail, idParameter } = ROUTES[partnerType]
  // Just this partner's detail pages are gone; those of other partners can still be opened.
  const isGone = ({ name, params }: OpenRoute) =>
    name === detail && samePartnerId(readParameter(params, idParameter), partnerId)
  const isList = ({ name }: OpenRoute) => name === list

  const visible = routes.slice(0, index + 1)
  const kept = visible.filter((route) => route.key !== warningRouteKey && !isGone(route))
  // The topmost list is chosen, so that as few screens as possible are closed.
  const listPosition = visible.map(isList).lastIndexOf(true)
  if (listPosition < 0) {
    // The list goes on top of what is kept, so its index equals the number of routes below it.
    // With nothing kept, Home is put there first, which gives index 1.
    const below = kept.length > 0 ? kept : [HOME]
    return { kind: 'reset', index: below.length, routes: [...below, { name: list }] }
  }
  // Popping can't remove a page beneath the list, so it will do only if none of this partner's
  // lies there. With the list at 1 and the warning at 3, the count is 2.
  if (!visible.slice(0, listPosition).some(isGone)) {
    return { kind: 'pop', count: index - listPosition }
  }
  // The position is looked up again because removed pages shift it: in Home, page, list, page,
  // warning the list is at 2, but at 1 once the pages are gone. Whatever lay above the list is cut
  // off.
  const keptPosition = kept.map(isList).lastIndexOf(true)
  return { kind: 'reset', index: keptPosition, routes: kept.slice(0, keptPosition + 1) }
}

function readParameter(params: object | undefined, name: string): unknown {
  return Object.entries(params ?? {}).find(([parameter]) => parameter === name)?.[1]
}

const UUID = /^[\da-f]{8}(-[\da-f]{4}){3}-[\da-f]{12}$/i

/** The letter case of a UUID says nothing. */
function samePartnerId(parameter: unknown, partnerId: string): boolean {
  // Ids that are not UUIDs are compared exactly, since there the case may matter.
  const canonical = (id: string) => (UUID.test(id) ? id.toLowerCase() : id)
  return typeof parameter === 'string' && canonical(parameter) === canonical(partnerId)
}
