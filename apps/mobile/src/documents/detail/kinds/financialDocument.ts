/** Receipts, payments and expenses. Voiding one adds a second record, so each is read together with that. */

import { buildReverseFlowBillNo, MONEY_NUMBERS } from '@corvane/shared/ledger'
import { getReversedFlowVoidedRule } from '@corvane/shared/sync'
import { type Database, Q } from '@nozbe/watermelondb'
import { map, type Observable, of, switchMap } from 'rxjs'
import { observeRows } from '../../../database/objectLayer/liveQueries'
import { liveByTenant } from '../../../database/queries/liveRows'
import type { RecordOf } from '../../../database/recordClass'
import { FINANCIAL_TABLES, type FinancialType } from './financialAmount'

/**
 * One shape for three tables. Fields that a table doesn't have are null, so readers needn't know
 * which table the record came from.
 */
export interface FinancialDocument {
  readonly id: string
  readonly shopId: string
  readonly billNo: string
  readonly date: Date
  readonly amount: number
  readonly paymentMethod: string
  /** Who paid or was paid; an expense knows only a name. */
  readonly partnerId: string | null
  readonly partnerName: string | null
  readonly remark: string | null
  readonly createdBy: string | null
  /** What the money was for. */
  readonly expenseType: string | null
  readonly referenceType: string | null
  readonly referenceNo: string | null
  readonly cancelledAt: Date | null
  readonly cancelledReason: string | null
}

/** The route gives a record as JSON where it has no number. */
export type FinancialDocumentName = { readonly billNo: string } | { readonly document: string }

type MoneyRecord = RecordOf<(typeof FINANCIAL_TABLES)[FinancialType]>

/** Also finds a document by the number of the record that voids it. */
export function observeFinancialDocument(
  database: Database,
  tenantId: string,
  type: FinancialType,
  name: FinancialDocumentName,
): Observable<FinancialDocument | undefined> {
  // One query covers both numbers, so the money and its reversal come in the same emission. They
  // are told apart by number, not by their order in the result.
  const byNumber = (billNo: string) => {
    const [number, reversalNumber] = numbersOf(type, billNo)
    const numbers = Q.where('bill_no', Q.oneOf([number, reversalNumber]))
    return observeRecords(database, tenantId, type, numbers).pipe(
      map((records) => {
        const money = records.find((record) => record.billNo === number)
        const reversal = records.find((record) => record.billNo === reversalNumber)
        // A reversal without its original gives undefined: the reversal is never shown as a
        // document itself.
        return money && toDocument(money, reversal)
      }),
    )
  }
  if ('billNo' in name) return byNumber(name.billNo)
  // The id leads to the record first. If that has a number, the search goes on by number, since
  // the id alone wouldn't bring the reversal along.
  return observeRecords(database, tenantId, type, Q.where('id', readId(name.document))).pipe(
    switchMap(([money]) => {
      if (money?.billNo) return byNumber(money.billNo)
      // Without a number there is nothing to pair, so the record counts as not cancelled. An id
      // that finds no row gives undefined.
      return of(money && toDocument(money, undefined))
    }),
  )
}

function observeRecords(
  database: Database,
  tenantId: string,
  type: FinancialType,
  clause: Q.Clause,
): Observable<readonly MoneyRecord[]> {
  return observeRows([liveByTenant(database, FINANCIAL_TABLES[type], tenantId, clause)])
}

/**
 * Answers the document's own number first and its reversal's second. Callers take the pair apart
 * by position.
 */
function numbersOf(type: FinancialType, billNo: string): readonly [string, string] {
  if (type !== 'expense') {
    const { numberOf } = MONEY_NUMBERS[FINANCIAL_TABLES[type]]
    return [numberOf(billNo), numberOf(billNo, 'cancel')]
  }
  const rule = getReversedFlowVoidedRule('expenses')
  if (!rule) return [billNo, billNo]
  const { reversePrefix } = rule
  // Cutting the prefix off makes both numbers lead to the same pair. If the prefix were `X-`, then
  // `X-E1` and `E1` would both give `E1` as the first number.
  const number = billNo.startsWith(reversePrefix) ? billNo.slice(reversePrefix.length) : billNo
  return [number, buildReverseFlowBillNo(rule, number)]
}

/**
 * The original supplies all the content; the reversal adds just the date and the reason of the
 * cancellation.
 */
function toDocument(money: MoneyRecord, reversal: MoneyRecord | undefined): FinancialDocument {
  const { id, shopId, billNo, amount, paymentMethod } = money
  return {
    id,
    shopId,
    billNo,
    amount,
    paymentMethod,
    ...ownFieldsOf(money),
    cancelledAt: reversal ? ownFieldsOf(reversal).date : null,
    cancelledReason: reversal ? reasonOf(reversal, money) : null,
  }
}

/** Voided without a reason, an expense hands its own remark on. */
function reasonOf(reversal: MoneyRecord, money: MoneyRecord): string | null {
  const { remark } = ownFieldsOf(reversal)
  // Equal remarks count as no reason, so a reason worded exactly like the original remark comes
  // out as null too. With "taxi" on both the result is null; with "entered twice" on the reversal
  // it is that text.
  return remark === ownFieldsOf(money).remark ? null : remark
}

/**
 * Brings the differing column names of the tables to common ones. The test for `expenseType` must
 * come first, as what follows reads columns that expenses lack; `supplierId` then separates
 * payments from receipts.
 */
function ownFieldsOf(money: MoneyRecord) {
  if ('expenseType' in money) {
    const { expenseDate: date, expenseType, payee: partnerName, description: remark } = money
    const unknown = { partnerId: null, createdBy: null, referenceType: null, referenceNo: null }
    return { date, expenseType, partnerName, remark, ...unknown }
  }
  const { remark, createdBy, referenceType, referenceNo } = money
  const common = { remark, createdBy, referenceType, referenceNo, expenseType: null }
  if ('supplierId' in money) {
    const { paymentDate: date, supplierId: partnerId, supplierName: partnerName } = money
    return { ...common, date, partnerId, partnerName }
  }
  const { receiptDate: date, customerId: partnerId, customerName: partnerName } = money
  return { ...common, date, partnerId, partnerName }
}

/** Only the id counts: what is stored is newer than the route. */
function readId(document: string): string {
  try {
    const record: unknown = JSON.parse(document)
    // `null` is valid JSON and has the type "object", hence its own check before `in`.
    // `{"id":"a1"}` gives `a1`; a numeric id, a bare string or broken JSON gives an empty id
    // instead of an exception.
    const id = typeof record === 'object' && record !== null && 'id' in record ? record.id : ''
    return typeof id === 'string' ? id : ''
  } catch {
    return ''
  }
}
