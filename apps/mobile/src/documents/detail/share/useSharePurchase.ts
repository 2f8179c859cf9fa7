import {
  type PurchasePrintOptions,
  purchaseOrderFormatter,
  purchaseReturnFormatter,
} from '../../../printing/formatters/purchase'
import { type PrintableLine, toPrintLine } from '../../../printing/prepare/salesOrder'
import { useSpecAxisLabels } from '../../../services/settings/specAxisLabels'
import { headerToPrint, type ShownHeader } from './shownDocuments'
import { useShareDocument } from './useShareDocument'

export interface SharedPurchase {
  readonly type: 'purchase_orders' | 'purchase_returns'
  readonly document:
    | (ShownHeader & {
        readonly shopId: string
        readonly supplierName: string | null
        readonly totalAmount: number
        readonly discountAmount?: number | null | undefined
        readonly finalAmount?: number | undefined
        readonly paidAmount?: number | null | undefined
      })
    | undefined
  readonly details: readonly PrintableLine[]
  readonly partnerDeleted: boolean
  readonly operatorName: string | undefined
}

const FORMATTERS = {
  purchase_orders: purchaseOrderFormatter,
  purchase_returns: purchaseReturnFormatter,
} as const

export function useSharePurchase({
  type,
  document,
  details,
  partnerDeleted,
  operatorName,
}: SharedPurchase) {
  const labels = useSpecAxisLabels()
  return useShareDocument({
    type,
    shopId: document?.shopId ?? '',
    operatorName,
    prepareCommands: async (_read, context, template) => {
      if (!document) return undefined
      const options: PurchasePrintOptions = {
        ...headerToPrint(document),
        supplierName: document.supplierName || '未知供应商',
        partnerDeleted,
        items: details.map((line) => ({ ...toPrintLine(line, labels), isRepurchase: false })),
        totalAmount: document.totalAmount,
        discount: document.discountAmount ?? undefined,
        finalAmount: document.finalAmount,
        paidAmount: document.paidAmount ?? undefined,
      }
      return FORMATTERS[type](context, options, template)
    },
  })
}
