/** What is done at a desk: debts are settled, and the shops' own bills are paid. */

import { generateId } from '@corvane/shared/catalog'
import { type ExpenseType, getOrderUnpaid, PAYMENT_METHODS } from '@corvane/shared/ledger'
import { safeAdd } from '@corvane/shared/money'
import type { Row } from '../documents/rows'
import type { Business, Shop } from './business'
import { collectDebt, type Partner, payDebt } from './money'
import type { Customer } from './partners'

/** What partners owed before there were books, or were owed. */
export function openDebts(business: Business, at: number): void {
  const { random, main, customers, suppliers, record } = business
  const userId = random.pick(main.staff)
  // At most five resellers and four suppliers start with a balance; shorter lists are simply used
  // up.
  const debtors = customers.filter(({ isReseller }) => isReseller).slice(0, 5)
  const flows = [...debtors, ...suppliers.slice(0, 4)].map((partner) => {
    // Whole hundreds from 300 to 6000.
    const owed = random.between(3, 60) * 100
    // Customers get a plus because they owe the shop, suppliers a minus because the shop owes
    // them. No order stands behind these flows, so later payments are never allocated to them and
    // they remain in the balance.
    return {
      id: generateId(),
      shopId: main.id,
      partnerType: partner.type,
      partnerId: partner.id,
      flowType: 'adjust',
      amount: partner.type === 'customer' ? owed : -owed,
      referenceType: 'adjustment',
      referenceNo: 'OPEN',
      operatedBy: userId,
      occurredAt: at,
      operatedAt: at,
      createdAt: at,
    }
  })
  record({ partner_ar_flows: flows })
}

/** Every other customer comes to pay: all of it, or a round part that may be too much. */
export function collectDebts(
  { random, main, record, entry }: Business,
  unpaid: Map<Customer, readonly Row<'sales_orders'>[]>,
  at: number,
): void {
  // Replacing the value of a key that is already there doesn't make the loop visit it again, so
  // the map can be changed on the way.
  for (const [customer, orders] of unpaid) {
    const owed = safeAdd(...orders.map(getOrderUnpaid))
    // Customers who have paid everything stay in the map with an empty list and are passed over
    // here, before a random number is drawn for them.
    if (owed === 0 || random.happens(0.5)) continue
    // The round part is about half, taken up to the next hundred: 450 leads to 300. For a small
    // debt it is more than is owed, 100 for 50, and the rest becomes a prepayment.
    const amount = random.happens(0.6) ? owed : Math.ceil(owed / 200) * 100
    const money = { amount, method: PAYMENT_METHODS.WECHAT }
    const settled = collectDebt(entry('REC', main, at), customer, money, orders)
    record(settled.rows)
    // The list now holds the new versions. With the old ones, the next payment would start from an
    // outdated paid amount.
    unpaid.set(customer, settled.unpaid)
  }
}

export function payDebts(
  { random, main, record, entry }: Business,
  unpaid: Map<Partner, readonly Row<'purchase_orders'>[]>,
  at: number,
): void {
  // Works like collectDebts with the sides exchanged. Here the map belongs to the stockroom and is
  // changed in place, so purchases made later are added to what is left now.
  for (const [supplier, orders] of unpaid) {
    const owed = safeAdd(...orders.map(getOrderUnpaid))
    if (owed === 0 || random.happens(0.5)) continue
    // Half of the suppliers who get money are paid in full. The round part follows the same sum as
    // above, so 1250 leads to 700.
    const amount = random.happens(0.5) ? owed : Math.ceil(owed / 200) * 100
    const money = { amount, method: PAYMENT_METHODS.ALIPAY }
    const settled = payDebt(entry('PAY', main, at), supplier, money, orders)
    record(settled.rows)
    unpaid.set(supplier, settled.unpaid)
  }
}

export interface Bill {
  readonly type: ExpenseType
  readonly amount: number
  readonly payee: string
  readonly description: string
}

/**
 * Writes an expense and nothing else: the payee is plain text, not a partner, so no flow and no
 * balance is touched.
 */
export function payBill({ record, entry }: Business, shop: Shop, bill: Bill, at: number): void {
  // The shop's id comes from the entry, so the expense belongs to the shop for which the bill
  // number was made.
  const { billNo, shopId } = entry('FY', shop, at)
  const { type, amount, payee, description } = bill
  const expense = {
    id: generateId(),
    shopId,
    billNo,
    expenseDate: at,
    expenseType: type,
    amount,
    paymentMethod: PAYMENT_METHODS.WECHAT,
    payee,
    description,
    createdAt: at,
  }
  record({ expenses: [expense] })
}
