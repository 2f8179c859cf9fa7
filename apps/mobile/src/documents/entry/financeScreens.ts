/** The screens of money that comes and goes. What they are opened to work on comes by a handoff. */

import {
  EXPENSE_CREATE_PERMISSIONS,
  PAYMENT_CREATE_PERMISSIONS,
  STANDALONE_RECEIPT_PERMISSIONS,
} from '../../services/rights/writePermissions'
import { lazyScreen } from '../../ui/navigation/lazyScreen'
import { createScreens } from '../../ui/navigation/screens'
import type { FinancialType } from '../detail/kinds/financialAmount'
import { FINANCIAL_VIEWERS } from '../detail/kinds/financialViewers'

interface FinanceRoutes {
  ReceiptCreate: undefined
  PaymentCreate: undefined
  ExpenseCreate: undefined
  FinancialDocumentDetail:
    | { readonly type: FinancialType; readonly billNo: string }
    /** The record as JSON, for documents without a number. */
    | { readonly type: FinancialType; readonly document: string }
}

declare module '../../ui/navigation/routes' {
  interface Routes extends FinanceRoutes {}
}

const DETAIL_TITLES = { receipt: '收款单详情', payment: '付款单详情', expense: '费用单详情' }

export const financeScreens = createScreens<FinanceRoutes>({
  ReceiptCreate: {
    component: lazyScreen(
      async () => (await import('./money/ReceiptCreateScreen')).ReceiptCreateScreen,
    ),
    title: '创建收款',
    access: { anyPermission: STANDALONE_RECEIPT_PERMISSIONS },
    pastDocuments: 'receipt',
  },
  PaymentCreate: {
    component: lazyScreen(
      async () => (await import('./money/PaymentCreateScreen')).PaymentCreateScreen,
    ),
    title: '创建付款',
    access: { anyPermission: PAYMENT_CREATE_PERMISSIONS },
    pastDocuments: 'payment',
  },
  ExpenseCreate: {
    component: lazyScreen(
      async () => (await import('./money/ExpenseCreateScreen')).ExpenseCreateScreen,
    ),
    title: '创建费用',
    access: { anyPermission: EXPENSE_CREATE_PERMISSIONS },
    pastDocuments: 'expense',
  },
  FinancialDocumentDetail: {
    component: lazyScreen(
      async () => (await import('../detail/kinds/detailScreens')).FinancialDocumentDetailScreen,
    ),
    titleFor: ({ type }) => DETAIL_TITLES[type],
    // The report of the shop's money lists them all.
    accessFor: ({ type }) => ({
      anyPermission: [...FINANCIAL_VIEWERS[type], 'reports.account.view'],
    }),
  },
})
