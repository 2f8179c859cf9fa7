/*
 * Checks the titles that follow from a screen's parameters, by calling the options with a bare
 * route and no navigator.
 */
import { expect, it } from 'vitest'
import { screenOptions } from './screenOptions'

it.each([
  ['PartnerDeletionWarning', { partnerType: 'customer' }, '删除客户'],
  ['PartnerDeletionWarning', { partnerType: 'supplier' }, '删除供应商'],
  ['FinancialDocumentDetail', { type: 'payment' }, '付款单详情'],
  ['FinancialDocumentDetail', { type: 'expense' }, '费用单详情'],
  ['WarehouseLocationEdit', undefined, '添加库位'],
  ['RoleEdit', { roleId: 'r1' }, '编辑角色'],
  ['MasterData', { title: '颜色' }, '颜色管理'],
] as const)('%s opened with %j is headed %s', (screen, params, title) => {
  // The whole result is compared, so a further option beside the title would fail too.
  expect(screenOptions[screen]({ route: { params } })).toEqual({ title })
})
