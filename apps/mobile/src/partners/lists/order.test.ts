/*
 * Checks the order, the sum and the wording of balances on plain objects, without a database. One
 * set of partners with a debt, a credit and missing balances runs through both sort functions.
 */
import { expect, test } from 'vitest'
import { getPartnerBalanceDisplay } from './balanceTexts'
import {
  formatProjectedPartnerDebtSummary,
  sortPartnersForPicker,
  sortPartnersWhenBalancesReady,
  sumPositivePartnerDebt,
} from './order'

/**
 * A balance that is missing or 0 adds no property at all, so 李 and 散户 test the case of an absent
 * balance.
 */
const partner = (name: string, balance?: number) => ({ name, ...(balance && { balance }) })
const partners = [partner('张', -50), partner('李'), partner('王', 20), partner('散户')]
const getName = ({ name }: { readonly name: string }) => name
const getBalance = ({ balance = 0 }: { readonly balance?: number }) => balance
const namesOf = (rows: readonly { readonly name: string }[]) => rows.map(getName).join(' ')

test('debtors come first; whoever owes nothing follows by name, with or without a credit', () => {
  const sort = (ready: boolean) =>
    namesOf(sortPartnersWhenBalancesReady(partners, ready, getBalance, getName))
  // Not ready keeps the order given. Ready puts 王 first with 20; the others count as 0, the -50 of
  // 张 included, and follow by name: li, sanhu, zhang.
  expect([sort(false), sort(true)]).toEqual(['张 李 王 散户', '王 李 散户 张'])
  const isPinnedFirst = ({ name }: { readonly name: string }) => name === '散户'
  const picked = sortPartnersForPicker(partners, { getBalance, getName, isPinnedFirst })
  expect(namesOf(picked)).toBe('散户 王 李 张')
  // Plain addition would give 0.30000000000000004, so this also checks that the sum is rounded
  // properly. The -9 is not deducted.
  expect(sumPositivePartnerDebt([{ balance: 0.1 }, { balance: 0.2 }, { balance: -9 }])).toBe(0.3)
})

test('a balance that is not added up yet reads as unknown, never as settled', () => {
  // Joins tone, label and amount in that order; a pending balance has an empty amount, hence the
  // trailing space expected below.
  const show = (balance?: number, kind = 'customer') =>
    Object.values(getPartnerBalanceDisplay(balance, kind)).join(' ')
  expect([show(), show(0), show(-30), show(88.5)]).toEqual([
    'pending -- ',
    'settled 已结清 ¥0',
    'credit 余额 ¥30',
    'debt 待收 ¥88.5',
  ])
  // An empty kind is worded as a supplier.
  expect([show(-30, 'supplier'), show(30, '')]).toEqual(['credit 结余 ¥30', 'debt 应付 ¥30'])
  expect(formatProjectedPartnerDebtSummary(false, 5)).toBe('--')
})
