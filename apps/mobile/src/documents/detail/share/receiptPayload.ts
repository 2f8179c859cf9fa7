/** What the slip of money received from a customer says. */

import {
  buildEmbeddedReceiptOpening,
  embeddedReceiptSourceTable,
  resolvePartnerDisplayName,
  resolveReceiptLinkedBillNos,
} from '@corvane/shared/ledger'
import { listHistoryByBillNo } from '../../../database/queries/versionedRows'
import type { RecordOf } from '../../../database/recordClass'
import type { ReceiptPrintOptions } from '../../../printing/formatters/receipt'
import {
  businessPrintRead,
  type DebtFigures,
  type PrintRead,
  readCustomerFacts,
} from '../../../printing/prepare/printRead'

type Receipt = RecordOf<'receipts'>

/**
 * Takes a record that is already loaded, so there is no case for a missing receipt. The order
 * inside is fixed: `readOpening` decides which debt to ask for, and only then can the customer's
 * debt be read.
 */
export async function receiptDetailPrintPrepare(
  read: PrintRead,
  receipt: Receipt,
): Promise<ReceiptPrintOptions> {
  const { tenantId, billNo } = receipt
  return businessPrintRead(read, { tenantId, table: 'receipts', billNo }, async () => {
    const customer = await readCustomerFacts(read, receipt)
    const { embeddedSource, request } = await readOpening(read, receipt)
    // A walk-in customer's figures are replaced by zeros below, unless the money came with a sale
    // or an exchange: then the document's figures stay.
    const debt = await customer.readDebt(request)
    // Who buys without a name owes nothing, before and after.
    const known = customer.isWalkIn && !embeddedSource ? { previousDebt: 0, totalDebt: 0 } : debt
    return {
      ...buildReceiptPrintPayload(receipt, known),
      partnerDeleted: customer.isDeleted,
      embeddedSource,
    }
  })
}

/**
 * Reads nothing itself. The caller adds `partnerDeleted`, which the return type leaves out.
 */
function buildReceiptPrintPayload(
  { billNo, referenceNo, receiptDate, amount, remark, customerName }: Receipt,
  debt: Pick<DebtFigures, 'previousDebt' | 'totalDebt'> | undefined,
): Omit<ReceiptPrintOptions, 'partnerDeleted'> {
  // The debt and `currentReceipt` come together or not at all: where no debt is known, the spread
  // adds neither.
  return {
    billNo,
    billDate: receiptDate,
    customerName: resolvePartnerDisplayName('customer', customerName),
    amount,
    relatedBillNos: resolveReceiptLinkedBillNos(billNo, referenceNo),
    remark: remark || undefined,
    ...(debt && { ...debt, currentReceipt: amount }),
  }
}

/** Money taken with a sale or an exchange belongs to its opening: the debt then is the document's. */
async function readOpening({ database }: PrintRead, receipt: Receipt) {
  const { tenantId, billNo, amount, referenceType, referenceNo, receiptDate } = receipt
  // The amount and the kind of reference decide whether the receipt belongs to another document.
  // Without a table it stands alone and asks for its debt under its own number, with its own date
  // as the fallback cutoff.
  const table = embeddedReceiptSourceTable(amount, referenceType)
  const own = { kind: 'receipt', billNo, amount, fallbackCutoff: receiptDate } as const
  if (!table) return { embeddedSource: undefined, request: own }
  // Searched by `referenceNo`, the number of the linked document, not by the receipt's own.
  const history = await listHistoryByBillNo(database, table, { tenantId, billNo: referenceNo })
  const { source, debtRequest } = buildEmbeddedReceiptOpening(table, receipt, history)
  return { embeddedSource: source, request: debtRequest }
}
