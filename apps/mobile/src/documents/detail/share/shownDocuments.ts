/** The slips of documents that say what their pages say: nothing more has to be read for them. */

import {
  buildProductPrimaryDisplay,
  formatVisibleSkuSpecText,
  type PackFields,
} from '@corvane/shared/catalog'
import { isDocumentTerminalCancelled } from '@corvane/shared/ledger'
import type { SpecAxisLabels } from '@corvane/shared/records'
import type { FramedDocument } from '../../../printing/formatters/frame'
import type { StockPrintLine } from '../../../printing/formatters/stock'

/**
 * `status` and `cancelledAt` aren't printed themselves; they are there to tell whether the
 * document is voided.
 */
export interface ShownHeader {
  readonly billNo: string
  readonly billDate: Date
  readonly remark: string | null
  readonly status?: string | null | undefined
  readonly cancelledAt: Date | null
}

export interface ShownStockLine extends PackFields {
  readonly productCode: string
  readonly sku: string
  readonly colorName: string
  readonly sizeName: string
}

/**
 * The whole document goes into the check for a voided one, so a caller has to pass its current
 * status and cancellation time. An empty or null remark becomes undefined.
 */
export function headerToPrint(document: ShownHeader): FramedDocument {
  const { billNo, billDate, remark } = document
  const isVoided = isDocumentTerminalCancelled(document)
  return { billNo, billDate, isVoided, remark: remark || undefined }
}

/**
 * The code is built from the whole line, the spec from colour and size under the given labels. The
 * pack fields pass through unchanged, and quantities aren't part of the result.
 */
export function stockLineToPrint(line: ShownStockLine, labels: SpecAxisLabels): StockPrintLine {
  const { colorName, sizeName, isPackPrice, packRatio, packUnitName } = line
  return {
    code: buildProductPrimaryDisplay(line),
    spec: formatVisibleSkuSpecText({ colorName, sizeName }, { labels }),
    isPackPrice,
    packRatio,
    packUnitName,
  }
}
