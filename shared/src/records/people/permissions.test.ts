import { describe, expect, it } from 'vitest'
import {
  ALL_PERMISSIONS,
  canCreateSalesProductDraft,
  describePermission,
  matchesPermission,
  permissionDeniedMessage,
  permissionsDominate,
  SYSTEM_ROLE_PERMISSIONS,
} from './permissions'

describe('the roles that every business starts with', () => {
  const { super_admin, manager, salesperson } = SYSTEM_ROLE_PERMISSIONS

  it.each([
    { key: 'sales.create', may: [true, true, true] },
    { key: 'sales.void', may: [true, true, false] },
    { key: 'goods.purchase.view', may: [true, true, false] },
    { key: 'goods.purchase.manage_supplier', may: [true, false, false] },
    { key: 'goods.product.delete', may: [true, false, false] },
    { key: 'goods.spec_master.delete', may: [true, true, true] },
    { key: 'customer.recharge', may: [true, true, false] },
    { key: 'sensitive.price.purchase', may: [true, true, false] },
    { key: 'sensitive.price.profit', may: [true, false, false] },
    { key: 'sensitive.order.view_others', may: [true, true, false] },
    { key: 'settings.role.edit', may: [true, true, false] },
  ] as const)('owner, manager and salesperson: $key → $may', ({ key, may }) => {
    const roles = [super_admin, manager, salesperson]
    expect(roles.map((granted) => matchesPermission(granted, key))).toEqual(may)
  })

  it('leave a manager three of the 57 rights short, and give a salesperson thirteen', () => {
    expect([ALL_PERMISSIONS.length, manager.length, salesperson.length]).toEqual([57, 54, 13])
    expect(new Set(ALL_PERMISSIONS).size).toBe(57)
  })
})

describe('a granted list', () => {
  it('grants a key by itself or by the wildcard, never by its group', () => {
    expect(matchesPermission(['goods'], 'goods.purchase.view')).toBe(false)
    expect(canCreateSalesProductDraft()).toBe(false)
    expect(canCreateSalesProductDraft(['goods.product.create'])).toBe(false)
  })

  it('dominates another only with everything the other has', () => {
    expect(permissionsDominate(['*'], ['*'])).toBe(true)
    expect(permissionsDominate(ALL_PERMISSIONS, ['*'])).toBe(false)
    expect(permissionsDominate(['sales.view'], [])).toBe(true)
    expect(permissionsDominate(['sales.view'], ['sales.view', 'sales.void'])).toBe(false)
  })
})

it.each([
  ['*', '超级管理员'],
  ['goods.purchase.view', '商品 / 进货 / 查看'],
  ['goods.product.view', '商品 / 查看'],
  ['sensitive.order.view_others', '敏感数据 / 单据权限 / 查看其他用户的销售单'],
  ['sales', 'sales'],
  ['goods.purchase', 'goods.purchase'],
  ['sales.constructor', 'sales.constructor'],
  ['toString.view', 'toString.view'],
])('%s is called %s', (key, text) => {
  expect(describePermission(key)).toBe(text)
})

it('a refusal names what is missing', () => {
  expect(permissionDeniedMessage('goods.purchase.void')).toBe(
    '您没有「商品 / 进货 / 作废」权限，请联系管理员开通。',
  )
  expect(permissionDeniedMessage(['sales.view', 'sales.create'])).toBe(
    '您没有「销售 / 查看」或「销售 / 新增」权限，请联系管理员开通。',
  )
})
