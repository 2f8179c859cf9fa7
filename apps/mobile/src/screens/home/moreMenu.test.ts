/*
 * Tests the menu table in two ways: which entries a set of permissions leaves in which row, and
 * which mistakes `checkMoreMenu` refuses. The first runs the real table through the real filter,
 * so a changed key or row shows up here.
 */
import { expect, it } from 'vitest'
import { filterByPermission } from '../../ui/permissions/filterByPermission'
import {
  checkMoreMenu,
  formMoreMenuRows,
  MORE_MENU_DEFINITIONS,
  type MoreMenuEntry,
} from './moreMenu'

/**
 * Writes each row as its ids joined by spaces, so one string checks both the members and their
 * order.
 */
function rowsFor(...permissions: readonly string[]) {
  const entries = filterByPermission(MORE_MENU_DEFINITIONS, (key) => permissions.includes(key))
  return formMoreMenuRows(entries).map(({ items }) => items.map(({ id }) => id).join(' '))
}

it('shows everybody what their role may write, in the rows of the table', () => {
  // 'business-analysis' has no permission key, so this filter lets it through for everybody.
  expect(rowsFor('sales.final_payment')).toEqual(['receipt', 'business-analysis'])
  expect(rowsFor('reports.sales.view', 'sales.return', 'goods.purchase.create')).toEqual([
    'sales-exchange',
    'payment',
    'reports business-analysis',
  ])
})

const entry: MoreMenuEntry = {
  id: 'a',
  label: '收款',
  icon: 'Payment',
  group: 'money',
  rowIndex: 0,
  target: ['ReceiptCreate'],
}

// The first case breaks two rules at once and expects the duplicate to be reported, which fixes
// the order of the checks.
it.each<[string, readonly MoreMenuEntry[]]>([
  ['Duplicate more menu id: a', [entry, { ...entry, rowIndex: 1.5 }]],
  ['Invalid rowIndex for more menu item: a', [{ ...entry, rowIndex: 1.5 }]],
  ['Invalid rowIndex for more menu item: a', [{ ...entry, rowIndex: -1 }]],
  [
    'More menu item must not set both permission and anyPermissions: a',
    [{ ...entry, permission: 'sales.view', anyPermissions: ['sales.view'] }],
  ],
])('refuses a table with a mistake: %s', (message, entries) => {
  expect(() => checkMoreMenu(entries)).toThrow(message)
})
