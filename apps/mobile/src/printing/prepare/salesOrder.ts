/** What the receipt of a sale says. */

import {
  buildProductPrimaryDisplay,
  formatVisibleSkuSpecText,
  isInventorySaleProductCode,
  tagStyleId,
} from '@corvane/shared/catalog'
import { getOrderUnpaid, owedForNewest, toDebtSnapshotNumber } from '@corvane/shared/ledger'
import type { SpecAxisLabels } from '@corvane/shared/records'
import {
  fetchLiveVersions,
  findLatestHeaderByBillNo,
  listHistoryByBillNo,
  listLatestDetailsByBillNo,
} from '../../database/queries/versionedRows'
import type { RecordOf } from '../../database/recordClass'
import type { PricingService } from '../../queries/partners/repurchase'
import type { SalesPrintLine } from '../paper/mergeLines'
import { pickOpeningDetails, pickOpeningHeader } from './openingVersion'
import {
  businessPrintRead,
  type CustomerFacts,
  type DebtFigures,
  type PrintRead,
  readCustomerFacts,
} from './printRead'

export interface SalesOrderPrintOptions extends DebtFigures {
  readonly billNo: string
  readonly billDate: Date
  readonly customerName: string | undefined
  readonly customerPhone: string | undefined
  readonly items: readonly SalesPrintLine[]
  readonly subtotal: number
  readonly discount: number
  readonly total: number
  readonly paidAmount: number
  /** What was paid beyond the total. */
  readonly changeDue: number
  readonly remark: string | undefined
  readonly partnerDeleted: boolean
  readonly isVoided?: true | undefined
}

export interface SalesOrderToPrint {
  readonly tenantId: string
  readonly billNo: string
  readonly pricingService: PricingService
  readonly specAxisLabels: SpecAxisLabels
}

/** Nothing where this device doesn't have the sale. */
export async function prepareSalesOrder(
  read: PrintRead,
  { tenantId, billNo, pricingService, specAxisLabels }: SalesOrderToPrint,
): Promise<SalesOrderPrintOptions | undefined> {
  const { database, reads } = read
  const bill = { tenantId, billNo }
  const current = await findLatestHeaderByBillNo(database, 'sales_orders', bill)
  if (!current) return undefined
  return businessPrintRead(read, { ...bill, table: 'sales_orders' }, async () => {
    const [history, lineHistory, currentLines] = await Promise.all([
      listHistoryByBillNo(database, 'sales_orders', bill),
      listHistoryByBillNo(database, 'sales_order_details', bill),
      listLatestDetailsByBillNo(database, 'sales_order_details', bill),
    ])
    const order = pickOpeningHeader(history, current)
    const lines = pickOpeningDetails(lineHistory, currentLines)
    const customer = await readCustomerFacts(read, order)
    const productIds = lines.map(({ productBusinessId }) => productBusinessId)
    const products = await readProducts(read, tenantId, productIds)
    const styleOf = ({ productBusinessId: id, productCode }: PrintableLine) =>
      isInventorySaleProductCode(products.get(id)?.code) ? tagStyleId(id, productCode) : id
    const styles = [...new Set(lines.map(styleOf))]
    const [repurchased, debt] = await Promise.all([
      readRepurchases(pricingService.bind(reads), order, customer, styles),
      customer.readDebt({
        kind: 'sales_order',
        billNo,
        openingUnpaid: getOrderUnpaid(order),
        fallbackCutoff: order.createdAt,
      }),
    ])
    const items = lines.map((line) => ({
      ...toPrintLine(line, specAxisLabels),
      isRepurchase: repurchased.get(styleOf(line)) ?? false,
      barcode: products.get(line.productBusinessId)?.barcode?.trim() || undefined,
    }))
    const { debtAmount: unpaid, ...amounts } = amountsOf(order)
    // What credit on the account covers isn't owed.
    const debtAmount = debt ? owedForNewest(unpaid, debt.totalDebt) : unpaid
    return { ...amounts, debtAmount, ...factsOf(order, customer), ...debt, items }
  })
}

type Order = RecordOf<'sales_orders'>

function amountsOf(order: Order) {
  const unpaid = getOrderUnpaid(order)
  return {
    subtotal: toDebtSnapshotNumber(order.totalAmount),
    discount: toDebtSnapshotNumber(order.discountAmount),
    total: toDebtSnapshotNumber(order.finalAmount),
    paidAmount: toDebtSnapshotNumber(order.paidAmount),
    debtAmount: Math.max(0, unpaid),
    changeDue: Math.max(0, -unpaid),
  }
}

function factsOf({ billNo, billDate, customerName, remark }: Order, customer: CustomerFacts) {
  return {
    billNo,
    billDate,
    customerName: customerName || undefined,
    customerPhone: customer.isWalkIn ? undefined : customer.phone,
    partnerDeleted: customer.isDeleted,
    remark: remark || undefined,
  }
}

export interface PrintableLine {
  readonly productBusinessId: string
  readonly productCode: string
  readonly sku: string
  readonly colorName: string
  readonly sizeName: string
  readonly quantity: number
  readonly unitPrice: number
  readonly amount: number
  readonly finalAmount?: number | undefined
  readonly isPackPrice: boolean | null
  readonly packRatio: number | null
  readonly packUnitName: string | null
}

export function toPrintLine(
  line: PrintableLine,
  labels: SpecAxisLabels,
): Omit<SalesPrintLine, 'isRepurchase'> {
  const { colorName, sizeName } = line
  return {
    productBusinessId: line.productBusinessId,
    code: buildProductPrimaryDisplay(line),
    quantity: line.quantity,
    unitPrice: line.unitPrice,
    amount: line.finalAmount ?? line.amount,
    colorSize: formatVisibleSkuSpecText({ colorName, sizeName }, { labels }),
    isPackPrice: line.isPackPrice ?? false,
    packRatio: line.packRatio,
    packUnitName: line.packUnitName,
  }
}

async function readProducts({ database }: PrintRead, tenantId: string, ids: readonly string[]) {
  const products = await fetchLiveVersions(database, 'products', tenantId, 'business_id', ids)
  return new Map(products.map((product) => [product.businessId, product]))
}

async function readRepurchases(
  pricingService: PricingService,
  { tenantId, shopId, customerId, createdAt: cutoffTime }: Order,
  { isWalkIn }: CustomerFacts,
  productBusinessIds: readonly string[],
): Promise<ReadonlyMap<string, boolean>> {
  if (!customerId || isWalkIn) return new Map()
  const request = { tenantId, shopId, customerId, productBusinessIds, cutoffTime }
  return pricingService.getCustomerRepurchaseMapAtTime(request)
}
