/** The words that the columns of synchronised tables know, and the times that they take. */

import { AR_FLOW_TYPES, PARTNER_TYPES, WALLET_FLOW_TYPES } from '../../ledger/balances/moneyFlows'
import { OPENING_BALANCE_ADJUSTMENT } from '../../ledger/balances/openingBalance'
import { REFERENCE_FAMILY_ALIASES } from '../../ledger/effects/effectRules'
import { ORDER_STATUS, PRODUCT_STATUS, REFERENCE_TYPES } from '../../ledger/enums'
import { resolveReferenceTypeForAction } from '../../ledger/referenceTypes'
import { snakeToCamel } from '../../records/keyCase'
import { type Column, type Columns, isTime } from '../tables/columns'
import { SYNCED_TABLES } from '../tables/syncedTables'
import { isDocumentEventSourcedHeaderTable } from '../tables/tableSets'
import type { FieldReport } from './fieldLimits'
import { ownValue } from './ownValue'
import type { SyncRow } from './recordFields'

type Words = ReadonlySet<unknown>

const CAUSES = [
  ...Object.values(REFERENCE_TYPES),
  ...Object.keys(REFERENCE_FAMILY_ALIASES),
  ...['inventory_transfer', 'product_init', OPENING_BALANCE_ADJUSTMENT],
]

const WORDS: Readonly<Record<string, Words>> = {
  event_type: new Set([
    ...['created', 'modified', 'updated', 'price_updated'],
    ...['cancelled', 'deleted', 'archived'],
  ]),
  reference_type: new Set([
    ...CAUSES,
    ...CAUSES.map((type) => resolveReferenceTypeForAction(type, 'cancel')),
  ]),
  partner_type: new Set(PARTNER_TYPES),
  flow_type: new Set([...AR_FLOW_TYPES, ...WALLET_FLOW_TYPES]),
}
const PRODUCT_STATES: Words = new Set(Object.values(PRODUCT_STATUS))
const DOCUMENT_STATES: Words = new Set([...Object.values(ORDER_STATUS), 'partial'])

/** A calendar shows years of four digits, wherever it hangs. */
const FIRST_TIME = Date.UTC(1000, 0, 2)
const LAST_TIME = Date.UTC(9999, 11, 30)

/** Beyond it whole numbers are no longer exact. */
const MOST = Number.MAX_SAFE_INTEGER

type Accepts = (value: unknown) => boolean

const FIELDS = Object.fromEntries(
  Object.entries<Columns>(SYNCED_TABLES).map(([table, columns]) => [
    table,
    Object.entries(columns).flatMap(([name, column]) => {
      const field = snakeToCamel(name)
      const accepts = findRule(table, name, column)
      return accepts ? [{ field, accepts }] : []
    }),
  ]),
)

/** Of each field that says something. Whoever compares such words would miss one that is written otherwise. */
export function validateSyncRecordValues(
  table: string,
  record: SyncRow,
  report: FieldReport,
): void {
  for (const { field, accepts } of ownValue(FIELDS, table) ?? []) {
    const value = record[field] ?? ''
    if (value !== '' && !accepts(value)) report(field, `${field} of ${table} can't be ${value}`)
  }
}

function findRule(table: string, name: string, column: Column): Accepts | undefined {
  const words = name === 'status' ? findStates(table) : ownValue(WORDS, name)
  if (words) return (value) => words.has(value)
  if (isTime(column)) return isWithin(FIRST_TIME, LAST_TIME)
  return column.startsWith('number') ? isWithin(-MOST, MOST) : undefined
}

function findStates(table: string): Words | undefined {
  if (table === 'products') return PRODUCT_STATES
  return isDocumentEventSourcedHeaderTable(table) ? DOCUMENT_STATES : undefined
}

/** What is no number at all is for whoever reads it as one. */
function isWithin(least: number, most: number): Accepts {
  return (value) => !(Number(value) < least || Number(value) > most)
}
