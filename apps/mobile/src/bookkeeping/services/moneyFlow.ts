/** Money that no document brings with it: receipts, payments, deposits, expenses and opening balances. */

import type { Model } from '@nozbe/watermelondb'
import type { EventStore } from '../eventStore'
import { type ExpenseInput, prepareExpense, reverseExpense } from './expenses'
import { adjustOpeningBalance, type OpeningBalanceInput } from './openingBalance'
import {
  createDeposit,
  createPayment,
  createReceipt,
  type DepositInput,
  type PaymentInput,
  type ReceiptInput,
} from './partnerMoney'
import { type ReverseMoneyInput, reversePayment, reverseReceipt } from './reverseMoney'
import type { WrittenDocument } from './writeDocument'

/**
 * Gathers the money operations behind one object and passes each call on with the store it was
 * created with; the rules themselves live in the imported functions. Nearly all of them return a
 * promise and settle their own write. expenseMoneyFlow is the exception: it returns prepared
 * records at once.
 */
export interface MoneyFlowService {
  createReceipt(input: ReceiptInput): Promise<WrittenDocument>
  createPayment(input: PaymentInput): Promise<WrittenDocument>
  createDeposit(input: DepositInput): Promise<WrittenDocument>
  /** Deposits too. */
  reverseReceipt(input: ReverseMoneyInput): Promise<WrittenDocument>
  reversePayment(input: ReverseMoneyInput): Promise<WrittenDocument>
  /** For a batch that the caller commits. */
  expenseMoneyFlow(input: ExpenseInput): readonly Model[]
  reverseExpense(input: ReverseMoneyInput): Promise<WrittenDocument>
  adjustOpeningBalance(input: OpeningBalanceInput): Promise<void>
}

export function createMoneyFlowService(store: EventStore): MoneyFlowService {
  return {
    createReceipt: (input) => createReceipt(store, input),
    createPayment: (input) => createPayment(store, input),
    createDeposit: (input) => createDeposit(store, input),
    reverseReceipt: (input) => reverseReceipt(store, input),
    reversePayment: (input) => reversePayment(store, input),
    // Takes the database alone, since nothing is committed here. The returned records have no
    // effect until the caller puts them in a batch, and they belong in the same write in which
    // they were prepared, as WatermelonDB expects of prepared records.
    expenseMoneyFlow: (input) => prepareExpense(store.database, input),
    reverseExpense: (input) => reverseExpense(store, input),
    adjustOpeningBalance: (input) => adjustOpeningBalance(store, input),
  }
}
