/** A customer's statement as it goes to the server, no longer than that takes. */

import {
  buildCustomerStatementSnapshotFromSummary,
  type CustomerStatementSnapshot,
  summarizePartnerStatementItems,
} from '@corvane/shared/ledger'
import { STATEMENT_LIMITS } from '@corvane/shared/records'
import type { PartnerStatement } from '../data/statement'
import type { StatementLine } from './statementLines'

export function buildSharedStatement(
  { period, items }: PartnerStatement,
  meta: CustomerStatementSnapshot['meta'],
  linesByBillNo: ReadonlyMap<string, readonly StatementLine[]>,
): CustomerStatementSnapshot {
  const { eventTypeBreakdown } = summarizePartnerStatementItems(items)
  const summary = { ...period, eventTypeBreakdown, periodItems: items }
  const snapshot = buildCustomerStatementSnapshotFromSummary({ summary, meta })
  const { documents, lines, links, text } = STATEMENT_LIMITS
  return {
    ...snapshot,
    documents: snapshot.documents.slice(0, documents).map((document) => ({
      ...document,
      description: document.description.slice(0, text),
      remark: document.remark?.slice(0, text),
      lines: linesByBillNo.get(document.eventNo)?.slice(0, lines),
      linkedDocuments: document.linkedDocuments?.slice(0, links),
    })),
  }
}
