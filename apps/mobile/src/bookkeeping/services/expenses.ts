/** What the shop spends on itself: no partner is involved, and nobody owes anything. */

import { atPresentTime } from '@corvane/shared/catalog'
import { buildReverseFlowBillNo, generateBillNo, type PaymentMethod } from '@corvane/shared/ledger'
import { assertExpenseForPersistence } from '@corvane/shared/records'
import { getReversedFlowVoidedRule } from '@corvane/shared/sync'
import type { Database, Model } from '@nozbe/watermelondb'
import { recordsOf } from '../../database/models'
import { setFields } from '../../database/recordClass'
import { assertCanWriteSyncTable } from '../../services/rights/writeOptions'
import type { EventStore } from '../eventStore'
import { assertInShop } from '../ownShop'
import { readRecordInForce } from './recordInForce'
import type { ReverseMoneyInput } from './reverseMoney'
import { type WrittenDocument, writeDocument } from './writeDocument'

/**
 * Writes expense rows along two paths. prepareExpense checks its input and hands back a prepared
 * create that does nothing until the caller commits its batch, while reverseExpense goes through
 * writeDocument and waits for it. A reversal adds a second row under a number built from the first
 * one's and leaves the first row as it is, so an expense of 120 is answered by one of -120 and the
 * two sum to zero.
 */
const EXPENSE_PREFIX = 'FY'

export interface ExpenseInput {
  readonly tenantId: string
  readonly shopId: string
  readonly expenseType: string
  readonly amount: number
  readonly paymentMethod?: PaymentMethod | undefined
  readonly payee?: string | undefined
  readonly description?: string | undefined
  /** The day that the user chose; today unless given. */
  readonly billDate?: Date | undefined
}

/** For the caller's own batch, so it waits for nothing. */
export function prepareExpense(database: Database, input: ExpenseInput): readonly Model[] {
  assertExpenseForPersistence(input)
  // billDate is taken out of the rest because the row keeps the day as expenseDate; whatever stays
  // in `expense` goes to the row as it stands. Cash stands in only for a payment method that is
  // undefined.
  const { billDate, paymentMethod = 'cash', ...expense } = input
  return [
    recordsOf(database, 'expenses').prepareCreate((row) => {
      const billNo = generateBillNo(EXPENSE_PREFIX)
      const expenseDate = atPresentTime(billDate)
      setFields(row, expense, { paymentMethod, billNo, expenseDate, isDeleted: false })
    }),
  ]
}

export function reverseExpense(
  store: EventStore,
  input: ReverseMoneyInput,
): Promise<WrittenDocument> {
  const { tenantId, billNo, permissions, remark } = input
  assertCanWriteSyncTable(permissions, { table: 'expenses', label: '作废支出' })
  const rule = getReversedFlowVoidedRule('expenses')
  if (!rule) throw new Error('Expenses can not be voided')
  const reversalNumber = buildReverseFlowBillNo(rule, billNo)
  const { database } = store
  return writeDocument(store, input, async ({ occurredAt: expenseDate }) => {
    const numbers = { number: billNo, reversalNumber }
    const expense = await readRecordInForce(database, 'expenses', input, numbers)
    // The shop is compared before any row is prepared, as the reversal below takes its shopId from
    // the stored expense and not from the input.
    await assertInShop(database, expense, input.shopId)
    const { shopId, expenseType, paymentMethod, payee, amount, description } = expense
    return [
      recordsOf(database, 'expenses').prepareCreate((row) => {
        // Type, shop, payment method and payee repeat the stored expense, so the negative amount
        // falls under the same headings as the positive one. Only the day is the reversal's own.
        // An empty remark falls back to the old description, as `||` passes over '' too.
        setFields(row, { tenantId, shopId, expenseType, paymentMethod, payee, expenseDate })
        setFields(row, {
          billNo: reversalNumber,
          amount: -amount,
          description: remark || description,
          isDeleted: false,
        })
      }),
    ]
  })
}
