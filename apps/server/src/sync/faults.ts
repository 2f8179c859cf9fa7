/** Why a pushed row can't be stored, whoever else may have written in the meantime. */

import { isMoneyTable, OPENING_BALANCE_ADJUSTMENT, REFERENCE_TYPES } from '@corvane/shared/ledger'
import { snakeToCamel } from '@corvane/shared/records'
import {
  CUSTOMER_CREATE_FLOW_RESTORE_ACTION,
  type DeleteInducedBatchEvidence,
  evaluateDocumentShopPushGuard,
  evaluateShopPushGuard,
  evaluateSyncWritePermissionGuard,
  evaluateTenantPushGuard,
  isDocumentEventSourcedDetailTable,
  isEventSourcedTable,
  PARTNERS,
  type PushGuardResult,
  type SyncErrorCode,
  VERSION_COLUMNS,
  type WritePermissionPush,
} from '@corvane/shared/sync'
import type { Caller } from '../accounts/caller'
import type { AbsentWriters } from './absentWriters'
import type { ProductRemovals } from './removals/productRemovals'
import type { PushedRow } from './rows/pushedRows'

export interface Fault {
  readonly code: SyncErrorCode
  readonly message: string
  readonly field?: string | undefined
}

export interface RowFault {
  readonly row: PushedRow
  readonly fault: Fault
  /** What the device needs to know beside the row. */
  readonly context?: Readonly<Record<string, unknown>>
}

export interface PushRights {
  readonly caller: Caller
  /** What the push itself proves about deleted products, whose stock goes to 0 in every shop. */
  readonly batchEvidence: DeleteInducedBatchEvidence
  /** Whose work the caller may send beside their own. */
  readonly absentWriters: AbsentWriters
  /** New rows on which the caller's documents stand: they need no right of their own. */
  readonly neededRows?: ReadonlySet<PushedRow>
  /** By their kind and id. */
  readonly newPartners: ReadonlySet<string>
  readonly removals: ProductRemovals
  /** Partners who can't be removed: others have just written something on credit for them. */
  readonly owing: ReadonlySet<string>
  /** Colours, sizes and categories that can't be removed: goods have them. */
  readonly usedWords: ReadonlySet<string>
}

export function findFault(
  row: PushedRow,
  rights: PushRights,
  retirement?: WritePermissionPush['retirement'],
): Fault | undefined {
  const refusal = [
    checkPermission(row, rights, retirement),
    checkTenant(row, rights),
    checkShop(row, rights),
    checkDocumentShop(row, rights),
  ].find((result) => !result.ok)
  if (refusal && !refusal.ok) return refusal
  return row.contentFault
}

export function checkPermission(
  row: PushedRow,
  { caller, absentWriters, newPartners, neededRows }: PushRights,
  retirement?: WritePermissionPush['retirement'],
): PushGuardResult {
  const { table, operation } = row
  const { userId } = caller
  const permissions = neededRows?.has(row) ? EVERY_PERMISSION : caller.permissions
  const write = {
    table,
    operation,
    record: describeWrite(row, newPartners),
    permissions,
    userId,
    absentWriters,
    retirement,
  }
  const result = evaluateSyncWritePermissionGuard({ ...write, changes: row.changes })
  if (!result.ok) return result
  if (changesGoods(row)) {
    return evaluateSyncWritePermissionGuard({ ...write, table: 'product_suppliers' })
  }
  const others = changesBesideStatus(row)
  return others.length > 0
    ? evaluateSyncWritePermissionGuard({ ...write, changes: others })
    : result
}

/** Whoever sells may note for how much. Anything else of known goods needs the right to any other part of a product. */
function changesGoods({ table, stored, changes }: PushedRow): boolean {
  const isNoted = (field: string) => field === 'retailPrice' || VERSION_FIELDS.has(field)
  return table === 'product_skus' && stored !== undefined && !changes.every(isNoted)
}

/** Whoever may take a product off sale doesn't thereby change its price. */
function changesBesideStatus({ table, changes }: PushedRow): readonly string[] {
  if (table !== 'products' || !changes.includes('status')) return []
  return changes.filter((field) => field !== 'status' && !VERSION_FIELDS.has(field))
}

const VERSION_FIELDS: ReadonlySet<string> = new Set(VERSION_COLUMNS.map(snakeToCamel))

const EVERY_PERMISSION = ['*']

/** Some writes need another right than their rows say by themselves. */
function describeWrite({ table, next, stored }: PushedRow, newPartners: PushRights['newPartners']) {
  // A customer who comes back while being entered anew needs no more rights than a new one.
  if (table === 'customers' && stored?.isDeleted === true && next.isDeleted === false) {
    return { ...next, syncWriteAction: CUSTOMER_CREATE_FLOW_RESTORE_ACTION }
  }
  // Receipts and payments have no other signature.
  if (isMoneyTable(table)) return { ...next, operatedBy: next.createdBy }
  // Whoever enters a customer says what they owe. For any other it is a correction.
  const isOpening =
    table === 'partner_ar_flows' && next.referenceType === REFERENCE_TYPES.ADJUSTMENT
  if (isOpening && !newPartners.has(`${next.partnerType}/${next.partnerId}`)) {
    return { ...next, referenceType: OPENING_BALANCE_ADJUSTMENT }
  }
  return next
}

export function findNewPartners(rows: readonly PushedRow[]): PushRights['newPartners'] {
  return new Set(
    PARTNERS.flatMap(([table, kind]) =>
      rows.filter((row) => row.table === table && !row.stored).map(({ id }) => `${kind}/${id}`),
    ),
  )
}

function checkTenant(row: PushedRow, { caller }: PushRights): PushGuardResult {
  return evaluateTenantPushGuard({
    table: row.table,
    record: { id: row.id, tenantId: row.claimedTenantId },
    tenantId: caller.tenantId,
    existingRowTenantId: row.ownerTenantId,
  })
}

function checkShop({ table, next }: PushedRow, rights: PushRights): PushGuardResult {
  return evaluateShopPushGuard({
    table,
    record: next,
    requestShopId: rights.caller.shopId,
    allowCrossShopTransfer: true,
    deleteInduced: deleteInduced(rights),
  })
}

function checkDocumentShop({ table, next }: PushedRow, rights: PushRights): PushGuardResult {
  return evaluateDocumentShopPushGuard({
    table,
    record: next,
    requestShopId: rights.caller.shopId,
    hasBillNo: isEventSourcedTable(table),
    isDetailTable: isDocumentEventSourcedDetailTable(table),
    deleteInduced: deleteInduced(rights),
  })
}

function deleteInduced({ caller, batchEvidence }: PushRights) {
  return { batchEvidence, permissionsByShop: caller.permissionsByShop }
}
