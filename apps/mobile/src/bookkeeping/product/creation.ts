/** Puts new products into the catalogue, with their SKUs, suppliers, pack unit and opening stock. */

import { tonelessPinyin } from '@corvane/shared/recognition'
import { assertProductForPersistence } from '@corvane/shared/records'
import { type Database, type Model, Q } from '@nozbe/watermelondb'
import { type Product, recordsOf } from '../../database/models'
import { latestByTenant } from '../../database/queries/versionedRows'
import { setFields } from '../../database/recordClass'
import { DEFAULT_COLOR, DEFAULT_SIZE } from '../lineSnapshots'
import { createOperationLogService } from '../services/operationLog'
import type { SkuRegistry } from '../skuRegistry'
import { buildInitStockMovementOps, type NewSkuInput } from './openingStock'
import { type PackConversionInput, resolvePackConversionPatchOps } from './packConversion'
import { ProductRefusal } from './refusal'
import { ensureSeedMasterDataReady } from './seedData'
import { type PreparedSkus, prepareSkus, type SkusToPrepare } from './skus'
import { prepareProductSupplierDiffOps, type SupplierLinkInput } from './supplierLinks'
import { firstVersion } from './versions'

export interface NewProduct {
  readonly spu: NewSpu
  /** One without names for a product that isn't split. */
  readonly skus: readonly NewSkuInput[]
  readonly suppliers?: readonly SupplierLinkInput[] | undefined
  readonly packConversion?: PackConversionInput | null | undefined
}

/**
 * The optional fields are settled in prepareSpu, so a caller may leave them out. The code must not
 * belong to another product; assertCodesAreFree refuses it otherwise.
 */
export interface NewSpu {
  readonly businessId: string
  readonly code: string
  readonly categoryId?: string | null | undefined
  readonly specMode: 'single' | 'multi'
  readonly costPrice?: number | null | undefined
  readonly retailPrice?: number | null | undefined
  readonly isPackPrice?: boolean | undefined
  readonly status?: 'active' | 'inactive' | undefined
  readonly barcode?: string | null | undefined
  readonly description?: string | null | undefined
  /** JSON of a list of media references. */
  readonly images?: string | undefined
}

export interface ProductAuthor {
  readonly tenantId: string
  /** Where the opening stock lies. */
  readonly shopId: string
  readonly userId: string
  /** The document during whose entry the products are created. */
  readonly originBillNo?: string | undefined
}

/** What a document or the product form needs of the catalogue. */
interface CatalogNeeds
  extends Pick<SkusToPrepare, 'skus' | 'productBusinessIds' | 'tradedProductIds'> {
  readonly products?: readonly NewProduct[] | undefined
}

/** Creates what is missing, in one go: a new product and an old one may share a new colour. */
export async function prepareCatalog(
  database: Database,
  author: ProductAuthor,
  { products = [], skus = [], ...goods }: CatalogNeeds,
): Promise<PreparedSkus> {
  const { tenantId } = author
  // Without new products neither the seed data nor the codes are looked at, as when a document
  // only adds a colour to an old product.
  const rows = products.length === 0 ? [] : await prepareSpus(database, author, products)
  // Lists the SKUs of all new products flat, each with the id of its product. A nameless SKU of
  // product P1 becomes one of P1 with DEFAULT_COLOR and DEFAULT_SIZE; an empty name counts as
  // missing too, because of the || operator.
  const skusOfProducts = products.flatMap(({ spu, skus: inputs }) =>
    inputs.map((sku) => ({
      ...sku,
      productBusinessId: spu.businessId,
      colorName: sku.colorName || DEFAULT_COLOR,
      sizeName: sku.sizeName || DEFAULT_SIZE,
    })),
  )
  // One call covers the SKUs of new and old products, so that a colour both need can be recognised
  // as the same. The new products go along as changedProducts, because they are only prepared so
  // far and a query wouldn't find them.
  const { ops, registry } = await prepareSkus(database, {
    tenantId,
    skus: [...skusOfProducts, ...skus],
    ...goods,
    changedProducts: rows,
  })
  // The parts come last because the opening stock needs the registry that prepareSkus returns.
  const parts = products.flatMap((product) => prepareParts(database, author, product, registry))
  // Nothing is written here. The caller has to write all the operations in one batch, or a product
  // could end up without its SKUs or its stock.
  return { ops: [...rows, ...ops, ...parts], registry }
}

/** A code names one product, or nobody knows which one a tag means. */
export async function assertCodesAreFree(
  database: Database,
  tenantId: string,
  codes: readonly string[],
): Promise<void> {
  const isTaken = Q.where('code', Q.oneOf([...codes]))
  // One rival is enough to refuse, so no more are fetched.
  const [rival] = await latestByTenant(database, 'products', tenantId, isTaken, Q.take(1)).fetch()
  // Finds a code given twice in the same call, which the database can't know of yet. In ['A1',
  // 'B2', 'A1'] the last entry has index 2 but indexOf gives 0, so 'A1' is the twin. Codes are
  // compared exactly as written, so two spellings of one code only meet here if they were made
  // canonical before, as newProductsOf does.
  const twin = codes.find((code, index) => codes.indexOf(code) !== index)
  const taken = rival?.code ?? twin
  if (taken !== undefined) {
    throw new ProductRefusal('PRODUCT_CODE_EXISTS', `款号「${taken}」已存在`)
  }
}

async function prepareSpus(
  database: Database,
  author: ProductAuthor,
  products: readonly NewProduct[],
): Promise<readonly Product[]> {
  const { tenantId } = author
  const { uncategorizedCategoryId } = await ensureSeedMasterDataReady(database, tenantId)
  const codes = products.map(({ spu }) => spu.code)
  // Has to come before the rows are prepared, so that a refused code leaves no half-prepared
  // products behind.
  await assertCodesAreFree(database, tenantId, codes)
  return products.map(({ spu }) => prepareSpu(database, author, spu, uncategorizedCategoryId))
}

function prepareSpu(
  database: Database,
  { tenantId, userId, originBillNo }: ProductAuthor,
  { businessId, ...spu }: NewSpu,
  uncategorizedCategoryId: string,
): Product {
  // Checks the input as it was given, before the defaults below are filled in and without the
  // business id, which was taken out above.
  assertProductForPersistence(spu)
  return recordsOf(database, 'products').prepareCreate((row) => {
    // An empty category id falls back to the uncategorised one, just as null does, because of ||.
    // Status, images and isPackPrice use ??, so there only a missing value is replaced and an
    // explicit false stays. The pinyin is derived from the code and has to be derived again
    // whenever the code changes.
    setFields(row, spu, firstVersion(), {
      tenantId,
      businessId,
      status: spu.status ?? 'active',
      images: spu.images ?? '[]',
      categoryId: spu.categoryId || uncategorizedCategoryId,
      pinyin: tonelessPinyin(spu.code),
      isPackPrice: spu.isPackPrice ?? false,
      createdBy: userId,
      originBillNo,
    })
  })
}

function prepareParts(
  database: Database,
  { tenantId, shopId, userId }: ProductAuthor,
  { spu, skus, suppliers = [], packConversion }: NewProduct,
  skuMap: SkuRegistry,
): readonly Model[] {
  // The same default as in prepareSpu, so that the pack conversion and the stored product agree on
  // whether the price is per pack.
  const { businessId: productBusinessId, isPackPrice = false } = spu
  const product = { tenantId, productBusinessId }
  const stock = { ...product, database, shopId, userId, skus, skuMap, spu, packConversion }
  // There is no existing conversion to compare with, since the product is only now being created.
  // For the same reason the supplier links below are compared with an empty list, which makes
  // every given supplier an addition.
  const conversion = { ...product, existing: undefined, isPackPrice, packConversion }
  return [
    ...buildInitStockMovementOps(stock),
    ...prepareProductSupplierDiffOps(database, tenantId, productBusinessId, [], suppliers),
    ...resolvePackConversionPatchOps(database, conversion),
    createOperationLogService(database).prepareLogOp({
      userId,
      tenantId,
      operationType: 'create',
      module: 'product',
      action: 'create_product',
      resourceType: 'product',
      resourceId: productBusinessId,
    }),
  ]
}
