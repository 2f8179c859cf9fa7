import { expect, it } from 'vitest'
import {
  canCreateReceipt,
  canCreateStandaloneReceipt,
  canEditMasterDataType,
  EXPENSE_CREATE_PERMISSIONS,
  getMasterDataRequiredPermissions,
  getSyncTableRequiredPermissions,
  PAYMENT_CREATE_PERMISSIONS,
  PURCHASE_RETURN_PERMISSIONS,
  RECEIPT_CREATE_PERMISSIONS,
} from './writePermissions'

it('offers what the server will take', () => {
  expect(RECEIPT_CREATE_PERMISSIONS).toEqual([
    'sales.create',
    'sales.return',
    'sales.final_payment',
  ])
  expect([
    PAYMENT_CREATE_PERMISSIONS,
    EXPENSE_CREATE_PERMISSIONS,
    PURCHASE_RETURN_PERMISSIONS,
  ]).toEqual([['goods.purchase.create'], ['sales.expense'], ['goods.purchase.void']])
  const seller = (key: string) => key === 'sales.create'
  expect([canCreateReceipt(seller), canCreateStandaloneReceipt(seller)]).toEqual([true, false])
  expect(getMasterDataRequiredPermissions('size', 'create')).toContain('sales.create')
})

it('offers nobody what no device may write', () => {
  const owner = () => true
  expect(getSyncTableRequiredPermissions('shops')).toEqual([])
  expect([canEditMasterDataType('brand', owner), canEditMasterDataType('color', owner)]).toEqual([
    false,
    true,
  ])
  expect(canEditMasterDataType('constructor', owner)).toBe(false)
})
