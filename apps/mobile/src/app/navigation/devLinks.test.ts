/*
 * Pins the exact text of developer links and the sorted list of names that they may use.
 */
import { expect, it } from 'vitest'
import { buildDevDeepLink, listDevDeepLinkScreens } from './devLinks'

it('a link names one of the 70 screens, and its parameters safely', () => {
  expect(buildDevDeepLink('SalesOrderDetail', { billNo: 'SO 1&2', page: 3 })).toBe(
    'corvane-dev://screen/SalesOrderDetail?billNo=SO%201%262&page=3',
  )
  // Missing parameters leave the question mark out, while an empty object still writes it.
  expect([buildDevDeepLink('Auth'), buildDevDeepLink('Customers', {})]).toEqual([
    'corvane-dev://screen/Auth',
    'corvane-dev://screen/Customers?',
  ])
  const screens = listDevDeepLinkScreens()
  // 68 routes and two further names for them make 70.
  expect([screens.length, screens[0], screens.at(-1)]).toEqual([
    70,
    'AccountDeletion',
    'WarehouseLocationList',
  ])
})
