/** Conditions that hold for the documents and the money that count: nobody has voided them. */

import {
  currentBusinessDocumentClauses,
  EMBEDDED_FINANCIAL_SOURCE_RULES,
  sqlText,
} from '@corvane/shared/ledger'
import { getDocumentVoidedRule } from '@corvane/shared/sync'

export function documentInForce(header: string): string {
  return currentBusinessDocumentClauses()
    .map(({ field, value }) => {
      const column = `${header}.${field === 'cancelledAt' ? 'cancelled_at' : field}`
      return value === undefined
        ? `${column} is null`
        : `${column} is distinct from ${sqlText(value)}`
    })
    .join(' and ')
}

/** Of the row `h`: it neither undoes other money, nor was undone, nor came with a document that was cancelled. */
export function moneyInForce(table: 'receipts' | 'payments' | 'expenses'): string {
  const rule = getDocumentVoidedRule(table)
  if (rule?.kind !== 'reversedFlow') throw new Error(`${table} holds no money`)
  const { reversePrefix, sourcePrefixes } = rule
  const number = `regexp_replace(h.bill_no, '^(${sourcePrefixes.join('|')})', '')`
  const undone = `select 1 from ${table} r where r.tenant_id = h.tenant_id and not r.is_deleted
    and r.bill_no = ${sqlText(reversePrefix)} || ${number}`
  const cancelled = EMBEDDED_FINANCIAL_SOURCE_RULES.filter(
    ({ financialTable }) => financialTable === table,
  ).map(
    ({ sourceTable, referenceTypes }) => `select 1 from ${sourceTable} d
      where h.reference_type in (${referenceTypes.map(sqlText).join(', ')})
        and d.tenant_id = h.tenant_id and d.bill_no = h.reference_no
        and d.is_latest and not d.is_deleted and not (${documentInForce('d')})`,
  )
  return [
    `not starts_with(h.bill_no, ${sqlText(reversePrefix)})`,
    ...[undone, ...cancelled].map((rows) => `not exists (${rows})`),
  ].join(' and ')
}
