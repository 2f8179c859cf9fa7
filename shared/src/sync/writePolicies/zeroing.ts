/**
 * A deleted product leaves no stock behind: its remaining pieces are counted down to 0 in every shop,
 * also in shops where the user doesn't work at the moment. These rules say when that is allowed.
 */

import { matchesPermission, type Permission } from '../../records/people/permissions'
import { SYNC_ERROR_CODES, type SyncErrorCode } from '../protocol/errors'
import { ownValue } from '../rows/ownValue'
import { readNumber } from '../rows/readNumber'
import {
  isMarkedDeleted,
  listBatchRows,
  readSentRecordField,
  type SyncBatch,
  type SyncRow,
} from '../rows/recordFields'
import type { SyncWriteOperation } from './decision'

/**
 * buildDeleteInducedInventoryCheckRemark puts this first and isDeleteInducedInventoryCheckRemark
 * looks for it at the very start. If the text changes, remarks written with the old one are no
 * longer recognised.
 */
export const DELETE_INDUCED_INVENTORY_CHECK_REMARK_PREFIX = '删除自动盘点:'
export const DELETE_INDUCED_INVENTORY_CHECK_VOID_ERROR = '删除自动盘点单不可作废'
/** Needed in the shop where the user works. */
export const DELETE_INDUCED_PRODUCT_DELETE_PERMISSION = 'goods.product.delete'
/** Needed in every shop whose stock goes to 0. */
export const DELETE_INDUCED_INVENTORY_CHECK_CREATE_PERMISSION = 'goods.inventory_check.create'

/**
 * From shop id to the permissions held there. A shop without an entry counts as one without any
 * permission.
 */
export type PermissionsByShop = Readonly<Record<string, readonly string[]>>

/** What a batch itself proves about the deletion behind its zeroing rows. */
export interface DeleteInducedBatchEvidence {
  readonly softDeletedProductBusinessIds: ReadonlySet<string>
  readonly skuToProductBusinessId: Readonly<Record<string, string>>
  readonly inventoryCheckBillNos: ReadonlySet<string>
}

/**
 * With the first code, missingShopIds holds just the acting shop; with the second, the target
 * shops that lack the permission.
 */
export type DeleteInducedZeroingAuthz =
  | { readonly ok: true }
  | {
      readonly ok: false
      readonly code: 'MISSING_PRODUCT_DELETE_PERMISSION' | 'MISSING_SHOP_INVENTORY_CHECK_PERMISSION'
      readonly missingShopIds: readonly string[]
      readonly missingPermission: Permission
    }

/**
 * A bypass of false means that this exception doesn't concern the row, not that the row is
 * allowed. Refusals come only for rows of another shop that have the shape of a zeroing.
 */
export type DeleteInducedBypass =
  | { readonly ok: true; readonly bypass: boolean }
  | {
      readonly ok: false
      readonly code: SyncErrorCode
      readonly field: 'shopId'
      readonly message: string
    }

export interface LocalBatchWrite {
  readonly table: string
  readonly operation: SyncWriteOperation
  readonly record: SyncRow
}

/**
 * A super admin gets '*' in the listed shops and in those of ensureShopIds, which is ignored for
 * others. Everybody else gets what the role in each shop permits, or an empty list where there is
 * no role. Empty shop ids are dropped.
 */
export function buildPermissionsByShopFromAuthShops(user: {
  readonly isSuperAdmin: boolean
  readonly shops: readonly {
    readonly id: string
    readonly role?: { readonly permissions?: readonly string[] | undefined } | null | undefined
  }[]
  readonly ensureShopIds?: readonly string[] | undefined
}): PermissionsByShop {
  if (user.isSuperAdmin) {
    const shopIds = [...user.shops.map((shop) => shop.id), ...(user.ensureShopIds ?? [])]
    return Object.fromEntries(shopIds.filter(Boolean).map((shopId) => [shopId, ['*']]))
  }
  return Object.fromEntries(
    user.shops.filter((shop) => shop.id).map((shop) => [shop.id, shop.role?.permissions ?? []]),
  )
}

/**
 * The acting shop comes first: without the delete permission there, the target shops aren't looked
 * at. Without any target shop left to check, the answer is ok.
 */
export function evaluateDeleteInducedZeroingAuthz(request: {
  readonly actingShopId: string
  readonly targetShopIds: readonly string[]
  readonly permissionsByShop: PermissionsByShop
}): DeleteInducedZeroingAuthz {
  const mayInShop = (shopId: string, permission: Permission) =>
    matchesPermission(ownValue(request.permissionsByShop, shopId) ?? [], permission)

  if (!mayInShop(request.actingShopId, DELETE_INDUCED_PRODUCT_DELETE_PERMISSION)) {
    return {
      ok: false,
      code: 'MISSING_PRODUCT_DELETE_PERMISSION',
      missingShopIds: [request.actingShopId],
      missingPermission: DELETE_INDUCED_PRODUCT_DELETE_PERMISSION,
    }
  }
  // Each shop is named once and in a fixed order: if neither s1 nor s2 permits checks, the targets
  // s2, s1, s2 and '' give s1, s2.
  const missingShopIds = [...new Set(request.targetShopIds)]
    .filter((shopId) => shopId !== '')
    .filter((shopId) => !mayInShop(shopId, DELETE_INDUCED_INVENTORY_CHECK_CREATE_PERMISSION))
    .sort()
  if (missingShopIds.length === 0) return { ok: true }
  return {
    ok: false,
    code: 'MISSING_SHOP_INVENTORY_CHECK_PERMISSION',
    missingShopIds,
    missingPermission: DELETE_INDUCED_INVENTORY_CHECK_CREATE_PERMISSION,
  }
}

/**
 * Looks at the table and the sent fields, not at the remark. A check itself passes without a
 * condition, a movement must refer to a check, and a detail must have counted 0: one with an
 * actualQuantity of 3 fails.
 */
export function isDeleteInducedZeroingShape(table: string, record: SyncRow): boolean {
  if (table === 'inventory_checks') return true
  if (table === 'stock_movements') {
    return readSentRecordField(record, 'referenceType') === 'inventory_check'
  }
  return (
    table === 'inventory_check_details' &&
    readNumber(readSentRecordField(record, 'actualQuantity')) === 0
  )
}

/** Voiding such a check would bring back stock of a product that is gone. */
export function isDeleteInducedInventoryCheckRemark(remark: unknown): boolean {
  return (
    typeof remark === 'string' && remark.startsWith(DELETE_INDUCED_INVENTORY_CHECK_REMARK_PREFIX)
  )
}

/**
 * Needs both: the remark alone would also fit a detail that counts something other than 0, and the
 * shape alone fits any ordinary check.
 */
export function isDeleteInducedInventoryZeroingWrite(table: string, record: SyncRow): boolean {
  return (
    isDeleteInducedInventoryCheckRemark(record.remark) && isDeleteInducedZeroingShape(table, record)
  )
}

/**
 * Codes are trimmed and named once, in the order of their first appearance; the rest is only
 * counted. With maxCodes 2, the codes ' A1 ', 'A1', 'B2' and 'C3' become three, so that 'A1,B2
 * 等1款' follows the prefix. Without any usable code the prefix stands alone, which is still
 * recognised.
 */
export function buildDeleteInducedInventoryCheckRemark(products: {
  readonly productCodes: readonly string[]
  readonly maxCodes?: number
}): string {
  const maxCodes = products.maxCodes ?? 8
  const codes = [...new Set(products.productCodes.map((code) => code.trim()))].filter(Boolean)
  if (codes.length === 0) return DELETE_INDUCED_INVENTORY_CHECK_REMARK_PREFIX
  const named = `${DELETE_INDUCED_INVENTORY_CHECK_REMARK_PREFIX} ${codes.slice(0, maxCodes).join(',')}`
  return codes.length > maxCodes ? `${named} 等${codes.length - maxCodes}款` : named
}

export function collectDeleteInducedBatchEvidence(
  changes?: SyncBatch | undefined,
): DeleteInducedBatchEvidence {
  const details = listBatchRows(changes, 'inventory_check_details')
  // The last link of an SKU wins in Object.fromEntries, so what a detail says replaces what
  // product_skus says.
  const links = [
    ...linkSkusToProducts(listBatchRows(changes, 'product_skus'), 'businessId'),
    ...linkSkusToProducts(details, 'skuBusinessId'),
  ]
  // Either sign is enough: the mark of deletion on the row, or an eventType of 'deleted'.
  const deletedProducts = listBatchRows(changes, 'products').filter(
    (product) =>
      isMarkedDeleted(product) || readSentRecordField(product, 'eventType') === 'deleted',
  )
  // Details carry the billNo too, so a check is known even if only its details are in the batch.
  const checks = [...listBatchRows(changes, 'inventory_checks'), ...details]
  return {
    softDeletedProductBusinessIds: idsOf(deletedProducts, 'businessId'),
    skuToProductBusinessId: Object.fromEntries(links),
    inventoryCheckBillNos: idsOf(checks, 'billNo'),
  }
}

/**
 * Brings local writes into the form of a sent batch, so that both sides draw their evidence by the
 * same rules.
 */
export function collectDeleteInducedBatchEvidenceFromLocalBatch(
  writes: readonly LocalBatchWrite[],
): DeleteInducedBatchEvidence {
  const batch: Record<string, { created: SyncRow[]; updated: SyncRow[] }> = {}
  for (const { table, operation, record } of writes) {
    // A row that is removed outright proves nothing here: only created and updated rows can show a
    // soft-deleted product.
    if (operation === 'delete') continue
    batch[table] ??= { created: [], updated: [] }
    batch[table][operation === 'create' ? 'created' : 'updated'].push(record)
  }
  return collectDeleteInducedBatchEvidence(batch)
}

/** Adds links that the receiving side knows from its own rows. */
export function mergeDeleteInducedSkuProductLinks(
  evidence: DeleteInducedBatchEvidence,
  links: Readonly<Record<string, string>>,
): DeleteInducedBatchEvidence {
  const known = Object.entries(links).filter(([sku, product]) => sku && product)
  if (known.length === 0) return evidence
  // The added links come last and replace those of the batch for the same SKU. The evidence passed
  // in stays unchanged.
  return {
    ...evidence,
    skuToProductBusinessId: { ...evidence.skuToProductBusinessId, ...Object.fromEntries(known) },
  }
}

/** Whether a row of another shop may pass because it takes a deleted product's stock to 0. */
export function evaluateDeleteInducedCrossShopBypass(write: {
  readonly table: string
  readonly record: SyncRow
  readonly requestShopId: string
  readonly batchEvidence: DeleteInducedBatchEvidence
  readonly permissionsByShop: PermissionsByShop
}): DeleteInducedBypass {
  const { table, record, requestShopId, batchEvidence } = write
  const shopId = readId(record, 'shopId')
  // A row without a shop, or of the shop that sends it, needs no exception.
  if (!shopId || shopId === requestShopId) return { ok: true, bypass: false }
  if (!isDeleteInducedZeroingShape(table, record)) return { ok: true, bypass: false }

  // Permissions come before evidence, so who lacks one gets PERMISSION_DENIED even if the batch
  // proves nothing either.
  const authz = evaluateDeleteInducedZeroingAuthz({
    actingShopId: requestShopId,
    targetShopIds: [shopId],
    permissionsByShop: write.permissionsByShop,
  })
  if (!authz.ok) {
    const where =
      authz.code === 'MISSING_PRODUCT_DELETE_PERMISSION'
        ? 'acting shop'
        : `shop ${authz.missingShopIds.join(',')}`
    return refuse(
      SYNC_ERROR_CODES.PERMISSION_DENIED,
      `Permission denied for delete-induced zeroing: requires ${authz.missingPermission} on ${where}`,
    )
  }
  const gap = findEvidenceGap(table, record, batchEvidence)
  if (gap === undefined) return { ok: true, bypass: true }
  return refuse(SYNC_ERROR_CODES.SHOP_MISMATCH, `Shop mismatch in ${table}: ${gap}`)
}

/**
 * Answers with what the batch fails to prove, or undefined if nothing is missing. The texts end up
 * in the message of the refusal.
 */
function findEvidenceGap(
  table: string,
  record: SyncRow,
  evidence: DeleteInducedBatchEvidence,
): string | undefined {
  if (evidence.softDeletedProductBusinessIds.size === 0) {
    return 'delete-induced zeroing requires soft-deleted products in the same push batch'
  }
  // A check names no single product, so one soft-deleted product in the batch is enough for it.
  // Its details and movements are held to their own products below.
  if (table === 'inventory_checks') return undefined
  const isMovement = table === 'stock_movements'
  // The referenceNo goes before the billNo. If both are missing, '' matches no check, because
  // idsOf never collects an empty id.
  const checkBillNo = readId(record, 'referenceNo') ?? readId(record, 'billNo') ?? ''
  if (isMovement && !evidence.inventoryCheckBillNos.has(checkBillNo)) {
    return 'movement must reference an inventory_check billNo in the same push batch'
  }
  // The product named on the row counts before the link of its SKU. A detail with only SKU k1
  // passes if k1 leads to p1 and p1 is among the soft-deleted products; without a link it is
  // refused.
  const product =
    readId(record, 'productBusinessId') ??
    ownValue(evidence.skuToProductBusinessId, readId(record, 'skuBusinessId') ?? '')
  if (product && evidence.softDeletedProductBusinessIds.has(product)) return undefined
  const row = isMovement ? 'movement' : 'detail'
  return `${row} SKU is not covered by soft-deleted products in this batch`
}

function refuse(code: SyncErrorCode, message: string): DeleteInducedBypass {
  return { ok: false, code, field: 'shopId', message }
}

/**
 * Rows that lack either id give no link, so no SKU leads to an empty product.
 */
function linkSkusToProducts(
  records: readonly SyncRow[],
  skuField: string,
): readonly (readonly [sku: string, product: string])[] {
  return records.flatMap((record) => {
    const sku = readId(record, skuField)
    const product = readId(record, 'productBusinessId')
    return sku && product ? [[sku, product] as const] : []
  })
}

function idsOf(records: readonly SyncRow[], field: string): ReadonlySet<string> {
  return new Set(records.map((record) => readId(record, field)).filter((id) => id !== undefined))
}

/**
 * An empty string or a value of another type counts as missing, which lets the ?? of the callers
 * go on to the next field.
 */
function readId(record: SyncRow, field: string): string | undefined {
  const value = readSentRecordField(record, field)
  return typeof value === 'string' && value !== '' ? value : undefined
}
