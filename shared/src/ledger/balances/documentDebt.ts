/** What a customer owed before a document and owes after it, as its printed slip says. */

import { safeAdd, safeSubtract } from '../../money/cents'
import { DOCUMENT_CANCEL_SIDE_EFFECT_REFERENCE_TYPES } from '../../sync/tables/tableSets'
import { projectEffectiveRows } from '../effects/effectiveRows'
import { REFERENCE_FAMILY_ALIASES, referenceFamilyOf } from '../effects/effectRules'
import { REFERENCE_TYPES } from '../enums'
import { normalizeReceiptSourceBillNo, tryBuildReceiptBillNo } from '../financeBillNos'
import { isCancellationReferenceType } from '../referenceTypes'
import {
  type RowNumber,
  type RowTime,
  toDebtSnapshotDate,
  toDebtSnapshotNumber,
} from '../rowValues'
import { getOrderUnpaid } from './orderTotals'
import {
  calculateBalanceFromFlows,
  calculateRestatedPartnerBalance,
  type DatedPartnerFlow,
} from './partnerBalance'

export interface EmbeddedFinancialSourceRule {
  readonly financialTable: string
  readonly sourceTable: string
  readonly referenceTypes: readonly string[]
}

/** Which documents take money at the counter, and the types their receipts and payments carry. */
export const EMBEDDED_FINANCIAL_SOURCE_RULES: readonly EmbeddedFinancialSourceRule[] = [
  'receipts',
  'payments',
].flatMap(sourceRulesOf)

export function embeddedFinancialSourceTable(
  financialTable: string,
  referenceType?: string | null | undefined,
): string | undefined {
  return EMBEDDED_FINANCIAL_SOURCE_RULES.find(
    (rule) =>
      rule.financialTable === financialTable && rule.referenceTypes.includes(referenceType ?? ''),
  )?.sourceTable
}

export type EmbeddedReceiptSourceTable = 'sales_orders' | 'sales_exchanges'

/** Money given back prints as a slip of its own, though it was recorded with a document. */
export function embeddedReceiptSourceTable(
  amount: number,
  referenceType?: string | null | undefined,
): EmbeddedReceiptSourceTable | undefined {
  if (amount <= 0 || isCancellationReferenceType(referenceType)) return undefined
  const table = embeddedFinancialSourceTable('receipts', referenceType)
  return table === 'sales_orders' || table === 'sales_exchanges' ? table : undefined
}

export interface EmbeddedReceipt {
  readonly referenceNo?: string | null | undefined
  readonly customerId?: string | null | undefined
  readonly shopId: string
}

export interface DocumentEventRow {
  readonly eventType: string
  readonly isDeleted?: boolean | null | undefined
  readonly shopId: string
  readonly customerId?: string | null | undefined
  readonly billDate: RowTime
  readonly createdAt?: RowTime
  readonly finalAmount?: RowNumber
  readonly netAmount?: RowNumber
  readonly paidAmount?: RowNumber
}

export interface EmbeddedReceiptSource {
  readonly documentType: 'sales_order' | 'sales_exchange'
  readonly billNo: string
  readonly opening?: {
    readonly billDate: string
    readonly amount: number
    readonly balance: number
  }
}

interface DebtRequestBase {
  readonly billNo: string
  /** Stands in for the time of the document's own flow when there is none. */
  readonly fallbackCutoff?: Date | null | undefined
}
export type DocumentDebtRequest =
  | (DebtRequestBase & { readonly kind: 'sales_order'; readonly openingUnpaid: number })
  | (DebtRequestBase & { readonly kind: 'receipt'; readonly amount: number })
  | (DebtRequestBase & {
      readonly kind: 'sales_exchange'
      readonly netAmount: number
      readonly paidAmount: number
    })

export interface DocumentDebt {
  readonly previousDebt: number
  readonly totalDebt: number
  /** What the document itself adds. */
  readonly currentBalance?: number
}

/** The document's figures as it was written: later settlements don't change what its slip said. */
export function buildEmbeddedReceiptOpening(
  sourceTable: EmbeddedReceiptSourceTable,
  receipt: EmbeddedReceipt,
  events: readonly DocumentEventRow[],
): { readonly source: EmbeddedReceiptSource; readonly debtRequest?: DocumentDebtRequest } {
  const isOrder = sourceTable === 'sales_orders'
  const billNo = receipt.referenceNo ?? ''
  const source = { documentType: isOrder ? 'sales_order' : 'sales_exchange', billNo } as const
  const created = billNo && receipt.customerId ? findCreation(events, receipt) : undefined
  const billDate = toDebtSnapshotDate(created?.billDate)
  if (!created || !billDate) return { source }

  const amount = toDebtSnapshotNumber(isOrder ? created.finalAmount : created.netAmount)
  const paidAmount = toDebtSnapshotNumber(created.paidAmount)
  const balance = getOrderUnpaid({ finalAmount: amount, paidAmount })
  const fallbackCutoff = toDebtSnapshotDate(created.createdAt) ?? billDate
  return {
    source: { ...source, opening: { billDate: billDate.toISOString(), amount, balance } },
    debtRequest: isOrder
      ? { kind: 'sales_order', billNo, fallbackCutoff, openingUnpaid: balance }
      : { kind: 'sales_exchange', billNo, fallbackCutoff, netAmount: amount, paidAmount },
  }
}

export interface DocumentDebtOptions {
  /** The document's flows were written at different times; the earliest is taken. */
  readonly onDuplicate?: (flows: readonly DatedPartnerFlow[]) => void
  readonly onMissing?: () => void
}

export interface OwedFlow extends DatedPartnerFlow {
  /** Earlier than it was written, if it is of a sale that took the place of a voided one. */
  readonly owedSince?: RowTime
}

/** Reads flows with what `calculateDocumentDebt` asks of them, from SQLite and from PostgreSQL. */
export function owedFlowsSql(condition: string): string {
  return `SELECT amount, occurred_at AS "occurredAt", reference_type AS "referenceType",
      reference_no AS "referenceNo", (
        WITH RECURSIVE written (day, original_id) AS (
          SELECT flow.occurred_at, original_order_id FROM sales_orders
          WHERE tenant_id = flow.tenant_id AND bill_no = flow.reference_no
          UNION SELECT original.bill_date, original.original_order_id
          FROM written JOIN sales_orders original
            ON original.id = written.original_id AND original.tenant_id = flow.tenant_id
        ) SELECT MIN(day) FROM written
      ) AS "owedSince"
    FROM partner_ar_flows flow WHERE NOT is_deleted AND ${condition}`
}

/**
 * The flows are all that the customer has in one shop. What was voided, even after the document, was never owed, and
 * what was written in its place was owed all along: she settles by what her slip says.
 */
export function calculateDocumentDebt(
  flows: readonly OwedFlow[],
  request: DocumentDebtRequest,
  options: DocumentDebtOptions = {},
): DocumentDebt {
  const table = 'partner_ar_flows'
  const inForce = projectEffectiveRows({ table, rows: flows, validity: { rowsByTable: {} } })
  const written = inForce.filter((flow) => isOwnFlow(flow, request))
  const anchor = findAnchor(written, options.onDuplicate)
  if (!anchor) options.onMissing?.()
  const before = toDebtSnapshotDate(anchor?.occurredAt) ?? request.fallbackCutoff
  const others = inForce
    .filter((flow) => !isOwnFlow(flow, request))
    .map((flow) => ({ ...flow, occurredAt: flow.owedSince ?? flow.occurredAt }))
  const debtBefore = calculateRestatedPartnerBalance(others, 'customer', { before })

  if (request.kind === 'receipt') {
    const previousDebt = safeAdd(debtBefore, debtOfRefundedDocument(written, request))
    return { previousDebt, totalDebt: safeSubtract(previousDebt, request.amount) }
  }
  const added =
    request.kind === 'sales_order'
      ? request.openingUnpaid
      : getOrderUnpaid({ finalAmount: request.netAmount, paidAmount: request.paidAmount })
  const totalDebt = safeAdd(debtBefore, added)
  return request.kind === 'sales_order'
    ? { previousDebt: debtBefore, totalDebt }
    : { previousDebt: debtBefore, currentBalance: added, totalDebt }
}

const OWN_FAMILIES = {
  sales_order: ['sales'],
  sales_exchange: ['sales_exchange_in', 'sales_exchange_out'],
} as const

function isOwnFlow(flow: DatedPartnerFlow, request: DocumentDebtRequest): boolean {
  const referenceNo = flow.referenceNo ?? ''
  if (request.kind === 'receipt') {
    const source = normalizeReceiptSourceBillNo(request.billNo)
    return normalizeReceiptSourceBillNo(referenceNo) === source
  }
  const families: readonly string[] = OWN_FAMILIES[request.kind]
  return referenceNo === request.billNo && families.includes(referenceFamilyOf(flow.referenceType))
}

function findAnchor(
  flows: readonly DatedPartnerFlow[],
  onDuplicate: DocumentDebtOptions['onDuplicate'],
): DatedPartnerFlow | undefined {
  const times = flows.map((flow) => toDebtSnapshotDate(flow.occurredAt)?.getTime() ?? Infinity)
  if (new Set(times).size > 1) onDuplicate?.(flows)
  return flows[times.indexOf(Math.min(...times))]
}

/**
 * The refund of an exchange is written together with the goods that came back for it. Those
 * lowered the debt first, or the slip would show the refund as owed.
 */
function debtOfRefundedDocument(
  written: readonly DatedPartnerFlow[],
  receipt: { readonly billNo: string; readonly amount: number },
): number {
  const documentBillNo = normalizeReceiptSourceBillNo(receipt.billNo)
  if (!tryBuildReceiptBillNo(documentBillNo) || written.length === 0) return 0
  return safeAdd(calculateBalanceFromFlows(written), receipt.amount)
}

function findCreation(
  events: readonly DocumentEventRow[],
  receipt: EmbeddedReceipt,
): DocumentEventRow | undefined {
  return events.find(
    (event) =>
      event.eventType === 'created' &&
      !event.isDeleted &&
      event.shopId === receipt.shopId &&
      event.customerId === receipt.customerId,
  )
}

function sourceRulesOf(financialTable: string): readonly EmbeddedFinancialSourceRule[] {
  return Object.entries(DOCUMENT_CANCEL_SIDE_EFFECT_REFERENCE_TYPES).flatMap(
    ([sourceTable, effects]) => {
      const cancellations = effects[financialTable]
      if (!cancellations) return []
      const families = new Set(cancellations.map(referenceFamilyOf))
      const known = [
        ...Object.values(REFERENCE_TYPES),
        ...Object.keys(REFERENCE_FAMILY_ALIASES),
        ...cancellations,
      ].filter((type) => families.has(referenceFamilyOf(type)))
      return [
        { financialTable, sourceTable, referenceTypes: [...new Set([...families, ...known])] },
      ]
    },
  )
}
