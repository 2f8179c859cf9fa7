/**
 * Two devices may create the same product, SKU or supplier link before either has pushed.
 * A pulled row that meets its unpushed twin gives an identity conflict; the twins are merged later.
 */

import type { IdentityConflict } from '../protocol/conflicts'
import { SYNC_ERROR_CODES, type SyncErrorCode } from '../protocol/errors'
import {
  isUnsyncedRecord,
  readSyncRecordField,
  type SyncRow,
  trimmedText,
} from '../rows/recordFields'
import { isActiveIncomingSyncRecord } from './incomingProducts'

/**
 * References come from outside as text, null or nothing; trimmedText brings them to one form, so
 * that a blank is the single sign of absence below.
 */
type Text = string | null | undefined

/** The product that a row of the aggregate belongs to. */
export function readProductAggregateBusinessId(
  table: string,
  record: SyncRow | null | undefined,
): string {
  // A product row is its own root, so its own business id answers; rows of the other tables point
  // to their product.
  return table === 'products' ? businessIdOf(record) : productOf(record)
}

/**
 * Looks for an unpushed local product with the code of the pulled one. The code is compared here,
 * while findTwin rules out deleted, outdated, pushed and identical rows.
 */
export function detectProductCodeIdentityPullConflict(pull: {
  readonly incomingRecord: SyncRow
  readonly localProducts: readonly SyncRow[]
}): IdentityConflict | undefined {
  const code = readSyncRecordField(pull.incomingRecord, 'code')
  // Without this, products that have no code yet would all be twins of each other.
  if (code === '') return undefined
  const twin = findTwin(
    pull.incomingRecord,
    pull.localProducts,
    (local) => readSyncRecordField(local, 'code') === code,
  )
  return twin && buildIdentityConflict('products', twin, pull.incomingRecord)
}

/** SKUs are twins by their code, or by colour and size together. */
export function detectProductSkuIdentityPullConflict(pull: {
  readonly incomingRecord: SyncRow
  readonly localSkus: readonly SyncRow[]
}): IdentityConflict | undefined {
  const { incomingRecord } = pull
  const product = productOf(incomingRecord)
  // Codes, colours and sizes are compared only within one product, so a SKU without a product
  // can't be matched.
  if (product === '') return undefined
  const sku = readSyncRecordField(incomingRecord, 'sku')
  const color = colorOf(incomingRecord)
  const size = sizeOf(incomingRecord)
  const twin = findTwin(incomingRecord, pull.localSkus, (local) => {
    if (productOf(local) !== product) return false
    // The code is tried first and suffices alone: A1-RED-M in blue meets A1-RED-M in red. Blank
    // codes are passed over and leave it to colour and size.
    if (sku !== '' && readSyncRecordField(local, 'sku') === sku) return true
    // Both must be present. Otherwise two SKUs of the same red that lack a size would be taken for
    // one.
    return color !== '' && size !== '' && colorOf(local) === color && sizeOf(local) === size
  })
  return twin && buildIdentityConflict('product_skus', twin, incomingRecord)
}

/** Of one product. Codes count only where a colour or size is missing. */
export function isSameSku(one: SyncRow, other: SyncRow): boolean {
  // With colour and size on both sides the codes are ignored: red M and blue M stay two SKUs even
  // if both are called A1-RED-M. If either side lacks one of them, only the codes decide.
  return isSplit(one) && isSplit(other)
    ? !areSkusSplitApart(one, other)
    : readSyncRecordField(one, 'sku') === readSyncRecordField(other, 'sku')
}

/**
 * Two colours or two sizes of one product, whatever their codes say: a code is made of names, which colours hand on to
 * each other.
 */
export function areSkusSplitApart(one: SyncRow, other: SyncRow): boolean {
  const differs = (idOf: (row: SyncRow) => string) => idOf(one) !== idOf(other)
  // False also when a colour or size is missing, so it means "not known to be apart" and not "the
  // same".
  return isSplit(one) && isSplit(other) && (differs(colorOf) || differs(sizeOf))
}

/**
 * A link is identified by its SKU and supplier together, and both must be present. The same SKU
 * with another supplier is a link of its own.
 */
export function detectProductSkuSupplierIdentityPullConflict(pull: {
  readonly incomingRecord: SyncRow
  readonly localLinks: readonly SyncRow[]
}): IdentityConflict | undefined {
  const { incomingRecord } = pull
  const sku = skuOf(incomingRecord)
  const supplier = supplierOf(incomingRecord)
  if (sku === '' || supplier === '') return undefined
  const twin = findTwin(
    incomingRecord,
    pull.localLinks,
    (local) => skuOf(local) === sku && supplierOf(local) === supplier,
  )
  return twin && buildIdentityConflict('product_sku_suppliers', twin, incomingRecord)
}

/**
 * The keys are the tables that can give an identity conflict. A new one also needs its case in
 * readIdentity, where whatever is neither a product nor a SKU is read as a link.
 */
const IDENTITIES = {
  products: { conflictField: 'code', mergeKind: 'product_code' },
  product_skus: { conflictField: 'sku', mergeKind: 'sku' },
  product_sku_suppliers: { conflictField: 'sku_supplier', mergeKind: 'sku_supplier' },
} as const

export function hasIdentity(table: string): table is keyof typeof IDENTITIES {
  // Only own keys count, so a name such as "constructor" is not let through. A true result narrows
  // the name to a key of IDENTITIES, as buildIdentityConflict requires.
  return Object.hasOwn(IDENTITIES, table)
}

/** Says that the local row is one thing with the server's, which stays. */
export function buildIdentityConflict(
  table: keyof typeof IDENTITIES,
  local: SyncRow,
  server: SyncRow,
): IdentityConflict {
  const localBusinessId = businessIdOf(local)
  const canonicalBusinessId = businessIdOf(server)
  // Links merge one by one; products and SKUs with everything else of the server's product.
  const entity =
    table === 'product_sku_suppliers' ? localBusinessId : productOf(server) || canonicalBusinessId
  // The record id is that of the local row, while the canonical id is the server's. The server's
  // identity is shown first, and the local one fills in where it is blank, as when SKUs match by
  // colour and size and only the local one has a code.
  return {
    type: 'identity_conflict',
    table,
    entityType: 'product',
    entityKey: { field: 'business_id', value: entity },
    recordId: idOf(local),
    ...IDENTITIES[table],
    conflictValue: readIdentity(table, server) || readIdentity(table, local),
    localRecord: local,
    serverRecord: server,
    localBusinessId,
    canonicalBusinessId,
  }
}

function readIdentity(table: keyof typeof IDENTITIES, row: SyncRow): string {
  if (table === 'products') return readSyncRecordField(row, 'code')
  return table === 'product_skus'
    ? readSyncRecordField(row, 'sku')
    : buildSkuSupplierIdentityKey(skuOf(row), supplierOf(row))
}

/**
 * SKU K and supplier S give K::S. Pulled conflicts and refused links share this form, so it has to
 * change for both at once.
 */
export function buildSkuSupplierIdentityKey(skuBusinessId: string, supplierId: string): string {
  return `${skuBusinessId}::${supplierId}`
}

export type SkuSupplierIdentityCheck =
  | { readonly ok: true }
  | {
      readonly ok: false
      readonly canonicalBusinessId: string
      readonly conflictValue: string
      readonly message: string
    }

/** A SKU has one link to each supplier: a second one under another business id is refused. */
export function evaluateProductSkuSupplierIdentityConflict(link: {
  readonly linkIsDeleted: boolean
  readonly skuBusinessId: Text
  readonly supplierId: Text
  readonly incomingBusinessId: Text
  readonly canonicalHeadBusinessId: Text
}): SkuSupplierIdentityCheck {
  const sku = trimmedText(link.skuBusinessId)
  const supplier = trimmedText(link.supplierId)
  const incoming = trimmedText(link.incomingBusinessId)
  const canonicalBusinessId = trimmedText(link.canonicalHeadBusinessId)
  // Without all three ids there is no pair to compare. A blank SKU or supplier is what
  // evaluateProductSkuSupplierParentIntegrity reports as missing.
  if (link.linkIsDeleted || [sku, supplier, incoming].includes('')) return { ok: true }
  // Blank means that no link is known for the pair; an equal id means that the incoming row is
  // that very link, which may be written again.
  if (canonicalBusinessId === '' || canonicalBusinessId === incoming) return { ok: true }
  const conflictValue = buildSkuSupplierIdentityKey(sku, supplier)
  const message = `SKU supplier link already exists for ${conflictValue}`
  return { ok: false, canonicalBusinessId, conflictValue, message }
}

type LinkReference = 'productBusinessId' | 'skuBusinessId' | 'supplierId'

export type SkuSupplierParentCheck =
  | { readonly ok: true }
  | {
      readonly ok: false
      readonly code: SyncErrorCode
      readonly field: LinkReference
      readonly message: string
    }

/** A link needs its product, a SKU of that product and a supplier of the same tenant. */
export function evaluateProductSkuSupplierParentIntegrity(link: {
  readonly tenantId: string
  /**
   * A reference may be left out altogether, which counts as blank.
   */
  readonly refs: Readonly<Partial<Record<LinkReference, Text>>>
  /** What the caller found for these references. */
  readonly resolved: {
    readonly product?: object | null | undefined
    readonly sku?: { readonly productBusinessId?: Text } | null | undefined
    readonly supplier?: { readonly tenantId?: Text } | null | undefined
  }
  readonly linkIsDeleted: boolean
}): SkuSupplierParentCheck {
  const { tenantId, resolved } = link
  // A deletion must pass even when its parents are already gone, so this stands before every other
  // check.
  if (link.linkIsDeleted) return { ok: true }
  const product = trimmedText(link.refs.productBusinessId)
  const sku = trimmedText(link.refs.skuBusinessId)
  const supplier = trimmedText(link.refs.supplierId)
  // References are checked for presence before any parent is looked at, and the first failure is
  // the one reported: with both SKU and supplier blank, only skuBusinessId is named.
  if (product === '') return missing('productBusinessId')
  if (sku === '') return missing('skuBusinessId')
  if (supplier === '') return missing('supplierId')

  if (!resolved.product) {
    return orphaned(
      'productBusinessId',
      `Product parent not found for productBusinessId=${product}`,
    )
  }
  if (!resolved.sku) {
    return orphaned('skuBusinessId', `SKU parent not found for skuBusinessId=${sku}`)
  }
  // The SKU exists but may hang on another product: one of Q is refused for a link that names P.
  // Its presence has to be settled first, since its product is read here.
  if (trimmedText(resolved.sku.productBusinessId) !== product) {
    return orphaned(
      'skuBusinessId',
      `SKU skuBusinessId=${sku} does not belong to productBusinessId=${product}`,
    )
  }
  // One comparison covers both failures: a supplier that wasn't found has no tenant, and undefined
  // never equals the tenant's text.
  if (resolved.supplier?.tenantId === tenantId) return { ok: true }
  return orphaned(
    'supplierId',
    `Supplier not found for supplierId=${supplier} in tenant ${tenantId}`,
  )
}

function missing(field: LinkReference): SkuSupplierParentCheck {
  const message = `Missing ${field} in product_sku_suppliers record`
  return { ok: false, code: SYNC_ERROR_CODES.REQUIRED_FIELD_MISSING, field, message }
}

/**
 * For a reference that is given but leads to no fitting parent, in contrast to missing, where the
 * reference itself is blank.
 */
function orphaned(field: LinkReference, message: string): SkuSupplierParentCheck {
  return { ok: false, code: SYNC_ERROR_CODES.FK_VIOLATION, field, message }
}

/** The first unpushed local row of the same identity that is another row of another business object. */
function findTwin(
  pulled: SyncRow,
  localRows: readonly SyncRow[],
  isSameThing: (local: SyncRow) => boolean,
): SyncRow | undefined {
  const id = idOf(pulled)
  const businessId = businessIdOf(pulled)
  // A pulled row without both ids can't be told from the local ones, and a deleted or outdated one
  // must not claim a local row.
  if (id === '' || businessId === '' || !isActiveIncomingSyncRecord(pulled)) return undefined
  // Rows with the pulled id or business id are the same thing already and need no merging, and
  // blank ids would leave the conflict without a side. The identity is compared last, on rows that
  // passed the rest.
  return localRows.find(
    (local) =>
      isUnsyncedRecord(local) &&
      !['', id].includes(idOf(local)) &&
      !['', businessId].includes(businessIdOf(local)) &&
      isSameThing(local),
  )
}

/**
 * These are constants, not hoisted functions: the code above may use them when called, but not
 * while the module is still loading.
 */
const isSplit = (row: SyncRow) => colorOf(row) !== '' && sizeOf(row) !== ''
const idOf = (row: SyncRow) => readSyncRecordField(row, 'id')
const businessIdOf = (row: SyncRow | null | undefined) =>
  readSyncRecordField(row, 'business_id', 'businessId')
const productOf = (row: SyncRow | null | undefined) =>
  readSyncRecordField(row, 'product_business_id', 'productBusinessId')
const colorOf = (row: SyncRow) => readSyncRecordField(row, 'color_id', 'colorId')
const sizeOf = (row: SyncRow) => readSyncRecordField(row, 'size_id', 'sizeId')
const skuOf = (row: SyncRow) => readSyncRecordField(row, 'sku_business_id', 'skuBusinessId')
const supplierOf = (row: SyncRow) => readSyncRecordField(row, 'supplier_id', 'supplierId')
