/*
 * Checks how a user's situation and rights decide what is open: which part of the window shows,
 * where work begins, and when the open screens are replaced. The first two are tables for pure
 * functions. The last test runs on the real session and toast stores, so its steps depend on each
 * other and on their order.
 */
import { expect, it } from 'vitest'
import { getCurrentShopPermissions } from '../../services/rights/currentShop'
import { setSessionUser } from '../../services/session/authState'
import { clerk } from '../../services/testDevice'
import { useGlobalTransientToastStore } from '../../services/toastStore'
import { decideActiveStackScreen } from './activeStack'
import { mainStackKey, resolveEntryRoute } from './entryRoute'
import { tellOfNewRights } from './newRights'

/**
 * The situation in which nothing stands in the way of the main screens. Each row below changes
 * only what it names.
 */
const signedIn = {
  needsForceUpgrade: false,
  isStartupLoading: false,
  isAuthenticated: true,
  needsPasswordSetup: false,
}

// The rows also fix which condition wins when several hold: a forced upgrade comes before loading,
// and signing in before setting a password.
it.each([
  ['Main', {}],
  ['SetPassword', { needsPasswordSetup: true }],
  ['Auth', { isAuthenticated: false, needsPasswordSetup: true }],
  ['BootstrapLoading', { isStartupLoading: true }],
  ['ForceUpgrade', { needsForceUpgrade: true, isStartupLoading: true, isAuthenticated: false }],
])('the window shows %s for %j', (screen, situation) => {
  expect(decideActiveStackScreen({ ...signedIn, ...situation })).toBe(screen)
})

// Rows with two rights show the order of the checks. `settings.print.view` leads to Home although
// `sales.create` alone would give Sales, and rights that match no check end at Home too.
it.each([
  ['InventoryCheckCreate', ['goods.inventory_check.create', 'sales.create']],
  ['Purchase', ['sales.view', 'goods.purchase.view']],
  ['Sales', ['sales.view']],
  ['Home', ['settings.print.view', 'sales.create']],
  ['Home', ['reports.sales.view', 'goods.purchase.create']],
  ['Home', ['*']],
  ['Home', ['customer.view']],
  ['Home', []],
])('work begins at %s for who may %j', (route, permissions) => {
  expect(resolveEntryRoute({ permissions })).toBe(route)
})

const { shopId, tenantId } = clerk

/**
 * The role keeps its id whatever rights it gets, so keys made from two such users differ by the
 * rights alone.
 */
function withRights(...permissions: readonly string[]) {
  const role = { id: 'r1', name: '店员', permissions: [...permissions] }
  const shop = { id: shopId, name: '一店', tenantId, isDefault: true, role }
  return { ...clerk, shops: [shop] }
}

it('open screens go with the shop, the role and its rights, and with nothing else', () => {
  const key = mainStackKey(withRights('sales.view', 'customer.view'))
  // The rights were given the other way round: the key sorts them, so their order in the role
  // doesn't count.
  expect(key).toBe(`nav-${shopId}-r1-customer.view|sales.view`)
  const renamed = { ...withRights('customer.view', 'sales.view'), name: '老李' }
  expect(mainStackKey(renamed)).toBe(key)
  expect(mainStackKey(withRights('sales.view'))).not.toBe(key)
  // A super admin without a role leaves the place of the role id empty, hence the two dashes, and
  // has `*` as the only right.
  expect(mainStackKey({ ...clerk, isSuperAdmin: true })).toBe(`nav-${shopId}--*`)
  // Rights come from the shop that the user is in now. When it isn't among their shops, there are
  // none.
  expect(getCurrentShopPermissions({ ...withRights('sales.view'), shopId: 'another' })).toEqual([])
})

it('tells a user whose rights have changed that the open screens went with them', () => {
  // Goes up with each toast, so it serves as a count. The first expectation needs it to be 0 when
  // this test begins.
  const toasts = () => useGlobalTransientToastStore.getState().triggerId
  const user = (...permissions: readonly string[]) => {
    return { ...withRights(...permissions), token: 'token' }
  }
  const stop = tellOfNewRights()
  setSessionUser(user('sales.view'))
  // Another name sets the user anew, but the key stays the same and no toast may follow.
  setSessionUser({ ...user('sales.view'), name: '老李' })
  expect(toasts()).toBe(0)
  setSessionUser(user('sales.view', 'customer.view'))
  expect(toasts()).toBe(1)
  // Signing out clears the user that is compared against. The next sign-in has other rights than
  // the last user had, and still counts as a new start, not as a change.
  setSessionUser(undefined)
  setSessionUser(user('sales.view'))
  expect(toasts()).toBe(1)
  stop()
})
