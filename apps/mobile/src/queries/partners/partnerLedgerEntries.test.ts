import type { PartnerType } from '@corvane/shared/ledger'
import { expect, test } from 'vitest'
import {
  buildPartnerLedgerEntries,
  getPartnerLedgerCategoryOptions,
  type PartnerLedgerFlow,
} from './partnerLedgerEntries'

const flow = (flowType: string, referenceType: string, amount: number): PartnerLedgerFlow => ({
  id: 'f',
  occurredAt: new Date(5),
  flowType,
  referenceType,
  referenceNo: '',
  remark: null,
  amount,
})

test.each<[PartnerType, 'ar' | 'wallet', string, string, number, readonly string[]]>([
  ['customer', 'ar', 'receivable', 'sales', 10, ['销售', '销售挂账', '欠款增加', 'danger']],
  ['customer', 'ar', 'receipt', 'sales', -10, ['收款', '订单收款', '欠款减少', 'success']],
  ['customer', 'ar', 'receipt', 'manual_receipt', 0, ['收款', '收款', '欠款增加', 'danger']],
  [
    'customer',
    'ar',
    'receivable',
    'sales_exchange_out',
    1,
    ['退货', '退换货补款', '欠款增加', 'danger'],
  ],
  [
    'customer',
    'ar',
    'receivable',
    'sales_exchange_in',
    -1,
    ['退货', '销售退货', '欠款减少', 'success'],
  ],
  ['customer', 'ar', 'adjust', 'adjustment', -1, ['调整', '期初调整', '欠款减少', 'success']],
  ['supplier', 'ar', 'payable', 'purchase', -9, ['进货', '进货挂账', '欠款增加', 'danger']],
  ['supplier', 'ar', 'payment', 'purchase', 9, ['付款', '订单付款', '欠款减少', 'success']],
  [
    'supplier',
    'ar',
    'payable',
    'purchase_return',
    9,
    ['采退', '采购退货冲减', '欠款减少', 'success'],
  ],
  ['supplier', 'ar', 'payable', 'purchase', 0, ['进货', '进货挂账', '欠款增加', 'danger']],
  ['supplier', 'wallet', 'adjust', 'other', -30, ['预付', '预付减少', '预付减少', 'danger']],
  ['customer', 'wallet', 'deposit', 'deposit', 30, ['预收', '预收款入账', '预收增加', 'success']],
  ['customer', 'wallet', 'consume', 'withdraw', 30, ['预收', '预收款退回', '预收减少', 'danger']],
])('a %s reads %s %s of %s, %d', (partnerType, source, type, reference, amount, expected) => {
  const flows = [flow(type, reference, amount)]
  const [entry] = buildPartnerLedgerEntries({
    arFlows: source === 'ar' ? flows : [],
    walletFlows: source === 'wallet' ? flows : [],
    partnerType,
  })
  const { categoryLabel, title, amountLabel, amountTone, description } = entry ?? {}
  expect([categoryLabel, title, amountLabel, amountTone]).toEqual(expected)
  expect(description).toBe(title)
  expect(entry?.displayAmount).toBe(Math.abs(amount))
})

test('entries come newest first, debts before prepayments of the same moment, and can be filtered', () => {
  const sale = { ...flow('receivable', 'sales', 80), id: 'sale', referenceNo: 'SO-7', remark: '急' }
  const old = { ...flow('receipt', 'sales', -5), id: 'old', occurredAt: new Date(1) }
  const deposit = { ...flow('deposit', 'deposit', 30), id: 'deposit' }
  const list = (part: Partial<Parameters<typeof buildPartnerLedgerEntries>[0]> = {}) =>
    buildPartnerLedgerEntries({
      arFlows: [old, sale],
      walletFlows: [deposit],
      partnerType: 'customer',
      ...part,
    }).map(({ id }) => id)

  expect(list()).toEqual(['sale', 'deposit', 'old'])
  expect(list({ limit: 1 })).toEqual(['sale'])
  expect(list({ searchText: ' so-7 · 急 ' })).toEqual(['sale'])
  expect(list({ filters: { startDate: new Date(5) } })).toEqual(['sale', 'deposit'])
  expect(list({ filters: { endDate: new Date(1) } })).toEqual(['old'])
  expect(list({ filters: { categories: ['wallet'] } })).toEqual(['deposit'])
  expect(list({ filters: { categories: [], minAmount: 30, maxAmount: 30 } })).toEqual(['deposit'])
  expect(list({ filters: { debtOnly: true } })).toEqual(['sale', 'old'])
  expect(getPartnerLedgerCategoryOptions('supplier')[0]).toEqual({
    value: 'business',
    label: '进货',
  })
})
