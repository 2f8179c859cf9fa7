/**
 * Which stored rows are still in force. Voiding deletes nothing: it adds rows that undo others, so
 * a reader asks what further rows it needs to judge its own (the evidence), then judges them.
 */

import { getDocumentVoidedRule, getReversedFlowVoidedRule } from '../../sync/tables/tableSets'
import {
  buildReverseFlowBillNo,
  normalizePaymentSourceBillNo,
  normalizeReceiptSourceBillNo,
  paymentBillNoAliases,
  type ReverseNumberRule,
  receiptBillNoAliases,
} from '../financeBillNos'
import { type CancellableHeader, isDocumentTerminalCancelled } from '../referenceTypes'
import {
  businessEffectSources,
  type EffectSource,
  getVoidedEffectRule,
  referenceFamilyOf,
} from './effectRules'
import { isFinancialReverseSideEffectTable } from './financialReverse'

type Text = string | null | undefined

/**
 * One shape serves all the ledger tables, so its own fields may be absent, and a missing value
 * counts as empty when keys are built.
 */
export interface LedgerRow extends CancellableHeader {
  readonly isDeleted?: boolean | null | undefined
  readonly tenantId?: Text
  readonly shopId?: Text
  readonly skuBusinessId?: Text
  readonly partnerType?: Text
  readonly partnerId?: Text
  readonly billNo?: Text
  readonly referenceNo?: Text
  readonly referenceType?: Text
}

/**
 * The values are matched against the field in the table. latestOnly asks for current versions
 * alone, which matters where a later version of a header carries the cancellation.
 */
export interface ValidityEvidenceRequest {
  readonly table: string
  readonly field: 'bill_no' | 'reference_no'
  readonly latestOnly: boolean
  readonly values: readonly string[]
}

export interface BusinessValidity {
  readonly rowsByTable: Readonly<Record<string, readonly LedgerRow[]>>
}

/**
 * Gathers two kinds of evidence: markers or reverse records in the table itself, and the records
 * that void the documents the rows may have come from. projectEffectiveRows looks for the answers
 * under the same table names, so these requests have to be made and read first.
 */
export function businessValidityEvidenceRequests(
  table: string,
  rows: readonly LedgerRow[],
): readonly ValidityEvidenceRequest[] {
  // Rows without a reference number can't be traced to a document, so they ask for none.
  const references = rows.flatMap(({ referenceNo, referenceType }) =>
    referenceNo ? [{ referenceNo, family: referenceFamilyOf(referenceType) }] : [],
  )
  const requests = [
    ownTableRequest(table, rows),
    ...businessEffectSources(table).map((source) => sourceRequest(source, references)),
  ]
  return requests.filter(({ values }) => values.length > 0)
}

/**
 * Returns a subset of the given rows in their order; evidence helps to judge but is not returned.
 * One failed test is enough to drop a row.
 */
export function projectEffectiveRows<Row extends LedgerRow>(given: {
  readonly table: string
  readonly rows: readonly Row[]
  readonly validity: BusinessValidity
}): readonly Row[] {
  const { table, rows, validity } = given
  // Markers may be on the page as well as in the evidence, so both go into the pool. A row that is
  // in both does no harm, as the tests reduce the pool to sets of keys. Deleted rows are left out
  // first, so a deleted marker voids nothing.
  const pool = [...(validity.rowsByTable[table] ?? []), ...rows].filter(isLive)
  const isHeader = getDocumentVoidedRule(table)?.kind === 'cancelledStatus'
  const isReversed = reversalTest(table, pool)
  const isPaired = markerTest(table, pool)
  const isSourceVoided = voidedSourceTest(table, validity)
  return rows.filter(
    (row) =>
      isLive(row) &&
      !(isHeader && isDocumentTerminalCancelled(row)) &&
      !isReversed(row) &&
      !isPaired(row) &&
      !isSourceVoided(row),
  )
}

/** Flows point at receipts and payments under any of their numbers; this makes them one. */
export function normalizeEffectReferenceNo(table: string, referenceNo: Text): string {
  // Outside the two partner flow tables the number is left exactly as it is.
  if (!referenceNo || !isFinancialReverseSideEffectTable(table)) return referenceNo ?? ''
  return normalizePaymentSourceBillNo(normalizeReceiptSourceBillNo(referenceNo))
}

export function isCancellationMarkerRow(table: string, row: LedgerRow): boolean {
  const rule = getVoidedEffectRule(table)
  if (rule?.kind !== 'effectPair' || !row.referenceType) return false
  return rule.cancellationReferenceTypes.has(row.referenceType)
}

/** A marker cancels every effect that has its key. */
export function effectGroupKeyOf(table: string, row: LedgerRow): string {
  // Goods are told apart by shop and SKU, flows by partner. With tenant t, shop s, SKU a and
  // number SO-1, a sale and a sales_cancellation both give t|s|a|SO-1|sales, which is how a marker
  // finds its effect.
  const place =
    table === 'stock_movements' ? [row.shopId, row.skuBusinessId] : [row.partnerType, row.partnerId]
  const event = [
    normalizeEffectReferenceNo(table, row.referenceNo),
    referenceFamilyOf(row.referenceType),
  ]
  return [row.tenantId, ...place, ...event].map((part) => part ?? '').join('|')
}

/** The numbers that the record voided by a reverse record may have. */
export function reverseFlowOriginalBillNoCandidates(
  rule: ReverseNumberRule,
  reverseBillNo: string,
): readonly string[] {
  const { reversePrefix, sourcePrefixes } = rule
  if (!reverseBillNo.startsWith(reversePrefix)) return []
  const source = reverseBillNo.slice(reversePrefix.length)
  // The reverse prefix may itself be among the source prefixes; it is left out so that it is not
  // put back in front of the number.
  const prefixes = sourcePrefixes.filter((prefix) => prefix !== reversePrefix)
  // The candidates are turned into reverse numbers again, and one that doesn't lead back to the
  // given number is dropped.
  return [source, ...prefixes.map((prefix) => prefix + source)].filter(
    (billNo) => buildReverseFlowBillNo(rule, billNo) === reverseBillNo,
  )
}

/**
 * Tables with reverse records are asked by the reverse number computed from each bill number, the
 * others by reference number. A table without a rule yields no values, and its request is then
 * filtered out by the caller.
 */
function ownTableRequest(table: string, rows: readonly LedgerRow[]): ValidityEvidenceRequest {
  const rule = getVoidedEffectRule(table)
  if (rule?.kind === 'reversedFlow') {
    const reverseNos = textsOf(rows, (row) => row.billNo).map((billNo) =>
      buildReverseFlowBillNo(rule, billNo),
    )
    return { table, field: 'bill_no', latestOnly: false, values: distinct(reverseNos) }
  }
  const referenceNos = rule ? textsOf(rows, (row) => row.referenceNo) : []
  const values = referenceNos.flatMap((referenceNo) => referenceAliases(table, referenceNo))
  return { table, field: 'reference_no', latestOnly: false, values: distinct(values) }
}

/**
 * A marker may name the same receipt or payment under another number, so the number as written is
 * asked for along with its aliases.
 */
function referenceAliases(table: string, referenceNo: string): readonly string[] {
  if (!isFinancialReverseSideEffectTable(table)) return [referenceNo]
  const source = normalizeEffectReferenceNo(table, referenceNo)
  // Nothing here tells whether the number is a receipt's or a payment's, so the aliases of both
  // are listed; distinct removes repeats later.
  return [referenceNo, ...receiptBillNoAliases(source), ...paymentBillNoAliases(source)]
}

interface Reference {
  readonly referenceNo: string
  readonly family: string
}

function sourceRequest(
  source: EffectSource,
  references: readonly Reference[],
): ValidityEvidenceRequest {
  const values = references
    .filter(({ family }) => source.families.includes(family))
    .map(({ referenceNo }) => voidingBillNo(source.table, referenceNo))
  // A header's state is in its latest version, while a reverse record is a record of its own.
  const latestOnly = getReversedFlowVoidedRule(source.table) === undefined
  return { table: source.table, field: 'bill_no', latestOnly, values: distinct(values) }
}

/** The record that proves a document void: a reverse record, or the document's own cancelled header. */
function voidingBillNo(table: string, billNo: string): string {
  const rule = getReversedFlowVoidedRule(table)
  return rule ? buildReverseFlowBillNo(rule, billNo) : billNo
}

type RowTest = (row: LedgerRow) => boolean
const never: RowTest = () => false

/**
 * Keeps the reverse records by tenant and number; a row is undone when the reverse number built
 * from its own is among them. The reverse record fails the test as well, so neither side of the
 * pair counts.
 */
function reversalTest(table: string, pool: readonly LedgerRow[]): RowTest {
  const rule = getReversedFlowVoidedRule(table)
  if (!rule) return never
  const isReverseRecord: RowTest = (row) => row.billNo?.startsWith(rule.reversePrefix) ?? false
  const reverseRecords = new Set(
    pool.filter(isReverseRecord).map((row) => documentKey(row, row.billNo)),
  )
  return (row) =>
    isReverseRecord(row) ||
    (!!row.billNo && reverseRecords.has(documentKey(row, buildReverseFlowBillNo(rule, row.billNo))))
}

function markerTest(table: string, pool: readonly LedgerRow[]): RowTest {
  const isMarker: RowTest = (row) => isCancellationMarkerRow(table, row)
  const cancelled = new Set(pool.filter(isMarker).map((row) => effectGroupKeyOf(table, row)))
  // Spares building a key for each row when there are no markers.
  if (cancelled.size === 0) return never
  // An effect without a reference number stays, since its key could match other rows that have
  // none.
  return (row) =>
    isMarker(row) || (!!row.referenceNo && cancelled.has(effectGroupKeyOf(table, row)))
}

/**
 * Drops effects whose document is known to be void even if no marker reached this table. Sources
 * without voided documents in the evidence are removed once, before any row is tested.
 */
function voidedSourceTest(table: string, validity: BusinessValidity): RowTest {
  const sources = businessEffectSources(table)
    .map((source) => ({ ...source, voided: voidedDocuments(source.table, validity) }))
    .filter(({ voided }) => voided.size > 0)
  return (row) => {
    const { referenceNo } = row
    if (!referenceNo || sources.length === 0) return false
    const family = referenceFamilyOf(row.referenceType)
    // One and the same source must pass all three: the family, the side of a deposit, and a
    // voiding record of the row's tenant.
    return sources.some(
      (source) =>
        source.families.includes(family) &&
        canComeFrom(source.table, table, row) &&
        source.voided.has(documentKey(row, voidingBillNo(source.table, referenceNo))),
    )
  }
}

/**
 * Where a table works by reverse records, the keys are those of the reverse records, not of what
 * they void: the caller looks up RCT-CAN-REC-1, not REC-1.
 */
function voidedDocuments(table: string, validity: BusinessValidity): ReadonlySet<string> {
  const rule = getReversedFlowVoidedRule(table)
  const isVoided: RowTest = rule
    ? (row) => row.billNo?.startsWith(rule.reversePrefix) ?? false
    : isDocumentTerminalCancelled
  const rows = (validity.rowsByTable[table] ?? []).filter((row) => isLive(row) && isVoided(row))
  return new Set(rows.map((row) => documentKey(row, row.billNo)))
}

/** Customers' deposits come with receipts, suppliers' with payments, and both are called deposits. */
function canComeFrom(sourceTable: string, table: string, row: LedgerRow): boolean {
  if (table !== 'partner_wallet_flows') return true
  // A wallet row without a partner type matches no source, so it can't be voided this way.
  return row.partnerType === (sourceTable === 'receipts' ? 'customer' : 'supplier')
}

function isLive(row: LedgerRow): boolean {
  return !row.isDeleted
}

/**
 * Two tenants may have the same bill number, so a number counts together with its tenant.
 */
function documentKey(row: LedgerRow, billNo: Text): string {
  return `${row.tenantId ?? ''}|${billNo ?? ''}`
}

/**
 * Null, missing and empty texts are dropped, so that no request is made for an empty number.
 */
function textsOf(rows: readonly LedgerRow[], read: (row: LedgerRow) => Text): readonly string[] {
  return rows.map(read).filter((text): text is string => !!text)
}

function distinct(values: readonly string[]): readonly string[] {
  return [...new Set(values)]
}
