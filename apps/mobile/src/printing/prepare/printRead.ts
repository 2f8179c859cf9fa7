/** Everything that a receipt says is read from one state of the database. */

import type { DocumentDebt, DocumentDebtRequest } from '@corvane/shared/ledger'
import { isWalkInCustomerPhone } from '@corvane/shared/records'
import { getDocumentVoidedRule, type SyncTableName } from '@corvane/shared/sync'
import { type Database, Q } from '@nozbe/watermelondb'
import { getLastPulledAt } from '@nozbe/watermelondb/sync/impl'
import { recordsOf } from '../../database/models'
import { projectCurrentBusinessRows } from '../../database/queries/effectiveRows'
import { findLatestHeaderByBillNo, findOptionalById } from '../../database/queries/versionedRows'
import { MobilePartnerBusinessReader } from '../../queries/partners/debtReader'
import { BusinessReadContext } from '../../queries/readContext'

export interface PrintRead {
  readonly database: Database
  readonly reads: BusinessReadContext
}

/** What a customer owes is told only on the receipt of a document in force. */
export interface DebtFigures {
  readonly previousDebt?: number | undefined
  readonly totalDebt?: number | undefined
  readonly currentBalance?: number | undefined
  readonly currentReceipt?: number | undefined
  readonly debtAmount?: number | undefined
}

export interface PrintedDocument {
  readonly tenantId: string
  readonly table: SyncTableName
  readonly billNo: string
}

/** Several documents may be prepared within one read. */
export function withPrintRead<Result>(
  database: Database,
  prepare: (read: PrintRead) => Promise<Result>,
): Promise<Result> {
  const reads = new BusinessReadContext(database)
  return reads.withConsistentRead(() => prepare({ database, reads }))
}

export async function businessPrintRead<Options extends DebtFigures>(
  read: PrintRead,
  document: PrintedDocument,
  build: () => Promise<Options>,
): Promise<Options & { readonly isVoided?: true }> {
  read.reads.assertActive(read.database)
  const [options, isVoided] = await Promise.all([build(), isNoLongerCurrent(read, document)])
  if (!isVoided) return options
  return { ...options, ...NO_DEBTS, isVoided }
}

const NO_DEBTS = {
  previousDebt: undefined,
  totalDebt: undefined,
  currentBalance: undefined,
  currentReceipt: undefined,
  debtAmount: undefined,
}

async function isNoLongerCurrent(
  { database }: PrintRead,
  { tenantId, table, billNo }: PrintedDocument,
): Promise<true | undefined> {
  const hasVersions = getDocumentVoidedRule(table)?.kind === 'cancelledStatus'
  const [header] = hasVersions
    ? [await findLatestHeaderByBillNo(database, table, { tenantId, billNo })]
    : await recordsOf(database, table)
        .query(
          Q.where('tenant_id', tenantId),
          Q.where('bill_no', billNo),
          Q.where('is_deleted', false),
          Q.take(1),
        )
        .fetch()
  if (!header) return undefined
  const current = await projectCurrentBusinessRows(database, tenantId, table, [header])
  return current.length === 0 || undefined
}

export interface PrintedCustomer {
  readonly tenantId: string
  readonly shopId: string
  readonly customerId: string | null
}

export interface CustomerFacts {
  /** All sales without a chosen customer have this one: what they owe together concerns nobody. */
  readonly isWalkIn: boolean
  readonly isDeleted: boolean
  readonly phone: string | undefined
  readonly readDebt: (request: DocumentDebtRequest | undefined) => Promise<DocumentDebt | undefined>
}

export async function readCustomerFacts(
  { database, reads }: PrintRead,
  { tenantId, shopId, customerId }: PrintedCustomer,
): Promise<CustomerFacts> {
  const customers = recordsOf(database, 'customers')
  const ofTenant = Q.where('tenant_id', tenantId)
  const customer = customerId ? await findOptionalById(customers, customerId, ofTenant) : undefined
  const isWalkIn = isWalkInCustomerPhone(customer?.phone)
  return {
    isWalkIn,
    isDeleted: customer ? customer.isDeleted : await isKnownToBeGone(database, customerId),
    phone: customer?.phone || undefined,
    readDebt: async (request) => {
      if (!customerId || isWalkIn || !request) return undefined
      const reader = new MobilePartnerBusinessReader(database, reads)
      const shops = { kind: 'shop', shopId } as const
      const scope = { tenantId, partnerType: 'customer', partnerId: customerId, shops } as const
      return reader.readDocumentDebt(scope, request)
    },
  }
}

/** Before the first pull has ended, a customer who isn't here may still come. */
async function isKnownToBeGone(database: Database, customerId: string | null): Promise<boolean> {
  return customerId ? (await getLastPulledAt(database)) !== null : false
}
