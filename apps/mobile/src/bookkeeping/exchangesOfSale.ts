/** Goods that were sold come back once: with an exchange, or when the sale is voided. */

import { isDocumentTerminalCancelled, type LineOfSale, matchReturns } from '@corvane/shared/ledger'
import { safeDivide, safeMultiply } from '@corvane/shared/money'
import { ValidationError } from '@corvane/shared/records'
import { type Database, Q } from '@nozbe/watermelondb'
import {
  recordsOf,
  type SalesExchangeReturnDetail,
  type SalesOrderDetail,
} from '../database/models'
import { type FieldsOf, fetchFields } from '../database/queries/fields'
import {
  type BillKey,
  findLatestHeaderByBillNo,
  findOptionalById,
  historyByBillNo,
  latestByTenant,
  latestDetailsByBillNo,
} from '../database/queries/versionedRows'

/** The numbers of those in force. One names the version of the sale that its writer saw. */
export async function readExchangesOfSale(
  database: Database,
  sale: BillKey,
): Promise<readonly string[]> {
  const versions = await fetchFields(historyByBillNo(database, 'sales_orders', sale), ['id'])
  const ofSale = Q.where('original_order_id', Q.oneOf(versions.map(({ id }) => id)))
  const exchanges = latestByTenant(database, 'sales_exchanges', sale.tenantId, ofSale)
  return (await fetchFields(exchanges, ['billNo', 'status', 'cancelledAt']))
    .filter((exchange) => !isDocumentTerminalCancelled(exchange))
    .map(({ billNo }) => billNo)
}

const GOODS_FIELDS = [
  'id',
  'skuBusinessId',
  'productCode',
  'colorName',
  'sizeName',
  'quantity',
  'unitPrice',
  'amount',
  'totalCost',
] as const

export type SoldGoods = FieldsOf<SalesOrderDetail, (typeof GOODS_FIELDS)[number]>
export type ReturnedGoods = FieldsOf<SalesExchangeReturnDetail, (typeof GOODS_FIELDS)[number]>

/** What has come back of a sale so far. */
export async function readReturnedGoods(
  database: Database,
  sale: BillKey,
): Promise<readonly ReturnedGoods[]> {
  const ofExchanges = Q.where('bill_no', Q.oneOf([...(await readExchangesOfSale(database, sale))]))
  const table = 'sales_exchange_return_details'
  return fetchFields(latestByTenant(database, table, sale.tenantId, ofExchanges), GOODS_FIELDS)
}

/** The lines of a sale with what has come back of each. Their prices are those paid, as returns have them. */
export async function readLinesOfSale(
  database: Database,
  sale: BillKey,
): Promise<readonly LineOfSale<SoldGoods, ReturnedGoods>[]> {
  const [head, sold, returned] = await Promise.all([
    findLatestHeaderByBillNo(database, 'sales_orders', sale),
    fetchFields(latestDetailsByBillNo(database, 'sales_order_details', sale), GOODS_FIELDS),
    readReturnedGoods(database, sale),
  ])
  const { totalAmount = 0, finalAmount = 0 } = head ?? {}
  const pricePaid = (price: number) =>
    totalAmount > 0 ? safeDivide(safeMultiply(price, finalAmount), totalAmount, 8) : price
  const paid = sold.map((line) => ({ ...line, unitPrice: pricePaid(line.unitPrice) }))
  return matchReturns(paid, returned)
}

export async function assertNothingReturned(database: Database, sale: BillKey): Promise<void> {
  const exchanges = await readExchangesOfSale(database, sale)
  if (exchanges.length === 0) return
  throw new ValidationError(`本单已有退换货单 ${exchanges.join('、')}，请先作废退换货单`)
}

/** The id may be that of any version of the sale. */
export async function assertSaleInForce(
  database: Database,
  saleId: string | null | undefined,
): Promise<void> {
  const seen = saleId && (await findOptionalById(recordsOf(database, 'sales_orders'), saleId))
  const sale = seen && (await findLatestHeaderByBillNo(database, 'sales_orders', seen))
  if (!sale || !isDocumentTerminalCancelled(sale)) return
  throw new ValidationError(`原单 ${sale.billNo} 已作废，不能再退换`)
}
