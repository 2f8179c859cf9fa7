import type { Permission } from '@corvane/shared/records'
import type { FinancialType } from './financialAmount'

/** Who may see receipts, payments and expenses: one of the rights suffices. */
export const FINANCIAL_VIEWERS: Readonly<Record<FinancialType, readonly Permission[]>> = {
  receipt: ['sales.view', 'sales.final_payment'],
  payment: ['goods.purchase.view'],
  expense: ['sales.expense', 'reports.account.view'],
}
