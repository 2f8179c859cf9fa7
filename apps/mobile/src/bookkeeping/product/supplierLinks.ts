/** What suppliers ask for a product, kept as its list of suppliers is edited. */

import { DEFAULT_PACK_UNIT_NAME } from '@corvane/shared/catalog'
import { assertProductSupplierLinksForPersistence } from '@corvane/shared/records'
import { type Database, type Model, Q } from '@nozbe/watermelondb'
import { type ProductSupplier, recordsOf } from '../../database/models'
import { latestByTenant } from '../../database/queries/versionedRows'
import { setFields } from '../../database/recordClass'
import type { PackFieldSource } from '../../database/stockMovement'
import { firstVersion, prepareNextVersion } from './versions'

/**
 * What the form or a caller sends: prices may be text and fields may be absent. It has to go
 * through quoteFromSupplierLinkInput before it is compared or stored.
 */
export interface SupplierLinkInput {
  readonly supplierId: string
  readonly supplierProductCode?: string | null | undefined
  readonly supplierPrice?: number | string | null | undefined
  readonly isPackPrice?: boolean | null | undefined
  readonly packRatio?: number | null | undefined
  readonly packUnitName?: string | null | undefined
}

export interface SupplierLinkQuote {
  readonly supplierPrice: number
  readonly isPackPrice: boolean
  /** Both null unless the price was named for a pack. */
  readonly packRatio: number | null
  readonly packUnitName: string | null
}

/**
 * Tied to the keys of the quote, so a field added there has to exist on the stored row as well.
 */
type StoredQuote = Pick<ProductSupplier, keyof SupplierLinkQuote>

/**
 * What has to happen to the stored links so that they match the wanted list. A link is never in
 * both toUpdate and toArchive, because its supplier is either wanted or not.
 */
export interface SupplierDiff<Link> {
  readonly toCreate: readonly SupplierLinkInput[]
  readonly toUpdate: readonly { readonly existing: Link; readonly input: SupplierLinkInput }[]
  readonly toArchive: readonly Link[]
}

/**
 * Brings a quote into the one form that is stored and compared. The price is taken as it is;
 * callers see to it that it is a number.
 */
export function buildSupplierLinkQuotePayload({
  supplierPrice,
  isPackPrice,
  packRatio,
  packUnitName,
}: Omit<SupplierLinkInput, 'supplierId' | 'supplierPrice'> & {
  readonly supplierPrice: number
}): SupplierLinkQuote {
  // Null and undefined count as a price for a single piece. A ratio of 12 sent along with such a
  // price is dropped, so the pack fields can't contradict the flag.
  if (isPackPrice !== true) {
    return { supplierPrice, isPackPrice: false, packRatio: null, packUnitName: null }
  }
  // An unusable ratio becomes null here instead of failing. The default unit name stands in only
  // for null or undefined; an empty name is kept.
  return {
    supplierPrice,
    isPackPrice,
    packRatio: readRatio(packRatio),
    packUnitName: packUnitName ?? DEFAULT_PACK_UNIT_NAME,
  }
}

/** Of what was paid, with the pack in which the goods were bought. */
export function buildSupplierLinkQuoteFromPersistPrice(
  supplierPrice: number,
  pack: PackFieldSource,
): SupplierLinkQuote {
  // The price comes after the spread, so it wins over any price that the pack source may carry.
  return buildSupplierLinkQuotePayload({ ...pack, supplierPrice })
}

export function quoteFromSupplierLinkInput(input: SupplierLinkInput): SupplierLinkQuote {
  // '12.5' becomes 12.5, a missing price becomes 0, and text such as 'abc' gives NaN, which is
  // turned into 0 below.
  const price = Number(input.supplierPrice ?? 0)
  return buildSupplierLinkQuotePayload({
    ...input,
    supplierPrice: Number.isFinite(price) ? price : 0,
  })
}

/**
 * The stored side is normalised like a fresh quote: a missing flag equals false and a missing unit
 * name equals null. Without that, rows with gaps would get a new version at every save.
 */
export function supplierLinkQuoteChanged(stored: StoredQuote, quote: SupplierLinkQuote): boolean {
  return (
    stored.supplierPrice !== quote.supplierPrice ||
    Boolean(stored.isPackPrice) !== quote.isPackPrice ||
    readRatio(stored.packRatio) !== quote.packRatio ||
    (stored.packUnitName ?? null) !== quote.packUnitName
  )
}

/** Of two links of one supplier, the later one is edited; the other stays as it is. */
export function calculateSupplierDiff<Link extends { readonly supplierId: string }>(
  existing: readonly Link[],
  inputs: readonly SupplierLinkInput[],
): SupplierDiff<Link> {
  const links = new Map(existing.map((link) => [link.supplierId, link]))
  // With stored links for A and B and inputs for B and C, C is created, B is updated and A is
  // archived.
  const wanted = new Set(inputs.map(({ supplierId }) => supplierId))
  return {
    toCreate: inputs.filter(({ supplierId }) => !links.has(supplierId)),
    toUpdate: inputs.flatMap((input) => {
      const link = links.get(input.supplierId)
      return link ? [{ existing: link, input }] : []
    }),
    toArchive: existing.filter(({ supplierId }) => !wanted.has(supplierId)),
  }
}

export function fetchSupplierLinks(
  database: Database,
  tenantId: string,
  productBusinessId: string,
): Promise<readonly ProductSupplier[]> {
  const ofProduct = Q.where('product_business_id', productBusinessId)
  return latestByTenant(database, 'product_suppliers', tenantId, ofProduct).fetch()
}

/**
 * Turns the edited list into prepared records and writes nothing itself. The inputs are the whole
 * list: a stored supplier that is absent from them gets archived.
 */
export function prepareProductSupplierDiffOps(
  database: Database,
  tenantId: string,
  productBusinessId: string,
  existing: readonly ProductSupplier[],
  inputs: readonly SupplierLinkInput[],
): readonly Model[] {
  // The check sees the same normalised quotes that are stored later, and it comes before anything
  // is prepared, so a refused list leaves no half-prepared records.
  assertProductSupplierLinksForPersistence(
    inputs.map((input) => ({ ...input, ...quoteFromSupplierLinkInput(input), productBusinessId })),
  )
  const { toCreate, toUpdate, toArchive } = calculateSupplierDiff(existing, inputs)
  // Only the first new link can become the default, and only if no stored link stays on. For a
  // product without links, inputs A and B make A the default; if B was already stored, neither A
  // nor B is marked here.
  const created = toCreate.map((input, index) =>
    recordsOf(database, 'product_suppliers').prepareCreate((row) => {
      setFields(row, firstVersion(), quoteFromSupplierLinkInput(input), {
        tenantId,
        productBusinessId,
        supplierId: input.supplierId,
        supplierProductCode: input.supplierProductCode ?? '',
        isDefault: index === 0 && toUpdate.length === 0,
      })
    }),
  )
  const updated = toUpdate.flatMap(({ existing: link, input }) => {
    const quote = quoteFromSupplierLinkInput(input)
    const supplierProductCode = input.supplierProductCode ?? ''
    // A link counts as unchanged only if both the supplier's product code and the quote are the
    // same. Saving the form without edits thus creates no versions.
    const isSame =
      link.supplierProductCode === supplierProductCode && !supplierLinkQuoteChanged(link, quote)
    if (isSame) return []
    const updates = { ...quote, supplierProductCode }
    // The event is the same when only the supplier's product code differs.
    return prepareNextVersion(link, { eventType: 'price_updated', updates })
  })
  // The row stays and is marked as deleted, with its last quote still in it.
  const archived = toArchive.map((link) =>
    prepareNextVersion(link, { eventType: 'archived', isDeleted: true }),
  )
  return [...created, ...updated, ...archived]
}

/**
 * NaN, infinity and anything that isn't a number become null; 0 is a number and stays.
 */
function readRatio(ratio: number | null | undefined): number | null {
  return typeof ratio === 'number' && Number.isFinite(ratio) ? ratio : null
}
