/** Changes a product, and what of its SKUs, suppliers and pack unit follows from that. */

import {
  isInventorySaleProductCode,
  renameSkuCode,
  SYSTEM_SEED_PROTECTED_ERROR_CODE,
  systemSeedProductProtectedMessage,
} from '@corvane/shared/catalog'
import { areCatalogPricesEqual, type StoredPrice } from '@corvane/shared/money'
import { tonelessPinyin } from '@corvane/shared/recognition'
import {
  assertValidChange,
  parseMediaReferences,
  validateProductForPersistence,
} from '@corvane/shared/records'
import { type Database, type Model, Q } from '@nozbe/watermelondb'
import type { Product, ProductSku } from '../../database/models'
import { latestByTenant } from '../../database/queries/versionedRows'
import { DEFAULT_COLOR, DEFAULT_SIZE } from '../lineSnapshots'
import { withPresentSkuNames } from '../materialise/presentNames'
import { createOperationLogService } from '../services/operationLog'
import { createProductAggregate } from './aggregate'
import { assertCodesAreFree, type NewSpu } from './creation'
import type { NewSkuInput } from './openingStock'
import {
  fetchPackConversionToPatch,
  type PackConversionInput,
  resolvePackConversionPatchOps,
} from './packConversion'
import { ProductRefusal } from './refusal'
import { type ProductOfSkus, prepareSkus } from './skus'
import {
  fetchSupplierLinks,
  prepareProductSupplierDiffOps,
  type SupplierLinkInput,
} from './supplierLinks'
import { prepareNextVersion } from './versions'

export interface ProductUpdate {
  readonly productBusinessId: string
  /** Only what changes. */
  readonly spu?: Partial<Omit<NewSpu, 'businessId' | 'code'>> | undefined
  /**
   * A blank code, or one equal to the present code after trimming, renames nothing.
   */
  readonly rename?: { readonly newCode: string } | undefined
  /**
   * Prices for single SKUs. They win over what the SKU would take over from the product.
   */
  readonly skuPriceUpdates?: readonly SkuPriceUpdate[] | undefined
  /** Colours and sizes that the product gets in addition. */
  readonly skuUpserts?: readonly NewSkuInput[] | undefined
  /** All of them, if any changes. */
  readonly suppliers?: readonly SupplierLinkInput[] | undefined
  readonly packConversion?: PackConversionInput | null | undefined
  /**
   * With emptyImages the update is refused if the product has a picture by now, so that it can't
   * replace one unnoticed.
   */
  readonly preconditions?: { readonly emptyImages?: boolean | undefined } | undefined
}

/**
 * A price that is null or left out doesn't clear the SKU's price; the SKU then follows the product
 * or keeps what it has.
 */
export interface SkuPriceUpdate {
  readonly skuBusinessId: string
  readonly costPrice?: StoredPrice
  readonly retailPrice?: StoredPrice
}

/**
 * Checks first, reads next and prepares last. It returns the records for the caller to write and
 * saves nothing itself. A refusal is thrown before any SKU or supplier is read.
 */
export async function prepareProductUpdate(
  database: Database,
  { tenantId, userId }: { readonly tenantId: string; readonly userId: string },
  update: ProductUpdate,
): Promise<readonly Model[]> {
  const { productBusinessId, spu = {}, packConversion, skuUpserts = [], suppliers } = update
  const aggregate = createProductAggregate(database)
  const product = await aggregate.readSpuForUpdate(tenantId, productBusinessId)
  // The fallback catches the empty string too: ' 8802 ' becomes '8802', while '  ' leaves the
  // present code.
  const code = update.rename?.newCode.trim() || product.code
  // The code is validated only if it really changes, so an old code doesn't stand in the way of
  // other edits.
  const changes = { ...spu, ...(code !== product.code && { code }) }
  assertValidChange(validateProductForPersistence(changes), changes)
  await assertAllowed(database, product, code, update)

  const ofProduct = Q.where('product_business_id', productBusinessId)
  // An empty colour or size name gets the default just as a missing one does, hence || and not ??.
  const newSkus = (await withPresentSkuNames(database, tenantId, skuUpserts)).map((sku) => ({
    ...sku,
    productBusinessId,
    colorName: sku.colorName || DEFAULT_COLOR,
    sizeName: sku.sizeName || DEFAULT_SIZE,
  }))
  // The new SKUs are prepared along with the reads. They are given the changed product explicitly,
  // because its row is not updated until further down.
  const [skus, links, existing, added] = await Promise.all([
    latestByTenant(database, 'product_skus', tenantId, ofProduct).fetch(),
    fetchSupplierLinks(database, tenantId, productBusinessId),
    fetchPackConversionToPatch(database, tenantId, productBusinessId),
    prepareSkus(database, {
      tenantId,
      skus: newSkus,
      changedProducts: [asChanged(product, { ...spu, code })],
    }),
  ])
  // The pack unit follows the flag as it will be after this update: the new one if it is named,
  // otherwise the stored one.
  const { isPackPrice = product.isPackPrice } = spu
  const conversion = { tenantId, productBusinessId, existing, isPackPrice, packConversion }
  // Late sales may still name it.
  const former = code === product.code ? undefined : { code: product.code }
  // The pinyin is derived from the code, so the two change together. Without a rename this is
  // undefined, and spreading it below adds nothing.
  const renaming = former && { code, pinyin: tonelessPinyin(code) }
  // Suppliers that are left out leave the links alone, whereas an empty list is still a list and
  // is compared with the stored links. The log entry is part of the same list, and it holds the
  // former code only after a rename.
  return [
    // The SKUs first: they are compared with the product as it still is.
    ...skus.flatMap((sku) => prepareSkuChange(sku, product, code, update)),
    ...aggregate.prepareSpuUpdate(product, { ...spu, ...renaming }),
    ...added.ops,
    ...(suppliers
      ? prepareProductSupplierDiffOps(database, tenantId, productBusinessId, links, suppliers)
      : []),
    ...resolvePackConversionPatchOps(database, conversion),
    createOperationLogService(database).prepareLogOp({
      userId,
      tenantId,
      operationType: 'update',
      module: 'product',
      action: 'update_product',
      resourceType: 'product',
      resourceId: productBusinessId,
      changes: former,
    }),
  ]
}

/**
 * The picture condition holds for every update, the two checks of the code only for a rename.
 */
async function assertAllowed(
  database: Database,
  product: Product,
  code: string,
  { preconditions }: ProductUpdate,
): Promise<void> {
  if (preconditions?.emptyImages && parseMediaReferences(product.images).length > 0) {
    throw new ProductRefusal('PRODUCT_ALREADY_HAS_IMAGE', '商品已有图片')
  }
  // An unchanged code must not be tested for being free, since this product itself holds it. It
  // also means that an inventory sale product passes here as long as it keeps its code.
  if (code === product.code) return
  if (isInventorySaleProductCode(product.code)) {
    throw new ProductRefusal(
      SYSTEM_SEED_PROTECTED_ERROR_CODE,
      systemSeedProductProtectedMessage(product.code),
    )
  }
  await assertCodesAreFree(database, product.tenantId, [code])
}

/** New SKUs take the new code and prices, while the row still has the old ones. */
function asChanged(
  product: Product,
  {
    code,
    costPrice = product.costPrice,
    retailPrice = product.retailPrice,
    isPackPrice = product.isPackPrice,
  }: Partial<NewSpu> & Pick<NewSpu, 'code'>,
): ProductOfSkus {
  // Identity and origin come from the row, code and prices from the change. A price that is left
  // out falls back to the row, but an explicit null stays null.
  const { id, tenantId, businessId, originBillNo } = product
  return { id, tenantId, businessId, code, costPrice, retailPrice, isPackPrice, originBillNo }
}

/**
 * Gives the next version of one SKU, or nothing if neither its code nor its prices change. The
 * product must still hold its old code and prices, because both serve for comparison.
 */
function prepareSkuChange(
  sku: ProductSku,
  product: Product,
  code: string,
  { spu = {}, skuPriceUpdates = [] }: ProductUpdate,
): readonly Model[] {
  // If a SKU is listed twice, the first entry counts.
  const own = skuPriceUpdates.find(({ skuBusinessId }) => skuBusinessId === sku.businessId)
  // A price of its own comes first, then the product's new price if the SKU follows it, then the
  // price it has. Say the product goes from 20 to 25: a SKU at 20 or without a price gets 25, one
  // at 22 keeps 22.
  const updates = {
    sku: renameSkuCode(sku.sku, product.code, code),
    costPrice: own?.costPrice ?? followingPrice(sku, product, spu, 'costPrice'),
    retailPrice: own?.retailPrice ?? followingPrice(sku, product, spu, 'retailPrice'),
  }
  // Prices are compared by the catalogue's rule and not with ===, as stored prices need not be
  // plain numbers.
  const isSame =
    updates.sku === sku.sku &&
    areCatalogPricesEqual(updates.costPrice, sku.costPrice) &&
    areCatalogPricesEqual(updates.retailPrice, sku.retailPrice)
  return isSame ? [] : [prepareNextVersion(sku, { eventType: 'updated', updates })]
}

/** Older files hold 0 where nobody has set a price. */
export function isPriceOfProduct(price: StoredPrice, ofProduct: StoredPrice): boolean {
  // An unset price, 0 included, counts as the product's own, so such a SKU follows whatever the
  // product costs.
  return !price || areCatalogPricesEqual(price, ofProduct)
}

/** The till takes a SKU's price first: one that was the product's goes along with it. */
function followingPrice(
  sku: ProductSku,
  product: Product,
  spu: NonNullable<ProductUpdate['spu']>,
  price: 'costPrice' | 'retailPrice',
): number | null {
  // Undefined means that the update doesn't touch this price. Null is a new value, and a following
  // SKU takes it over.
  const next = spu[price]
  const isFollowing = isPriceOfProduct(sku[price], product[price])
  return next !== undefined && isFollowing ? next : sku[price]
}
