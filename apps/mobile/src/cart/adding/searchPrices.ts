/** What a product found by a search costs: in the catalogue, from a supplier, for a customer. */

import {
  firstExplicitCatalogPrice,
  readExplicitPrice,
  resolveCatalogCostUnitPrice,
  resolveRetailUnitPrice as resolveRetailPrice,
  resolveSupplierHistoryUnitPrice,
  type StoredPrice,
  unitPriceValue,
} from '@corvane/shared/money'
import type { CartSku } from '../line'
import { findSkuByContext, type SkuContext } from '../pricing/skuLookup'

export interface PricedProduct {
  readonly skus?: readonly CartSku[] | undefined
  readonly costPrice?: StoredPrice
  readonly retailPrice?: StoredPrice
  /** The product's main supplier and its price. */
  readonly supplierId?: string | null | undefined
  readonly supplierPrice?: StoredPrice
  readonly allSuppliers?:
    | readonly { readonly id: string; readonly price?: StoredPrice }[]
    | undefined
}

/** What a scene knows when it asks for the price of a product. */
export interface UnitPriceContext extends SkuContext {
  readonly product: PricedProduct
  readonly enteredUnitPrice?: StoredPrice
  readonly preferredSupplierId?: string | undefined
}

export type UnitPriceResolver = (context: UnitPriceContext) => number | undefined

interface PriceQuestion extends SkuContext {
  readonly product: PricedProduct
  readonly explicitUnitPrice?: StoredPrice
}

interface SupplierQuestion extends PriceQuestion {
  readonly preferredSupplierId?: string | undefined
  /** What the supplier took last time. */
  readonly lastDeal?: StoredPrice
}

export function resolveRetailUnitPrice(context: UnitPriceContext): number | undefined {
  return resolveSearchProductRetailPrice(questionOf(context))
}

export function resolveSupplierUnitPrice(context: UnitPriceContext): number | undefined {
  return resolveSearchProductPurchasePrice(questionOf(context))
}

export function resolveCostUnitPrice(context: UnitPriceContext): number | undefined {
  return resolveSearchProductCatalogCostPrice(questionOf(context))
}

export function resolveSearchProductCatalogCostPrice(question: PriceQuestion): number | undefined {
  const { explicitUnitPrice, product } = question
  const sku = skuOf(question)
  const productCostPrice = product.costPrice
  return unitPriceValue(resolveCatalogCostUnitPrice({ explicitUnitPrice, sku, productCostPrice }))
}

export function resolveSearchProductRetailPrice(question: PriceQuestion): number | undefined {
  const { explicitUnitPrice, product } = question
  const sku = skuOf(question)
  const productRetailPrice = product.retailPrice
  return unitPriceValue(resolveRetailPrice({ explicitUnitPrice, sku, productRetailPrice }))
}

export function resolveSearchProductPurchasePrice(question: SupplierQuestion): number | undefined {
  return (
    readExplicitPrice(question.explicitUnitPrice) ??
    resolveSearchProductSupplierHistoryPrice(question) ??
    resolveSearchProductCatalogCostPrice(question)
  )
}

export function resolveSearchProductSupplierHistoryPrice(
  question: SupplierQuestion,
): number | undefined {
  const { product, preferredSupplierId, lastDeal } = question
  if (!preferredSupplierId) return readExplicitPrice(lastDeal)
  return unitPriceValue(
    resolveSupplierHistoryUnitPrice({
      lastDeal,
      skuRegistered: skuOf(question)?.supplierPrice,
      spuRegistered: resolveSearchProductSpuRegisteredSupplierPrice(product, preferredSupplierId),
    }),
  )
}

export function resolveSearchProductSpuRegisteredSupplierPrice(
  { allSuppliers = [], supplierId, supplierPrice }: PricedProduct,
  askedId: string | undefined,
): number | undefined {
  if (!askedId) return undefined
  const registered = allSuppliers.find(({ id }) => id === askedId)?.price
  const ofMainSupplier = supplierId === askedId ? supplierPrice : undefined
  return firstExplicitCatalogPrice(registered, ofMainSupplier) ?? undefined
}

function questionOf({ enteredUnitPrice, ...context }: UnitPriceContext): SupplierQuestion {
  return { ...context, explicitUnitPrice: enteredUnitPrice }
}

function skuOf({ product, ...context }: PriceQuestion): CartSku | undefined {
  return findSkuByContext(product.skus ?? [], context)
}
