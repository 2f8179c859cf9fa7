/** Refuses on the device what the server would refuse, before a user's write is stored. */

import { hasAnyPermission } from '../../records/people/permissions'
import { PRINCIPAL_FIELDS, type SyncRow, trimmedText } from '../rows/recordFields'
import { parseSyncRecord } from '../rows/syncRecord'
import { getDateFieldsForTable, getFkFieldsForTable } from '../tables/tableContracts'
import { isCrossShopTransferStockMovement, requiresShopPushGuard } from '../tables/tableSets'
import {
  resolveSyncTableAccess,
  resolveSyncWritePermission,
  type SyncWriteOperation,
  type SyncWriteRequest,
} from './writePolicy'
import {
  type DeleteInducedBatchEvidence,
  evaluateDeleteInducedCrossShopBypass,
  isDeleteInducedZeroingShape,
  type PermissionsByShop,
} from './zeroing'

/**
 * A missing tenant, shop or user skips the comparison with it; missing permissions refuse the
 * write instead.
 */
export interface LocalSyncWriteContext {
  readonly tenantId?: string | undefined
  /** Missing for what belongs to the whole business. */
  readonly shopId?: string | undefined
  readonly userId?: string | undefined
  readonly permissions?: readonly string[] | undefined
  /** Needed only when a deleted product's stock in other shops goes to 0. */
  readonly permissionsByShop?: PermissionsByShop | undefined
}

export interface LocalSyncWriteOptions {
  /**
   * "userWrite" unless given. "localOnly" (state that the server has confirmed or never sees) and
   * "systemReconcile" (repairs by the synchronisation) pass unchecked.
   */
  readonly mode?: string | undefined
  /** "create" unless given. */
  readonly operation?: SyncWriteOperation | undefined
  /** The fields that an update changes; all that the record has unless given. */
  readonly changes?: readonly string[] | undefined
  /**
   * Left out, the tenant and shop checks don't run at all, not even the one that a shop is named.
   */
  readonly context?: LocalSyncWriteContext | undefined
  /** Gathered over all writes of the same batch. */
  readonly deleteInducedBatchEvidence?: DeleteInducedBatchEvidence | undefined
}

/**
 * Throws at the first check that fails and returns nothing on success. Checks on the table and the
 * record's form come before those on ownership and rights, so a malformed record is reported as
 * such whoever writes it.
 */
export function validateLocalSyncWriteRecord(
  table: string,
  record: SyncRow,
  options: LocalSyncWriteOptions = {},
): void {
  const { mode = 'userWrite', operation = 'create', changes, context = {} } = options
  if (mode === 'localOnly' || mode === 'systemReconcile') return
  // A misspelt mode must fail here, or it would be unclear which checks apply.
  if (mode !== 'userWrite') throw new Error(`Unsupported local sync write mode: ${mode}`)

  assertUserWritableSyncTable(table)
  // Called only because it throws; the validator neither keeps nor returns a parsed record.
  parseSyncRecord(table, record)
  assertForeignKeys(table, record)
  assertDates(table, record)
  // Asks for the option itself, since the default above turns a missing context into an empty
  // object.
  if (options.context) {
    assertOwnTenant(table, record, context)
    assertOwnShop(table, record, context, options.deleteInducedBatchEvidence)
  }
  // The latest version may be somebody else's; whoever writes the next one retires it.
  const retiresVersion =
    operation === 'update' && record.isLatest === false && record.isDeleted !== true
  // Only the signature and the rights are skipped; form, tenant and shop have been checked by now.
  if (retiresVersion) return
  assertSignedByUser(table, record, context)
  assertPermitted({ table, operation, record, changes }, context)
}

export function assertUserWritableSyncTable(table: string): void {
  const access = resolveSyncTableAccess(table)
  if (access.writable) return
  throw new Error(`Local sync write denied for ${table}: ${access.denyReason}`)
}

export function isKnownLocalSyncTable(table: string): boolean {
  return resolveSyncTableAccess(table).known
}

/**
 * The version digit must be 1 to 5 and the variant digit 8, 9, a or b, in either case.
 */
const FOREIGN_KEY = /^[0-9a-f]{8}-[0-9a-f]{4}-[1-5][0-9a-f]{3}-[89ab][0-9a-f]{3}-[0-9a-f]{12}$/i

function assertForeignKeys(table: string, record: SyncRow): void {
  for (const field of getFkFieldsForTable(table)) {
    // Going through text lets a number such as 12345 fail the pattern with a clear message, and
    // makes null and blanks count as no reference.
    const id = String(record[field] ?? '').trim()
    if (id !== '' && !FOREIGN_KEY.test(id)) throw new Error(`Invalid UUID in ${field}: ${id}`)
  }
}

function assertDates(table: string, record: SyncRow): void {
  for (const field of getDateFieldsForTable(table)) {
    // Null counts as absent, but blank text doesn't: it can't be parsed and is refused.
    const value = record[field] ?? undefined
    if (value !== undefined && !isDate(value)) {
      throw new Error(`Invalid date in ${field}: ${String(value)}`)
    }
  }
}

function isDate(value: unknown): boolean {
  if (value instanceof Date) return Number.isFinite(value.getTime())
  if (typeof value === 'string') return Number.isFinite(Date.parse(value))
  // Number.isFinite converts nothing, so true or an object is no date, while milliseconds are.
  return Number.isFinite(value)
}

function assertOwnTenant(table: string, record: SyncRow, context: LocalSyncWriteContext): void {
  if (context.tenantId && record.tenantId && record.tenantId !== context.tenantId) {
    throw new Error(`Tenant mismatch in ${table}`)
  }
}

/**
 * A row of another shop passes in two cases: as the far end of a stock transfer, or when it zeroes
 * stock because a product was deleted. The second needs evidence from the batch and rights listed
 * by shop.
 */
function assertOwnShop(
  table: string,
  record: SyncRow,
  context: LocalSyncWriteContext,
  batchEvidence: DeleteInducedBatchEvidence | undefined,
): void {
  if (!requiresShopPushGuard(table)) return
  // Comes before the comparison, so a row without a shop is refused even if the context names
  // none.
  if (trimmedText(record.shopId) === '') throw new Error(`Missing shopId in ${table}`)
  if (!context.shopId || record.shopId === context.shopId) return
  if (isCrossShopTransferStockMovement(table, record)) return

  const mismatch = `Shop mismatch in ${table}`
  const { permissionsByShop } = context
  // Other rows get the plain mismatch; the more detailed messages below are for rows that do look
  // like such a zeroing.
  if (!isDeleteInducedZeroingShape(table, record)) throw new Error(mismatch)
  if (!permissionsByShop) {
    throw new Error(`${mismatch}: delete-induced cross-shop zeroing requires permissionsByShop`)
  }
  if (!batchEvidence) {
    throw new Error(
      `${mismatch}: delete-induced zeroing requires soft-deleted products in the same push batch`,
    )
  }
  const requestShopId = context.shopId
  const verdict = evaluateDeleteInducedCrossShopBypass({
    table,
    record,
    requestShopId,
    batchEvidence,
    permissionsByShop,
  })
  if (!verdict.ok) throw new Error(verdict.message)
  // A verdict can be free of errors and still grant no exception; then the ordinary mismatch
  // applies.
  if (!verdict.bypass) throw new Error(mismatch)
}

function assertSignedByUser(table: string, record: SyncRow, context: LocalSyncWriteContext): void {
  if (!context.userId) return
  // Finds the first principal field that names somebody else. Absent, null and empty fields are
  // passed over, so a row need not fill them all.
  const foreign = PRINCIPAL_FIELDS.find((field) => {
    const principal = record[field] ?? ''
    return principal !== '' && principal !== context.userId
  })
  if (foreign === undefined) return
  throw new Error(`Permission denied for ${table}: ${foreign} must match authenticated user`)
}

/**
 * Refusals come in a fixed order: the policy forbids the write to everyone, the permissions are
 * unknown, or the user has none of the required ones. A user with only sales.create who cancels an
 * order gets the last, with ["sales.void"] in the message.
 */
function assertPermitted(write: SyncWriteRequest, { permissions }: LocalSyncWriteContext): void {
  const { table } = write
  const decision = resolveSyncWritePermission(write)
  if (!decision.allowed) {
    throw new Error(`Local sync write denied for ${table}: ${decision.denyReason}`)
  }
  if (!permissions) {
    throw new Error(`Permission denied for ${table}: permissions are required for user writes`)
  }
  const required = decision.requiredPermissions
  // One of the required rights is enough.
  if (hasAnyPermission(permissions, required)) return
  throw new Error(`Permission denied for ${table}: requires ${JSON.stringify(required)}`)
}
