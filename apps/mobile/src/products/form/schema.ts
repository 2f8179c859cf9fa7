/** What the product form holds, how a stored product fills it, and what must be right before it is saved. */

import type { SpecMode } from '@corvane/shared/catalog'
import { isWritableUnitPrice } from '@corvane/shared/money'
import {
  createProductInputSchema,
  type MediaReference,
  parseMediaReferences,
} from '@corvane/shared/records'
import { z } from 'zod'
import type { Product } from '../../database/models'
import type { CreateDefaultValues } from './defaults'

export const PRODUCT_IMAGE_LIMIT = 1

/** Prices are per piece and quantities in pieces, whatever the form shows. */
export interface ProductFormValues extends CreateDefaultValues {
  readonly specMode: SpecMode
  readonly images: readonly MediaReference[]
  /** The opening stock of a product without colours and sizes. */
  readonly singleQuantity: number
}

/** One colour and size of a product. */
export interface ProductFormSku {
  readonly sku: string
  /** Missing until it is stored. */
  readonly skuBusinessId?: string | undefined
  readonly colorId: string | null
  readonly sizeId: string | null
  readonly colorName: string
  readonly sizeName: string
  /** Null: what the product costs, and sells for. */
  readonly retailPrice: number | null
  readonly costPrice: number | null
  readonly inventory: number
}

const nullableText = z.string().nullish()

const productSupplierInputSchema = z.object({
  supplierId: z.guid('请选择供应商'),
  supplierProductCode: nullableText,
  supplierPrice: z.number().min(0, '价格不能为负数').nullish(),
  isDefault: z
    .boolean()
    .nullish()
    .transform((isDefault) => isDefault ?? false),
  remark: nullableText,
})

/** Larger ones fit into amounts, but into no SKU. */
const price = createProductInputSchema.shape.costPrice.refine(
  (value) => value === null || value === undefined || isWritableUnitPrice(value),
  '价格超出范围',
)

const productSchema = createProductInputSchema.extend({
  costPrice: price,
  retailPrice: price,
  categoryId: nullableText,
  description: nullableText,
  barcode: nullableText,
  suppliers: z.array(productSupplierInputSchema).optional(),
})

export type ProductFormErrors = Readonly<Record<string, string>>

/** By field. */
export function checkProductForm({ images, ...values }: ProductFormValues): ProductFormErrors {
  const checked = productSchema.safeParse({
    ...values,
    code: values.code.trim(),
    images: JSON.stringify(images),
  })
  const issues = checked.error?.issues ?? []
  return Object.fromEntries(
    [...issues].reverse().map(({ path, message }) => [String(path[0]), message]),
  )
}

type StoredFields = Pick<
  Product,
  | 'code'
  | 'categoryId'
  | 'retailPrice'
  | 'costPrice'
  | 'barcode'
  | 'description'
  | 'status'
  | 'specMode'
  | 'images'
>

export function deriveProductFieldPatch(
  product: Partial<{ readonly [Field in keyof StoredFields]: StoredFields[Field] | null }>,
): Omit<ProductFormValues, 'suppliers' | 'singleQuantity'> {
  return {
    code: product.code ?? '',
    categoryId: product.categoryId ?? undefined,
    retailPrice: product.retailPrice ?? null,
    costPrice: product.costPrice ?? null,
    barcode: product.barcode ?? '',
    description: product.description ?? '',
    // Also for goods that another device has discontinued: saving writes only what the user changes.
    status: product.status === 'inactive' ? 'inactive' : 'active',
    specMode: product.specMode === 'single' ? 'single' : 'multi',
    images: parseMediaReferences(product.images).slice(0, PRODUCT_IMAGE_LIMIT),
  }
}

interface StoredSku {
  readonly sku?: string | null | undefined
  readonly businessId?: string | null | undefined
  readonly colorId?: string | null | undefined
  readonly sizeId?: string | null | undefined
  readonly colorName?: string | null | undefined
  readonly sizeName?: string | null | undefined
  readonly costPrice?: number | null | undefined
  readonly retailPrice?: number | null | undefined
}

export function deriveSkuItemsFromDbSkus(
  skus: readonly StoredSku[],
  stock?: ReadonlyMap<string, number>,
): readonly ProductFormSku[] {
  return skus.map(({ businessId, ...sku }) => ({
    sku: sku.sku ?? '',
    skuBusinessId: businessId ?? undefined,
    colorId: sku.colorId ?? null,
    sizeId: sku.sizeId ?? null,
    colorName: sku.colorName ?? '',
    sizeName: sku.sizeName ?? '',
    retailPrice: sku.retailPrice ?? null,
    costPrice: sku.costPrice ?? null,
    inventory: stock?.get(businessId ?? '') ?? 0,
  }))
}
