/** Lines keep the goods as they were called when the document was written. */

import { DEFAULT_SKU_IDENTIFIERS } from '@corvane/shared/catalog'
import type { Database } from '@nozbe/watermelondb'
import type { ProductSku } from '../database/models'
import { type ListedValues, uniqueNonEmptyStrings } from '../database/queries/chunks'
import { fetchLiveVersions } from '../database/queries/versionedRows'
import { type NamesById, readProductCodes, readSpecNames } from './catalogueNames'

/** The names of a SKU that isn't split by colour and size. */
export const DEFAULT_COLOR = DEFAULT_SKU_IDENTIFIERS.COLOR_NAME
export const DEFAULT_SIZE = DEFAULT_SKU_IDENTIFIERS.SIZE_NAME

/**
 * Both builders below give codes and names trimmed and non-empty, or fail; neither returns a
 * snapshot with gaps in them.
 */
export interface DocumentLineSnapshot {
  readonly skuBusinessId: string
  readonly productBusinessId: string
  readonly productCode: string
  readonly sku: string
  readonly colorName: string
  readonly sizeName: string
}

type Text = string | null | undefined

/**
 * `sku` and `skuCode` are alternatives: the second is used when the first is empty.
 */
export interface LineToSnapshot {
  readonly skuBusinessId: Text
  readonly productBusinessId: string
  readonly productCode: Text
  readonly sku?: Text
  readonly skuCode?: Text
  readonly colorName?: Text
  readonly sizeName?: Text
}

/**
 * Works from what the line itself carries, without the database. A missing or empty colour or size
 * becomes the default name, but one of blanks only counts as given and then fails in
 * requireSnapshotText.
 */
export function buildDocumentLineSnapshotCore(line: LineToSnapshot): DocumentLineSnapshot {
  // Serves the error messages only, to tell which line was at fault.
  const label = line.skuBusinessId || line.productBusinessId || 'unknown-line'
  return {
    skuBusinessId: requireSnapshotText(line.skuBusinessId, 'skuBusinessId', label),
    productBusinessId: line.productBusinessId,
    productCode: requireSnapshotText(line.productCode, 'productCode', label),
    sku: requireSnapshotText(line.sku || line.skuCode, 'sku', label),
    colorName: requireSnapshotText(line.colorName || DEFAULT_COLOR, 'colorName', label),
    sizeName: requireSnapshotText(line.sizeName || DEFAULT_SIZE, 'sizeName', label),
  }
}

export function fetchLatestSkuRecordsByBusinessIds(
  database: Database,
  tenantId: string,
  skuBusinessIds: ListedValues,
): Promise<readonly ProductSku[]> {
  return fetchLiveVersions(database, 'product_skus', tenantId, 'business_id', skuBusinessIds)
}

/** From the catalogue, by SKU, in the order asked for. Fails unless the catalogue knows all of them whole. */
export async function loadDocumentLineSnapshotsBySkuBusinessIds(
  database: Database,
  tenantId: string,
  skuBusinessIds: ListedValues,
): Promise<ReadonlyMap<string, DocumentLineSnapshot>> {
  // This list, not the fetched rows, decides the order of the result and which SKUs count as
  // missing.
  const ids = uniqueNonEmptyStrings(skuBusinessIds)
  const rows = await fetchLatestSkuRecordsByBusinessIds(database, tenantId, ids)
  const skus = new Map(rows.map((sku) => [sku.businessId, sku]))
  // One unknown SKU fails the whole load, and the message lists all that are missing, not just the
  // first.
  const missing = ids.filter((id) => !skus.has(id))
  if (missing.length > 0) fail(`Missing product_skus for skuBusinessIds: ${missing.join(', ')}`)

  const productIds = rows.map((sku) => sku.productBusinessId)
  // Neither read needs the other's result, so they run side by side.
  const [productCodes, names] = await Promise.all([
    readProductCodes(database, tenantId, productIds),
    readSpecNames(database, tenantId, rows),
  ])
  // A Map keeps the order of insertion: asked for B and A, it lists B first, even if the rows came
  // as A and B.
  return new Map(
    ids.flatMap((id) => {
      // After the check above each id has its SKU; the empty branch only satisfies the type of
      // `get`.
      const sku = skus.get(id)
      return sku ? [[id, snapshotOfSku(sku, productCodes, names)]] : []
    }),
  )
}

function snapshotOfSku(
  sku: ProductSku,
  productCodes: NamesById,
  names: NamesById,
): DocumentLineSnapshot {
  const { businessId, productBusinessId, colorId, sizeId } = sku
  if (!productBusinessId) fail(`SKU ${businessId} is missing productBusinessId`)
  // Tells a product that wasn't found from one whose code is blank, which fails further down with
  // another message.
  if (!productCodes.has(productBusinessId)) {
    const source = `skuBusinessId ${businessId} (productBusinessId=${productBusinessId})`
    fail(`Missing product snapshot source for ${source}`)
  }
  // A colour that was deleted has no name to fall back on.
  const nameOf = (id: string | null, unsplit: string) => (id ? names.get(id) : unsplit)
  // A SKU without a colour id gets DEFAULT_COLOR, while an id without a name yields undefined and
  // fails. Size works the same way.
  return {
    skuBusinessId: businessId,
    productBusinessId,
    productCode: requireSnapshotText(
      productCodes.get(productBusinessId),
      'productCode',
      businessId,
    ),
    sku: requireSnapshotText(sku.sku, 'sku', businessId),
    colorName: requireSnapshotText(nameOf(colorId, DEFAULT_COLOR), 'colorName', businessId),
    sizeName: requireSnapshotText(nameOf(sizeId, DEFAULT_SIZE), 'sizeName', businessId),
  }
}

/**
 * Returns the trimmed text, so " A1 " becomes "A1". The `||` matters: text of blanks only trims to
 * an empty string, which `??` would let through.
 */
function requireSnapshotText(value: Text, field: string, label: string): string {
  return value?.trim() || fail(`Missing ${field} for ${label}`)
}

/**
 * The return type `never` lets callers use this as the last operand of an expression, and narrows
 * `productBusinessId` to a string after its check.
 */
function fail(reason: string): never {
  throw new Error(`[DocumentLineSnapshotBuilder] ${reason}`)
}
