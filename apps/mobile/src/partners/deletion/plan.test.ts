/*
 * Gives the planner a stack of open screens for each case and compares the whole plan, including
 * the cases where it must rebuild the stack or do nothing.
 */
import { expect, test } from 'vitest'
import { planPartnerDeletionNavigation } from './plan'

/**
 * Has capital letters on purpose: the page below carries the same id in small letters and must
 * still be recognised.
 */
const X = 'AB000000-0000-4000-8000-000000000001'
const warning = { key: 'w', name: 'PartnerDeletionWarning' }
const home = { key: 'h', name: 'Home' }
const sales = { key: 's', name: 'Sales' }
const list = { key: 'l', name: 'Customers' }
const page = (customerId: string) => ({
  key: customerId,
  name: 'CustomerDetail',
  params: { customerId },
})
const ofX = page(X.toLowerCase())
const ofY = page('y')

// Counts include the warning itself: in the first case the warning and the page of X go, so 2. A
// reset is expected where popping would leave a page of X below the list.
test.each([
  ['back to the list', [home, list, ofX, warning], { kind: 'pop', count: 2 }],
  ['past pages of others', [home, list, ofY, ofX, warning], { kind: 'pop', count: 3 }],
  [
    'a page below the list goes too',
    [home, ofX, list, ofX, warning],
    { kind: 'reset', index: 1, routes: [home, list] },
  ],
  [
    'a list is opened where there was none',
    [home, sales, ofX, warning],
    { kind: 'reset', index: 2, routes: [home, sales, { name: 'Customers' }] },
  ],
  [
    'above the home, if nothing else is left',
    [ofX, warning],
    { kind: 'reset', index: 1, routes: [{ name: 'Home' }, { name: 'Customers' }] },
  ],
  ['not while another screen lies above', [home, list, ofX, warning, sales], undefined],
])('%s', (_, routes, plan) => {
  // The last route is taken as the current one, which is why the final case, with Sales on top,
  // yields no plan.
  const deleted = { partnerType: 'customer', partnerId: X, warningRouteKey: 'w' } as const
  expect(planPartnerDeletionNavigation({ index: routes.length - 1, routes }, deleted)).toEqual(plan)
})
