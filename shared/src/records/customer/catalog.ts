/** The goods that a customer can order in the mini-program. */

import { z } from 'zod'
import { isSkipSkuAttributeName } from '../../catalog/codes/codes'
import { UNCATEGORIZED_CATEGORY_NAME } from '../../catalog/codes/seedData'
import { normalizeTextContainsQuery } from '../../catalog/codes/textSearch'
import { fitsDecimalBounds } from '../../money/decimalBounds'
import { decimalAmountSchema } from '../decimals'
import { productSpecModeSchema } from '../entities/enumerations'
import { createApiSuccessSchema } from '../envelope'
import { count, packFields, pageSize, wechatMiniProductImageFieldsSchema } from './contractFields'

export const WECHAT_MINI_CATALOG_ALL_CATEGORY_ID = '__all__'
export const WECHAT_MINI_CATALOG_UNCATEGORIZED_CATEGORY_ID = '__uncategorized__'

export const decimalPiecePriceSchema = z
  .number()
  .min(0, '单价不能小于0')
  .refine((price) => fitsDecimalBounds(price, 19, 8), '单价超出范围或小数超过8位')

export const wechatMiniOrderCatalogQuerySchema = z.object({
  search: z.string().optional(),
  categoryId: z.string().optional(),
  cursor: z.string().optional(),
  limit: pageSize,
})

export const wechatMiniOrderCatalogCategorySchema = z.object({
  categoryId: z.string().nullable(),
  name: z.string().min(1),
  sortOrder: z.number().int(),
})

export const wechatMiniOrderCatalogSkuSchema = z.object({
  skuBusinessId: z.guid(),
  colorName: z.string(),
  sizeName: z.string(),
  specLabel: z.string().min(1),
  unitPrice: decimalPiecePriceSchema,
  displayUnitPrice: decimalAmountSchema.optional(),
  ...packFields,
})

export const wechatMiniOrderCatalogProductSchema = z.object({
  productBusinessId: z.guid(),
  productCode: z.string().min(1),
  categoryId: z.string().nullable(),
  specMode: productSpecModeSchema,
  skus: z.array(wechatMiniOrderCatalogSkuSchema).min(1),
  ...wechatMiniProductImageFieldsSchema.shape,
})

export const wechatMiniOrderCatalogDataSchema = z.object({
  categories: z.array(wechatMiniOrderCatalogCategorySchema).optional(),
  products: z.array(wechatMiniOrderCatalogProductSchema),
  total: count,
  nextCursor: z.string().nullable(),
})
export const wechatMiniOrderCatalogResponseSchema = createApiSuccessSchema(
  wechatMiniOrderCatalogDataSchema,
)

export interface CatalogCategory {
  readonly categoryId: string | null
  readonly name: string
}

export interface CatalogEntry {
  readonly productBusinessId: string
  readonly productCode: string
  readonly categoryId?: string | null | undefined
  readonly originCreatedAtMs: number
}

interface CatalogFilter {
  readonly search?: string | undefined
  readonly categoryId?: string | null | undefined
  readonly categories: readonly CatalogCategory[]
}

export function normalizeWechatMiniCatalogSearch(search?: string): string {
  return normalizeTextContainsQuery(search ?? '')
}

export function matchesWechatMiniCatalogSearch(text: string, search?: string): boolean {
  return text.toLowerCase().includes(normalizeWechatMiniCatalogSearch(search))
}

export function matchesWechatMiniCatalogCategoryFilter(
  productCategoryId: string | null,
  filter: string,
  categories: readonly CatalogCategory[],
): boolean {
  if (filter === WECHAT_MINI_CATALOG_UNCATEGORIZED_CATEGORY_ID) return !productCategoryId
  // The business's own category of this name also collects the products without one.
  const collectsTheRest = categories.some(
    ({ name, categoryId }) => name === UNCATEGORIZED_CATEGORY_NAME && categoryId === filter,
  )
  return productCategoryId === filter || (collectsTheRest && !productCategoryId)
}

export function filterWechatMiniCatalogProducts<Entry extends CatalogEntry>(
  entries: readonly Entry[],
  { search, categoryId, categories }: CatalogFilter,
): Entry[] {
  const everyCategory = !categoryId || categoryId === WECHAT_MINI_CATALOG_ALL_CATEGORY_ID
  return entries.filter(
    (entry) =>
      (everyCategory ||
        matchesWechatMiniCatalogCategoryFilter(entry.categoryId ?? null, categoryId, categories)) &&
      matchesWechatMiniCatalogSearch(entry.productCode, search),
  )
}

export function compareWechatMiniCatalogProductsByOriginCreatedDesc(
  a: CatalogEntry,
  b: CatalogEntry,
): number {
  return (
    b.originCreatedAtMs - a.originCreatedAtMs ||
    a.productBusinessId.localeCompare(b.productBusinessId)
  )
}

export function sortWechatMiniCatalogProducts<Entry extends CatalogEntry>(
  entries: readonly Entry[],
): Entry[] {
  return [...entries].sort(compareWechatMiniCatalogProductsByOriginCreatedDesc)
}

type Prices = Readonly<Record<string, number | null | undefined>>

interface CustomerPrices {
  readonly retailPrice: number
  readonly skuLatestPiece?: number | null | undefined
  readonly productLatestPiece?: number | null | undefined
}

/** What the customer last paid comes before the catalogue; a last price of 0 counts. */
export function overlayCustomerHistoryPriceOntoCatalog(prices: CustomerPrices): number {
  return prices.skuLatestPiece ?? prices.productLatestPiece ?? prices.retailPrice
}

export function overlayCatalogSkuRowsWithCustomerHistoryPrices<
  Row extends {
    readonly skuBusinessId: string
    readonly productBusinessId: string
    readonly unitPrice: number
  },
>(
  rows: readonly Row[],
  latest: {
    readonly skuLatestPieceByBusinessId: Prices
    readonly productLatestPieceByBusinessId: Prices
  },
): Row[] {
  return rows.map((row) => ({
    ...row,
    unitPrice: overlayCustomerHistoryPriceOntoCatalog({
      retailPrice: row.unitPrice,
      skuLatestPiece: latest.skuLatestPieceByBusinessId[row.skuBusinessId],
      productLatestPiece: latest.productLatestPieceByBusinessId[row.productBusinessId],
    }),
  }))
}

export function buildWechatMiniOrderSpecLabel(spec: {
  readonly colorName?: string | null | undefined
  readonly sizeName?: string | null | undefined
}): string {
  const names = [spec.colorName, spec.sizeName].map((name) => name?.trim() ?? '')
  return names.filter((name) => name && !isSkipSkuAttributeName(name)).join(' / ') || '默认规格'
}
