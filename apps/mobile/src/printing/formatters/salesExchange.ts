import { resolvePartnerDisplayName, SET_OFF } from '@corvane/shared/ledger'
import { safeSubtract } from '@corvane/shared/money'
import type { SalesPrintLine } from '../paper/mergeLines'
import type { DebtFigures } from '../prepare/printRead'
import { amountRow, figureRow, frameReceipt } from './frame'
import { buildGoodsTable } from './goodsTable'
import { type DocumentFormatter, resolveReceiptLayout } from './layout'
import { buildDebts } from './salesOrder'

export interface SalesExchangePrintOptions extends DebtFigures {
  readonly billNo: string
  readonly billDate: Date
  readonly customerName: string | undefined
  readonly originalBillNo: string | undefined
  readonly returnItems: readonly SalesPrintLine[]
  readonly outItems: readonly SalesPrintLine[]
  readonly returnTotal: number
  readonly outTotal: number
  readonly discount: number
  /** Below 0 when the shop pays. */
  readonly difference: number
  readonly additionalPayment: number | undefined
  readonly refundAmount: number | undefined
  readonly remark: string | undefined
  readonly partnerDeleted: boolean
  readonly isVoided?: true | undefined
}

export const salesExchangeFormatter: DocumentFormatter<SalesExchangePrintOptions> = (
  context,
  exchange,
  templateContent,
) => {
  const layout = resolveReceiptLayout(context, templateContent)
  const { originalBillNo, difference, refundAmount = 0 } = exchange
  const setOff = safeSubtract(-difference, refundAmount)
  const isSetOff = setOff > 0 && refundAmount === 0
  const buildPane = (title: string, lines: readonly SalesPrintLine[], total: number) =>
    lines.length > 0
      ? [
          { type: 'feed', lines: 1 } as const,
          { type: 'text', content: `${title}\n`, bold: true } as const,
          ...buildGoodsTable(lines, total, context, layout),
        ]
      : []
  const partner = {
    role: '客户',
    name: resolvePartnerDisplayName('customer', exchange.customerName),
    isDeleted: exchange.partnerDeleted,
  } as const
  const body = [
    ...(originalBillNo ? [figureRow('原销售单', originalBillNo)] : []),
    ...buildPane('退回', exchange.returnItems, exchange.returnTotal),
    ...buildPane('换出', exchange.outItems, exchange.outTotal),
    { type: 'line' } as const,
    ...amountRow('优惠', exchange.discount || undefined),
    ...(isSetOff
      ? []
      : amountRow(difference < 0 ? '应退差价' : '应收差价', Math.abs(difference), true)),
    ...amountRow('实收补差', exchange.additionalPayment),
    ...amountRow('实退差价', exchange.refundAmount),
    ...amountRow(SET_OFF, setOff > 0 ? setOff : undefined, isSetOff),
    ...buildDebts(exchange, layout),
  ]
  return frameReceipt('sales_exchanges', context, layout, { ...exchange, partner }, body)
}
