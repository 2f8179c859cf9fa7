/** What a list of documents asks for. Screens build it; the page reader and the timeline answer it. */

import { businessEffectSources } from '@corvane/shared/ledger'
import type { DocumentHeaderTable } from '@corvane/shared/sync'
import type { TableName } from '../../database/schema/tables'
import { SETTLING_TABLES } from './openAmounts'

export type DocumentListTable = DocumentHeaderTable | 'receipts' | 'payments' | 'expenses'

export interface DocumentListQuery<Table extends DocumentListTable = DocumentListTable> {
  readonly table: Table
  readonly tenantId: string
  /** For documents, which keep a header row of each version. */
  readonly latestOnly: boolean
  /** The business date: it orders the list and has the range. */
  readonly dateColumn: string
  readonly shopId?: string | undefined
  /** How far they are settled, of documents that somebody pays for. */
  readonly settled?: string | undefined
  readonly equals: readonly ColumnValue[]
  /** One of them is enough. */
  readonly orEquals: readonly ColumnValue[]
  readonly comparisons: readonly ColumnComparison[]
  /** Both ends included. */
  readonly dateRange: { readonly startMs?: number | undefined; readonly endMs?: number | undefined }
  readonly excludeVoided?: boolean | undefined
  readonly keyword?: DocumentListKeyword | undefined
  /** Documents with a line of this product. */
  readonly productFilter?: DocumentListProductFilter | undefined
}

export interface ColumnValue {
  readonly column: string
  readonly value: string | number
}

export interface ColumnComparison extends ColumnValue {
  readonly op: '=' | '>' | '<' | '>=' | '<='
}

/** Found in a column of the document, in the code of goods on it, or in the name of its partner. */
export interface DocumentListKeyword {
  /** Trimmed and not empty. */
  readonly text: string
  readonly textColumns: readonly string[]
  /** What is stored for labels that hold the text. */
  readonly labelled?: readonly ColumnValue[] | undefined
  readonly detailTables: readonly DocumentDetailSource[]
  readonly partnerMasterEntity?: PartnerTable | undefined
  readonly partnerIdField?: string | undefined
  readonly partnerNameField?: string | undefined
}

export interface DocumentListProductFilter {
  readonly productBusinessId: string
  readonly detailTables: readonly DocumentDetailSource[]
}

export interface DocumentDetailSource {
  readonly table: DocumentDetailTable
  /** Only the lines of the list's shop count. */
  readonly shopScoped: boolean
}

export type DocumentDetailTable = Extract<TableName, `${string}_details`>
export type PartnerTable = 'customers' | 'suppliers'

/** A list shows changes of these tables at once. */
export function documentListDependencyTables({
  table,
  excludeVoided,
  keyword,
  productFilter,
  settled,
}: DocumentListQuery): readonly string[] {
  const details = [...(keyword?.detailTables ?? []), ...(productFilter?.detailTables ?? [])]
  const tables = [
    table,
    ...(excludeVoided ? businessEffectSources(table).map((source) => source.table) : []),
    ...(settled ? SETTLING_TABLES : []),
    ...details.map((detail) => detail.table),
    ...(keyword?.partnerMasterEntity ? [keyword.partnerMasterEntity] : []),
  ]
  return [...new Set(tables)]
}
