/** A shared sale: its receipt, and below it those of the money that settled it later. */

import type { PrintContext } from '../../../printing/formatters/layout'
import { type ReceiptPrintOptions, receiptFormatter } from '../../../printing/formatters/receipt'
import { salesOrderFormatter } from '../../../printing/formatters/salesOrder'
import type { PrintCommand } from '../../../printing/paper/commands'
import type { TemplateContent } from '../../../printing/paper/templates'
import type { PrintRead } from '../../../printing/prepare/printRead'
import {
  prepareSalesOrder,
  type SalesOrderPrintOptions,
  type SalesOrderToPrint,
} from '../../../printing/prepare/salesOrder'
import { readSettlingReceipts } from '../kinds/settlingReceipts'
import { receiptDetailPrintPrepare } from './receiptPayload'

/**
 * The shop is needed beyond printing the sale, to look up the receipts that settled it.
 */
export interface SharedSale extends SalesOrderToPrint {
  readonly shopId: string
}

/**
 * Prepares the sale first and gives undefined if that yields nothing. For any medium but sharing
 * it stops at the sale's own slip, without reading receipts. For sharing it loads the receipts and
 * appends them.
 */
export async function salesOrderDetailSharePrepare(
  read: PrintRead,
  sale: SharedSale,
  context: PrintContext,
  templateContent: TemplateContent | undefined,
): Promise<readonly PrintCommand[] | undefined> {
  const order = await prepareSalesOrder(read, sale)
  if (!order) return undefined
  // Who prints one slip wants one slip.
  if (context.medium !== 'share') return salesOrderFormatter(context, order, templateContent)
  const receipts = await loadLinkedReceiptsForSalesOrderShare(read, sale)
  return buildSalesOrderShareCommands(context, order, receipts, templateContent)
}

/** Oldest first. Each tells its whole amount. */
async function loadLinkedReceiptsForSalesOrderShare(
  read: PrintRead,
  { tenantId, shopId, billNo }: SharedSale,
): Promise<readonly ReceiptPrintOptions[]> {
  const { database } = read
  const { settling } = await readSettlingReceipts({ database, tenantId, shopId, billNo })
  const prepared: ReceiptPrintOptions[] = []
  // Receipts are prepared one after another, each awaited before the next begins. If one fails,
  // the whole preparation fails.
  for (const { receipt } of settling) prepared.push(await receiptDetailPrintPrepare(read, receipt))
  // Sorts the array built here, so changing it in place touches nobody else's. Receipts with the
  // same time keep the order in which they were read.
  return prepared.sort((a, b) => a.billDate.getTime() - b.billDate.getTime())
}

function buildSalesOrderShareCommands(
  context: PrintContext,
  order: SalesOrderPrintOptions,
  receipts: readonly ReceiptPrintOptions[],
  templateContent: TemplateContent | undefined,
): readonly PrintCommand[] {
  // The sale has to be the first entry, since appendShareCommands puts a separator before each of
  // the others. All documents get the same context and template content.
  return appendShareCommands([
    salesOrderFormatter(context, order, templateContent),
    ...receipts.map((receipt) => receiptFormatter(context, receipt, templateContent)),
  ])
}

/**
 * Put between two documents only, so neither the start nor the end of the slip has a loose line.
 */
const BETWEEN_DOCUMENTS: readonly PrintCommand[] = [
  { type: 'feed', lines: 2 },
  { type: 'line', char: '=' },
  { type: 'feed', lines: 1 },
]

function appendShareCommands(
  documents: readonly (readonly PrintCommand[])[],
): readonly PrintCommand[] {
  // Joins everything into one flat list. A sale with two receipts gets the separator twice, six
  // commands in all; a sale without receipts comes out just as its formatter made it.
  return documents.flatMap((commands, index) =>
    index === 0 ? commands : [...BETWEEN_DOCUMENTS, ...commands],
  )
}
