/** The goods that one customer bought, or one supplier delivered, over a time. */

import {
  type AllocatedLine,
  allocatePurchaseReportAmounts,
  allocateSalesReportAmounts,
  computeCustomerGoodsSummaryFromSalesSlices,
  computeSupplierGoodsSummaryFromPurchaseSlices,
  type GoodsSummary,
  type ReportDetailRow,
} from '@corvane/shared/ledger'
import { safeAdd } from '@corvane/shared/money'
import { groupBy } from '@corvane/shared/records'
import type { Database } from '@nozbe/watermelondb'
import { enrichPartnerProducts } from '../../queries/partners/documents'
import { loadPurchaseReportSlicesFromLocalDb } from '../../queries/reports/purchaseSlices'
import { loadSalesReportSlicesFromLocalDb } from '../../queries/reports/salesSlices'
import type { PartnerStatementRequest } from './statement'

export interface PartnerGoodsRequest extends PartnerStatementRequest {
  /** Given: only what this user sold. */
  readonly soldBy?: string | undefined
}

export interface PartnerGoods {
  readonly summary: GoodsSummary
  /** The greatest amount first. */
  readonly products: readonly PartnerProduct[]
}

export interface PartnerProduct {
  readonly productBusinessId: string
  readonly productCode: string
  readonly categoryName?: string | undefined
  /** Pieces and yuan less what was brought back, and less its share of discounts. */
  readonly quantity: number
  readonly amount: number
  readonly documentCount: number
  readonly billNos: ReadonlySet<string>
}

export async function readPartnerGoods(
  database: Database,
  request: PartnerGoodsRequest,
): Promise<PartnerGoods> {
  const { partnerType, tenantId } = request
  const read = partnerType === 'customer' ? readSoldGoods : readBoughtGoods
  const { summary, delivered, returned } = await read(database, request)
  const lines = [
    ...delivered.map((line) => readLine(line, 1)),
    ...returned.map((line) => readLine(line, -1)),
  ]
  const products = [...groupBy(lines, ({ productBusinessId }) => productBusinessId).values()]
    .map(sumProduct)
    .sort((one, other) => other.amount - one.amount)
  return { summary, products: await enrichPartnerProducts(database, tenantId, products) }
}

async function readSoldGoods(
  database: Database,
  { tenantId, shopId, partnerId: customerId, soldBy: createdBy, range }: PartnerGoodsRequest,
) {
  const scope = { tenantId, shopId, customerId, createdBy, ...range }
  const slices = await loadSalesReportSlicesFromLocalDb(database, scope)
  const { orderDetails, outDetails, returnDetails } = allocateSalesReportAmounts(slices)
  return {
    summary: computeCustomerGoodsSummaryFromSalesSlices(slices),
    delivered: [...orderDetails, ...outDetails],
    returned: returnDetails,
  }
}

async function readBoughtGoods(
  database: Database,
  { tenantId, shopId, partnerId: supplierId, range }: PartnerGoodsRequest,
) {
  const scope = { tenantId, shopId, supplierId, ...range }
  const slices = await loadPurchaseReportSlicesFromLocalDb(database, scope)
  const { orderDetails, returnDetails } = allocatePurchaseReportAmounts(slices)
  return {
    summary: computeSupplierGoodsSummaryFromPurchaseSlices(slices),
    delivered: orderDetails,
    returned: returnDetails,
  }
}

interface GoodsLine extends ReportDetailRow {
  readonly productBusinessId?: string | null | undefined
  readonly productCode?: string | null | undefined
}

function readLine({ source, netAmount }: AllocatedLine<GoodsLine>, sign: 1 | -1) {
  return {
    productBusinessId: source.productBusinessId ?? '',
    productCode: source.productCode ?? '',
    billNo: source.billNo,
    quantity: sign * (source.quantity ?? 0),
    amount: netAmount,
  }
}

function sumProduct(lines: readonly ReturnType<typeof readLine>[]): PartnerProduct {
  const [{ productBusinessId, productCode } = { productBusinessId: '', productCode: '' }] = lines
  const billNos = new Set(lines.map(({ billNo }) => billNo))
  return {
    productBusinessId,
    productCode,
    quantity: safeAdd(...lines.map(({ quantity }) => quantity)),
    amount: safeAdd(...lines.map(({ amount }) => amount)),
    documentCount: billNos.size,
    billNos,
  }
}
