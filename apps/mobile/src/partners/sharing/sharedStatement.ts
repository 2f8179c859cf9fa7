/** A customer's statement as it goes to the server, no longer than that takes. */

import {
  buildCustomerStatementSnapshotFromSummary,
  type CustomerStatementSnapshot,
  summarizePartnerStatementItems,
} from '@corvane/shared/ledger'
import { STATEMENT_LIMITS } from '@corvane/shared/records'
import type { PartnerStatement } from '../data/statement'
import type { StatementLine } from './statementLines'

/**
 * Lets the shared builder make the snapshot first, then cuts each document's texts, lines and
 * links to the limits. Sums are made from the full items before any cutting, so they still cover
 * lines that are left out.
 */
export function buildSharedStatement(
  { period, items }: PartnerStatement,
  meta: CustomerStatementSnapshot['meta'],
  linesByBillNo: ReadonlyMap<string, readonly StatementLine[]>,
): CustomerStatementSnapshot {
  const { eventTypeBreakdown } = summarizePartnerStatementItems(items)
  const summary = { ...period, eventTypeBreakdown, periodItems: items }
  const snapshot = buildCustomerStatementSnapshotFromSummary({ summary, meta })
  const { links, text } = STATEMENT_LIMITS
  return {
    ...snapshot,
    documents: snapshot.documents.map((document) => {
      // A document without goods, such as a payment, has no entry in the map and gets an empty
      // list.
      const lines = linesByBillNo.get(document.eventNo) ?? []
      return {
        ...document,
        description: `${document.description}${describeOmitted(lines)}`.slice(0, text),
        remark: document.remark?.slice(0, text),
        lines: lines.slice(0, STATEMENT_LIMITS.lines).map(shortenNames),
        linkedDocuments: document.linkedDocuments?.slice(0, links),
      }
    }),
  }
}

/**
 * Needs the full list, before it is cut: 204 lines with a limit of 200 give 4, and 200 or fewer
 * add nothing.
 */
function describeOmitted({ length }: readonly StatementLine[]): string {
  const omitted = length - STATEMENT_LIMITS.lines
  return omitted > 0 ? `（另有 ${omitted} 行商品未列出）` : ''
}

/**
 * A name that is missing stays undefined.
 */
function shortenNames({ colorName, sizeName, ...line }: StatementLine): StatementLine {
  const { name } = STATEMENT_LIMITS
  return { ...line, colorName: colorName?.slice(0, name), sizeName: sizeName?.slice(0, name) }
}
