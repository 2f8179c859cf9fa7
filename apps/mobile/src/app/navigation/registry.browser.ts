/*
 * Compares the registry, as it is loaded in a browser page, with the names that developer links
 * know, and tries the screens whose title and rights depend on their parameters. The registry
 * stays in the page: functions are sent there to read it, and only plain values come back. A
 * screen that is added or renamed on one side alone makes the comparison fail.
 */
import { expect, test } from '../../../../../tools/browserTest'
import { find } from '../browserTests/insidePage'
import { listDevDeepLinkScreens } from './devLinks'

/**
 * Each row holds a route, its parameters, the title expected and one right that its access has to
 * name.
 */
const OPENED = [
  ['PartnerDeletionWarning', { partnerType: 'customer' }, '删除客户', 'customer.delete'],
  [
    'PartnerDeletionWarning',
    { partnerType: 'supplier' },
    '删除供应商',
    'goods.purchase.manage_supplier',
  ],
  ['FinancialDocumentDetail', { type: 'payment' }, '付款单详情', 'goods.purchase.view'],
  ['WarehouseLocationEdit', undefined, '添加库位', 'goods.warehouse_location.create'],
  ['RoleEdit', { roleId: 'r1' }, '编辑角色', 'settings.role.edit'],
  ['MasterData', { type: 'color', title: '颜色' }, '颜色管理', 'goods.spec_master.edit'],
  ['ProductCreateEdit', { mode: 'sales-draft' }, '添加新品到销售单', 'sensitive.price.purchase'],
] as const

/** Links know these beside the routes: two other names, and four screens for developers only. */
const ONLY_IN_LINKS = /^(CustomerList|SupplierList|.*Test)$/

test('every route is there once, and what it is opened with decides its title and its rights', async ({
  page,
}) => {
  const registry = await find<typeof import('./registry')>(page, 'allMainScreens')
  const names = await registry.evaluate(({ allMainScreens }) =>
    allMainScreens.map(({ name }) => name),
  )
  // Of the 70 names six drop out here, so the registry has to hold 64.
  const links = listDevDeepLinkScreens().filter((name) => !ONLY_IN_LINKS.test(name))
  // Both lists are sorted and compared whole, so a route registered twice fails as surely as one
  // left out.
  expect(names.sort()).toEqual(links)

  for (const [name, params, title, permission] of OPENED) {
    // The function runs in the page and can't see the variables of this loop, so name and
    // parameters travel as its argument.
    const opened = await registry.evaluate(
      ({ allMainScreens }, [wanted, given]) => {
        const screen = allMainScreens.find((one) => one.name === wanted)
        return [screen?.titleFor?.(given), Object.values(screen?.accessFor?.(given) ?? {}).flat()]
      },
      [name, params] as const,
    )
    // The screen may name further rights. `flat` above joins them, whichever kind of access they
    // stand under.
    expect(opened, name).toEqual([title, expect.arrayContaining([permission])])
  }
})
