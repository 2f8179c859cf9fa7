/**
 * One document as its slip has it: as it was written, with what was owed before and after. What was paid for it since is
 * in later receipts.
 */

import { resolveDetailBillingDisplay } from '@corvane/shared/catalog'
import {
  buildEmbeddedReceiptOpening,
  calculateDocumentDebt,
  type DocumentDebt,
  type DocumentDebtRequest,
  embeddedReceiptSourceTable,
  formatPaymentMethodLabel,
  getOrderUnpaid,
  isDocumentTerminalCancelled,
  type OwedFlow,
  owedFlowsSql,
  owedForNewest,
  resolvePartnerDisplayName,
  resolveReceiptLinkedBillNos,
} from '@corvane/shared/ledger'
import {
  type customerDocumentDetailSchema,
  type customerDocumentLineSchema,
  type customerDocumentTableSchema,
  isWalkInCustomerPhone,
} from '@corvane/shared/records'
import { pickOpeningDetailRows, pickOpeningHeaderRow } from '@corvane/shared/sync'
import type { z } from 'zod'
import { Refusal } from '../accounts/refusal'
import type { Sql } from '../database/database'
import type { Row } from '../documents/rows'
import type { AddressPicture } from '../media/describeAsset'
import { RECEIPT_IN_FORCE } from './documentList'
import { readPictures } from './pictures'
import { readRows } from './rows'

type Detail = z.infer<typeof customerDocumentDetailSchema>
type SaleTable = 'sales_orders' | 'sales_exchanges'
type LineTable =
  'sales_order_details' | 'sales_exchange_return_details' | 'sales_exchange_out_details'

/**
 * Enough to find all versions of a document: numbers are looked up within one tenant only.
 */
interface Bill {
  readonly tenantId: string
  readonly billNo: string
}

export interface NamedDocument extends Bill {
  readonly table: z.infer<typeof customerDocumentTableSchema>
  /** Left out for whoever holds a ticket to the document. */
  readonly customerId?: string
}

/** One that was voided isn't there for customers, and neither are those of others. */
export async function readDocument(
  sql: Sql,
  document: NamedDocument,
  addressOf: AddressPicture,
): Promise<Detail | Refusal> {
  // The table named in the request picks the reader. Each returns undefined for whatever this
  // customer may not see, so a voided document, a stranger's and a missing one give the same
  // answer.
  const read = { sales_orders: readSale, sales_exchanges: readExchange, receipts: readReceipt }
  const found = await read[document.table](sql, document, addressOf)
  return found ?? new Refusal(404, 'NOT_FOUND', { message: '单据不存在或已作废' })
}

/**
 * All amounts come from the opening version, so later edits and payments don't change what the
 * customer sees.
 */
async function readSale(
  sql: Sql,
  document: NamedDocument,
  addressOf: AddressPicture,
): Promise<Detail | undefined> {
  const order = openingOf(await readVersions(sql, 'sales_orders', document), document)
  if (!order) return undefined
  const { billNo, totalQuantity, totalAmount, discountAmount, finalAmount, paidAmount } = order
  const unpaid = getOrderUnpaid(order)
  const fallbackCutoff = new Date(order.createdAt)
  const request = { kind: 'sales_order', billNo, openingUnpaid: unpaid, fallbackCutoff } as const
  // The head is read before the amounts are put together, because its debt is needed for
  // debtAmount below.
  const head = await readHead(sql, document, order, request)
  // One signed number feeds two fields that are never both above zero: 30 unpaid gives 30 owed and
  // no change, while -20 gives nothing owed and 20 in change. Without an account there is no debt
  // to compare with, and the owed amount stands as it is.
  const owed = Math.max(0, unpaid)
  return {
    documentType: 'sales_order',
    ...head,
    ...{ totalQuantity, totalAmount, discountAmount, finalAmount, paidAmount },
    // What credit on the account covers isn't owed.
    debtAmount: head.debt ? owedForNewest(owed, head.debt.totalDebt) : owed,
    changeDue: Math.max(0, -unpaid),
    lines: await readLines(sql, 'sales_order_details', document, addressOf),
  }
}

async function readExchange(
  sql: Sql,
  document: NamedDocument,
  addressOf: AddressPicture,
): Promise<Detail | undefined> {
  const exchange = openingOf(await readVersions(sql, 'sales_exchanges', document), document)
  if (!exchange) return undefined
  const { billNo, netAmount, paidAmount } = exchange
  const fallbackCutoff = new Date(exchange.createdAt)
  const request = { kind: 'sales_exchange', billNo, netAmount, paidAmount, fallbackCutoff } as const
  // Not every exchange names its original sale. The id is then null, which equals nothing in SQL,
  // so no row comes back and originalOrderBillNo stays undefined.
  const [original] = await sql.query<{ readonly billNo: string }>(
    'select bill_no as "billNo" from sales_orders where tenant_id = $1 and id = $2',
    [document.tenantId, exchange.originalOrderId ?? null],
  )
  // The sign of paidAmount tells who paid: 30 adds an additionalPayment of 30, -30 a refundAmount
  // of 30, and 0 adds neither field.
  return {
    documentType: 'sales_exchange',
    ...(await readHead(sql, document, exchange, request)),
    returnTotal: exchange.returnTotalAmount,
    outTotal: exchange.outTotalAmount,
    netAmount,
    paidAmount,
    ...(paidAmount > 0 && { additionalPayment: paidAmount }),
    ...(paidAmount < 0 && { refundAmount: -paidAmount }),
    returnLines: await readLines(sql, 'sales_exchange_return_details', document, addressOf),
    outLines: await readLines(sql, 'sales_exchange_out_details', document, addressOf),
    originalOrderBillNo: original?.billNo,
  }
}

async function readReceipt(sql: Sql, document: NamedDocument): Promise<Detail | undefined> {
  // RECEIPT_IN_FORCE takes the place of the usual condition on deleted rows. Receipts have no
  // opening version to pick; the first row that is this customer's counts.
  const receipts = await readVersions(sql, 'receipts', document, RECEIPT_IN_FORCE)
  const receipt = receipts.find(({ customerId }) => customerId === document.customerId)
  if (!receipt) return undefined
  const { tenantId } = document
  const { billNo, amount, referenceNo, referenceType, receiptDate: billDate } = receipt
  // Money taken with a sale belongs to its opening: the debt then is the sale's.
  const table = embeddedReceiptSourceTable(amount, referenceType)
  // A receipt that stands alone has no source table, so nothing more is read and its own request
  // is used. Otherwise the sale or exchange is found by the receipt's referenceNo, within the same
  // tenant.
  const versions = table ? await readVersions(sql, table, { tenantId, billNo: referenceNo }) : []
  const opening = table && buildEmbeddedReceiptOpening(table, receipt, versions)
  const own = { kind: 'receipt', billNo, amount, fallbackCutoff: new Date(billDate) } as const
  const request = opening ? opening.debtRequest : own
  // Receipts keep their date as receiptDate, so it is passed on under the name that readHead
  // expects.
  const head = await readHead(sql, document, { ...receipt, billDate }, request)
  return {
    documentType: 'receipt',
    ...head,
    amount,
    paymentMethod: formatPaymentMethodLabel(receipt.paymentMethod),
    relatedBillNos: [...resolveReceiptLinkedBillNos(billNo, referenceNo)],
    ...(head.debt && { currentReceipt: amount }),
    embeddedSource: opening?.source,
  }
}

type Written = Pick<
  Row<'sales_orders'>,
  'billNo' | 'billDate' | 'shopId' | 'customerId' | 'customerName' | 'remark'
>

/** What every document says. All sales without a name have one customer, whose debt concerns nobody. */
async function readHead(
  sql: Sql,
  { tenantId }: Bill,
  { billNo, billDate, shopId, customerId = '', customerName, remark }: Written,
  request: DocumentDebtRequest | undefined,
) {
  // The left join keeps the shop's name even if the customer isn't found. The phone is fetched
  // along with it only to recognise the customer of nameless sales.
  const [place] = await sql.query<{ readonly shopName: string; readonly phone: string | null }>(
    `select shop.name as "shopName", customer.phone from shops shop
     left join customers customer on customer.tenant_id = shop.tenant_id and customer.id = $3
     where shop.tenant_id = $1 and shop.id = $2`,
    [tenantId, shopId, customerId],
  )
  const hasAccount = customerId && !isWalkInCustomerPhone(place?.phone)
  // Remark and debt are left out altogether when there is nothing to say, so callers test
  // head.debt for its presence. The debt is missing without a customer, for the nameless one, and
  // when no request was given.
  return {
    billNo,
    billDate: new Date(billDate).toISOString(),
    shopName: place?.shopName,
    customerName: resolvePartnerDisplayName('customer', customerName),
    ...(remark && { remark }),
    ...(hasAccount &&
      request && { debt: await readDebt(sql, [tenantId, shopId, customerId], request) }),
  }
}

/** From all flows: what undid some of them stands among them. */
async function readDebt(
  sql: Sql,
  account: readonly [tenantId: string, shopId: string, customerId: string],
  request: DocumentDebtRequest,
): Promise<DocumentDebt> {
  // The placeholders follow the order of the account tuple: tenant, shop, customer. Debt is
  // counted per shop, so what the same customer owes in another shop of the business doesn't show
  // here.
  const isOwn = "tenant_id = $1 and shop_id = $2 and partner_id = $3 and partner_type = 'customer'"
  const flows = await sql.query<OwedFlow>(owedFlowsSql(isOwn), account)
  return calculateDocumentDebt(flows, request)
}

/** The first version, if all are this customer's. A ticket's sale may be anybody's, but not one that changed hands. */
function openingOf<Version extends Row<'sales_orders'> | Row<'sales_exchanges'>>(
  versions: readonly Version[],
  document: NamedDocument,
): Version | undefined {
  // The latest version decides whether the document still stands, though the opening is what gets
  // shown. If no version is the latest, there is no document.
  const latest = versions.find(({ isLatest }) => isLatest)
  if (!latest || isDocumentTerminalCancelled(latest)) return undefined
  // The default applies only when no customerId was given; the latest version's customer is then
  // the measure. If a sale was written for A and later moved to B, the check fails for A, for B
  // and for a ticket alike, so neither sees what was the other's.
  const { customerId = latest.customerId } = document
  const isOwn = versions.every((version) => version.customerId === customerId)
  return isOwn ? pickOpeningHeaderRow(versions, latest) : undefined
}

async function readLines(
  sql: Sql,
  table: LineTable,
  document: Bill,
  addressOf: AddressPicture,
): Promise<z.infer<typeof customerDocumentLineSchema>[]> {
  // Lines changed since are needed too: the opening is picked from all versions, with the latest
  // ones as the guide.
  const versions = await readVersions(sql, table, document)
  const latest = versions.filter(({ isLatest }) => isLatest)
  const lines = pickOpeningDetailRows(versions, latest)
  const productIds = lines.map(({ productBusinessId }) => productBusinessId)
  // One read serves the pictures of all lines, and the function it returns is then asked line by
  // line.
  const pictureOf = await readPictures(sql, document.tenantId, productIds, addressOf)
  return lines.map((line) => {
    const { productCode, productBusinessId, colorName, sizeName } = line
    const { quantity, unitPrice, amount, isPackPrice, packRatio, packUnitName } = line
    // amountText is taken out so that it doesn't end up in the answer. The other texts are spread
    // after the raw fields and win where names coincide.
    const { amountText, ...texts } = resolveDetailBillingDisplay(line)
    return {
      ...{ productCode, productBusinessId, colorName, sizeName, quantity, unitPrice, amount },
      ...{ isPackPrice, packRatio, packUnitName },
      ...texts,
      ...pictureOf(productBusinessId),
    }
  })
}

/** All versions of what has this number. */
function readVersions<Table extends SaleTable | LineTable | 'receipts'>(
  sql: Sql,
  table: Table,
  { tenantId, billNo }: Bill,
  condition = 'not h.is_deleted',
): Promise<readonly Row<Table>[]> {
  // A condition passed by the caller replaces the check for deleted rows instead of adding to it.
  // It can't bring parameters of its own, since only these two are handed over.
  const isNamed = 'h.tenant_id = $1 and h.bill_no = $2'
  return readRows(sql, table, `${isNamed} and ${condition}`, [tenantId, billNo])
}
