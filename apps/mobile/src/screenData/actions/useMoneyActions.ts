/** Writes and voids money that no document brings with it: receipts, payments and expenses. */

import { useMemo } from 'react'
import { dbWriter } from '../../bookkeeping/dbWriter'
import type { ExpenseInput } from '../../bookkeeping/services/expenses'
import type { PaymentInput, ReceiptInput } from '../../bookkeeping/services/partnerMoney'
import type { ReverseMoneyInput } from '../../bookkeeping/services/reverseMoney'
import { useDatabase } from '../../database/DatabaseProvider'
import { mobileContainer } from '../../services/container'
import { assertOfflineWriteAllowed } from '../../services/offline/offlinePolicy'
import { usePermissionCheck } from '../../services/rights/rights'
import { buildUserSyncWriteOptions } from '../../services/rights/writeOptions'
import { writeReported } from './writeReported'

/**
 * Leaves permissions out of what a caller passes. The hooks add it after the spread, so the rights
 * from usePermissionCheck win even over an object that carries the field at run time.
 */
type Unsigned<Input> = Omit<Input, 'permissions'>

/**
 * Resolved on every call, so importing this module doesn't need a registered service.
 */
const moneyFlows = () => mobileContainer.resolve('MONEY_FLOW_SERVICE')

/**
 * The actions keep their identity until permissions changes, so effects may depend on them. Each
 * goes through writeReported: the offline check comes first, and a failure is logged and then
 * thrown on to the caller.
 */
export function useReceiptActions() {
  const { permissions } = usePermissionCheck()
  return useMemo(
    () => ({
      createReceipt: (input: Unsigned<ReceiptInput>) =>
        writeReported('finance.receipt.create', 'Create receipt failed', () =>
          moneyFlows().createReceipt({ ...input, permissions }),
        ),
      reverseReceipt: (input: Unsigned<ReverseMoneyInput>) =>
        writeReported('finance.receipt.cancel', 'Reverse receipt failed', () =>
          moneyFlows().reverseReceipt({ ...input, permissions }),
        ),
    }),
    [permissions],
  )
}

export function usePaymentActions() {
  const { permissions } = usePermissionCheck()
  return useMemo(
    () => ({
      createPayment: (input: Unsigned<PaymentInput>) =>
        writeReported('finance.payment.create', 'Create payment failed', () =>
          moneyFlows().createPayment({ ...input, permissions }),
        ),
      reversePayment: (input: Unsigned<ReverseMoneyInput>) =>
        writeReported('finance.payment.cancel', 'Reverse payment failed', () =>
          moneyFlows().reversePayment({ ...input, permissions }),
        ),
    }),
    [permissions],
  )
}

/**
 * These two make the offline check themselves instead of going through writeReported, so what they
 * throw reaches the caller without being logged here.
 */
export function useExpenseActions() {
  const database = useDatabase()
  const { permissions } = usePermissionCheck()
  return useMemo(
    () => ({
      // The writer is split off as userId and goes into the write options; the rest of the input
      // makes the money flow.
      async createExpense({
        operatedBy: userId,
        ...expense
      }: ExpenseInput & { readonly operatedBy: string }): Promise<void> {
        // Awaited before dbWriter is called, so a refused expense writes nothing.
        await assertOfflineWriteAllowed('finance.expense.create')
        const { tenantId, shopId } = expense
        await dbWriter(
          database,
          async () => ({ ops: moneyFlows().expenseMoneyFlow(expense), result: undefined }),
          buildUserSyncWriteOptions({ tenantId, shopId, userId, permissions }),
        )
      },
      // Here the service gets the permissions with its input, whereas createExpense hands them
      // over in the write options.
      async reverseExpense(input: Unsigned<ReverseMoneyInput>): Promise<void> {
        await assertOfflineWriteAllowed('finance.expense.cancel')
        await moneyFlows().reverseExpense({ ...input, permissions })
      },
    }),
    [database, permissions],
  )
}
