/** Without a network a sale takes only colours, sizes and SKUs that the device already has. */

import { buildVisibleSkuBreakdown, cleanAttributeName } from '@corvane/shared/catalog'
import { isUnsplitAttributeName } from '@corvane/shared/recognition'
import { ValidationError } from '@corvane/shared/records'
import { type Database, Q } from '@nozbe/watermelondb'
import type { CartItem } from '../cart/line'
import { resolveCartLineQuantityState } from '../cart/spec/quantityState'
import { fetchByTenantAndFieldChunks } from '../database/queries/chunks'
import { latestByTenant } from '../database/queries/versionedRows'
import { createLogger } from '../log/logger'
import {
  isOfflineSalesOnlyPolicyActive,
  OFFLINE_NEW_SKU_ERROR,
} from '../services/offline/offlinePolicy'
import { readSpecNames } from './catalogueNames'
import { withPresentNames } from './materialise/presentNames'
import { readRemovedGoods } from './product/storedGoods'
import { buildSkuMaterializationKey } from './skuRegistry'

/**
 * The same text serves for a colour and for a size; which names were missing stands only in the
 * log entry that is written before it is thrown.
 */
export const OFFLINE_NEW_ATTRIBUTE_ERROR = '离线模式下不可新建颜色/尺码，请只使用已有颜色尺码'

/**
 * A name that is undefined, null or blank asks for nothing and passes the check.
 */
export interface SpecNames {
  readonly colorName?: string | null | undefined
  readonly sizeName?: string | null | undefined
}

export interface SoldSpec {
  readonly productBusinessId: string
  readonly colorName: string
  readonly sizeName: string
}

export interface OfflineInvalidSkuLine {
  readonly productCode: string
  readonly colorName: string
  readonly sizeName: string
}

/** The colours and sizes in which a product can be sold, as `buildSkuMaterializationKey` names them. */
type ProductSkuLookup = ReadonlySet<string>

const log = createLogger('OfflineSalesSkuValidation')

/**
 * Colours and sizes are looked up apart from each other and from the product. A line of a known
 * colour and a known size passes even if the product has no SKU of the two: that is for
 * `assertOfflineSalesSkuInputsAllowed` to find.
 */
export async function assertOfflineSalesAttributeInputsAllowed(
  database: Database,
  tenantId: string,
  lines: readonly SpecNames[],
): Promise<void> {
  // An empty list returns before the policy is asked, and without the policy no table is read.
  if (lines.length === 0 || !(await isOfflineSalesOnlyPolicyActive())) return
  const colors = namesToVerify(lines.map(({ colorName }) => colorName))
  const sizes = namesToVerify(lines.map(({ sizeName }) => sizeName))
  // Both tables are read before anything is thrown, so the log entry names missing colours and
  // sizes together.
  const missing = await Promise.all([
    findMissing(database, 'colors', tenantId, colors),
    findMissing(database, 'sizes', tenantId, sizes),
  ])
  if (missing.flat().length === 0) return
  log.warn('离线颜色/尺码校验未通过', { missing: missing.flat() })
  throw new ValidationError(OFFLINE_NEW_ATTRIBUTE_ERROR)
}

/**
 * Stops at the first line without a SKU and doesn't say which it was. For a cart,
 * `findOfflineSalesInvalidSkuLines` collects them instead of throwing.
 */
export async function assertOfflineSalesSkuInputsAllowed(
  database: Database,
  tenantId: string,
  lines: readonly SoldSpec[],
): Promise<void> {
  if (!(await isOfflineSalesOnlyPolicyActive())) return
  const lookupOf = createLookupReader(database, tenantId)
  for (const { productBusinessId, colorName, sizeName } of lines) {
    const lookup = await lookupOf(productBusinessId)
    // The key must come from the same function as those in the lookup, or no line would match.
    if (!lookup.has(buildSkuMaterializationKey(productBusinessId, colorName, sizeName))) {
      throw new ValidationError(OFFLINE_NEW_SKU_ERROR)
    }
  }
}

/** The cells of a cart that keep it from being sold now. */
export async function findOfflineSalesInvalidSkuLines(
  database: Database,
  tenantId: string,
  lines: readonly CartItem[],
): Promise<readonly OfflineInvalidSkuLine[]> {
  // An empty result therefore also means that the policy isn't active, not that each SKU was
  // found.
  if (!(await isOfflineSalesOnlyPolicyActive())) return []
  const lookupOf = createLookupReader(database, tenantId)
  const invalidLines: OfflineInvalidSkuLine[] = []
  // The lookup is keyed by names, not ids, so lines are compared under the names that
  // `withPresentNames` gives them.
  for (const line of await withPresentNames(database, tenantId, lines)) {
    // Lines without a product and lines not counted by cells are passed over, so they don't appear
    // in the result.
    if (!line.productBusinessId || !countsCells(line)) continue
    invalidLines.push(...invalidCellsOf(await lookupOf(line.productBusinessId), line))
  }
  if (invalidLines.length > 0) log.warn('离线 SKU 校验未通过', { invalidLines })
  return invalidLines
}

/**
 * Names are cleaned before the set is made, so two spellings that clean to the same name are
 * looked up once. Blank and unsplit names drop out here and can't be reported as missing.
 */
function namesToVerify(names: readonly (string | null | undefined)[]): readonly string[] {
  const cleaned = names.map((name) => cleanAttributeName(name ?? ''))
  return [...new Set(cleaned)].filter((name) => name !== '' && !isUnsplitAttributeName(name))
}

async function findMissing(
  database: Database,
  table: 'colors' | 'sizes',
  tenantId: string,
  names: readonly string[],
): Promise<readonly string[]> {
  // A deleted colour or size counts as missing, even if SKUs still refer to it.
  const live = [Q.where('is_deleted', false)]
  const rows = await fetchByTenantAndFieldChunks(database, table, tenantId, 'name', names, live)
  const known = new Set(rows.map(({ name }) => cleanAttributeName(name)))
  return names.filter((name) => !known.has(name))
}

/** Reads each product once. */
function createLookupReader(database: Database, tenantId: string) {
  // Holds promises rather than results, so a second request for a product shares a read that is
  // still under way. A failed read is kept too, but the map lives no longer than one check.
  const lookups = new Map<string, Promise<ProductSkuLookup>>()
  return (productBusinessId: string): Promise<ProductSkuLookup> => {
    const known = lookups.get(productBusinessId)
    if (known) return known
    const loading = loadProductSkuLookup(database, tenantId, productBusinessId)
    lookups.set(productBusinessId, loading)
    return loading
  }
}

async function loadProductSkuLookup(
  database: Database,
  tenantId: string,
  productBusinessId: string,
): Promise<ProductSkuLookup> {
  const ofProduct = Q.where('product_business_id', productBusinessId)
  const live = await latestByTenant(database, 'product_skus', tenantId, ofProduct).fetch()
  // A sale that is written anew may have goods that were removed since.
  const removed = await readRemovedGoods(database, tenantId, [productBusinessId])
  // A removed SKU and a live one may have the same colour and size; the set makes one key of them.
  const skus = [...live, ...removed.skus]
  const names = await readSpecNames(database, tenantId, skus)
  const keys = skus.flatMap(({ colorId, sizeId }) => {
    const colorName = names.get(colorId ?? '')
    const sizeName = names.get(sizeId ?? '')
    // A SKU whose colour or size has no name gets no key, so no line can match it.
    if (colorName === undefined || sizeName === undefined) return []
    return [buildSkuMaterializationKey(productBusinessId, colorName, sizeName)]
  })
  return new Set(keys)
}

/** A product that the catalogue doesn't split has one SKU, whatever colours and sizes its line tells apart. */
function countsCells(line: CartItem): boolean {
  // The quantity state is worked out as for a sale of an existing product, whatever scene or draft
  // mark the line carries.
  const sold = { ...line, scene: 'sales', isNewProductDraft: undefined } as const
  return line.specMode === 'multi' && resolveCartLineQuantityState(sold).quantitySource === 'matrix'
}

/**
 * If the lookup has 红/M alone and the line has 红 with M 2, L 0 and XL 1, only 红/XL comes back: M
 * is known, and L has no pieces to sell.
 */
function invalidCellsOf(
  lookup: ProductSkuLookup,
  { productBusinessId, productCode, skuState }: CartItem,
): readonly OfflineInvalidSkuLine[] {
  // Without a SKU state there are no cells to compare, so the line counts as valid.
  if (!skuState) return []
  return buildVisibleSkuBreakdown(skuState).flatMap(({ colorName, sizes }) =>
    sizes
      .filter(
        ({ sizeName, quantity }) =>
          quantity > 0 &&
          !lookup.has(buildSkuMaterializationKey(productBusinessId, colorName, sizeName)),
      )
      .map(({ sizeName }) => ({ productCode, colorName, sizeName })),
  )
}
