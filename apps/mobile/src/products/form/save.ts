/** What is written when the product form is saved, by what it was opened for. */

import { type MatrixPricingState, readPackDisplayRatio, toBaseQty } from '@corvane/shared/catalog'
import {
  canonicalizeProductBarcodeIdentity,
  canonicalizeProductCodeIdentity,
  isSameStoredProductCode,
} from '@corvane/shared/recognition'
import type { NewProduct } from '../../bookkeeping/product/creation'
import type { ProductUpdate } from '../../bookkeeping/product/update'
import { correctDraft, findPackCorrection } from '../../cart/packCorrection'
import type { PurchaseProductDraft } from '../../cart/purchaseDraft/draft'
import { applyFormSubmitToDraft } from '../../cart/purchaseDraft/form'
import {
  type PurchaseDraftHandoffData,
  purchaseDraftToHandoffData,
} from '../../cart/purchaseDraft/handoff'
import { matrixPricingToFormSkus } from '../../cart/purchaseDraft/matrixPricing'
import {
  buildSalesDraftHandoff,
  type ProductEditorDraft,
  type SalesDraftHandoff,
} from '../../cart/salesDraft/editor'
import type { ProductFormPackSubmit } from './packSubmit'
import type { ProductFormSku, ProductFormValues } from './schema'
import { skuComboKey } from './skuRows'
import type { StoredProduct } from './storedProduct'

interface FormToSave {
  readonly values: ProductFormValues
  readonly pack: ProductFormPackSubmit
}

export interface NewProductToSave extends FormToSave {
  /** The colours and sizes, also while the product has none. */
  readonly pricing: MatrixPricingState
  readonly retailManuallyEdited: boolean
}

export interface StoredProductToSave extends FormToSave {
  readonly skus: readonly ProductFormSku[]
  /** Keys of the SKUs that the user priced. */
  readonly pricedKeys: readonly string[]
}

export function buildNewProduct(
  businessId: string,
  { values, pack, pricing }: NewProductToSave,
): NewProduct {
  const { costPrice, retailPrice, specMode, singleQuantity } = values
  const skus =
    specMode === 'single'
      ? [{ costPrice, retailPrice, initialQty: singleQuantity }]
      : matrixPricingToFormSkus(pricing, values.code).map(({ inventory, ...sku }) => ({
          colorId: sku.colorId,
          sizeId: sku.sizeId,
          colorName: sku.colorName,
          sizeName: sku.sizeName,
          costPrice: sku.costPrice,
          retailPrice: sku.retailPrice,
          initialQty: inventory,
        }))
  const spu = {
    businessId,
    code: canonicalizeProductCodeIdentity(values.code),
    categoryId: values.categoryId,
    costPrice,
    retailPrice,
    isPackPrice: pack.resolvedIsPackPrice,
    specMode,
    status: values.status,
    barcode: barcodeOf(values),
    description: descriptionOf(values),
    images: JSON.stringify(values.images),
  }
  return {
    spu,
    skus,
    suppliers: pricedSuppliers(values),
    packConversion: pack.packConversion,
  }
}

/** Only what the user changed: another device may have changed the rest meanwhile. */
export function buildProductUpdate(
  { productBusinessId, values: before, pack: storedPack, skus: storedSkus }: StoredProduct,
  { values, pack, skus, pricedKeys }: StoredProductToSave,
): ProductUpdate {
  const { costPrice, retailPrice, status, specMode, categoryId, suppliers } = values
  const ifChanged = <Value>(value: Value, old: Value) => (value === old ? undefined : value)
  const spu = {
    costPrice: ifChanged(costPrice, before.costPrice),
    retailPrice: ifChanged(retailPrice, before.retailPrice),
    categoryId: ifChanged(categoryId, before.categoryId),
    status: ifChanged(status, before.status),
    barcode: ifChanged(barcodeOf(values), barcodeOf(before)),
    description: ifChanged(descriptionOf(values), descriptionOf(before)),
    images: isSame(values.images, before.images) ? undefined : JSON.stringify(values.images),
    isPackPrice: ifChanged(pack.resolvedIsPackPrice, storedPack.isPackPrice ?? false),
    ...(specMode !== before.specMode && { specMode }),
  }
  const isSingle = specMode === 'single'
  const priced = isSingle
    ? storedSkus.map(({ skuBusinessId }) => ({
        skuBusinessId,
        costPrice: spu.costPrice,
        retailPrice: spu.retailPrice,
      }))
    : skus.filter((sku) => pricedKeys.includes(skuComboKey(sku)))
  const newCode = canonicalizeProductCodeIdentity(values.code)
  return {
    productBusinessId,
    spu,
    rename: isSameStoredProductCode(before.code, newCode) ? undefined : { newCode },
    skuPriceUpdates: priced.flatMap(({ skuBusinessId, costPrice: cost, retailPrice: retail }) =>
      skuBusinessId ? [{ skuBusinessId, costPrice: cost, retailPrice: retail }] : [],
    ),
    skuUpserts: isSingle
      ? []
      : skus
          .filter(({ skuBusinessId }) => skuBusinessId === undefined)
          .map((sku) => ({
            colorId: sku.colorId,
            sizeId: sku.sizeId,
            colorName: sku.colorName,
            sizeName: sku.sizeName,
            // Without one of its own it takes the product's, which may be another by now.
            costPrice: sku.costPrice,
            retailPrice: sku.retailPrice,
          })),
    suppliers: isSame(suppliers, before.suppliers) ? undefined : pricedSuppliers(values),
    packConversion: isSamePack(pack.packConversion, storedPack) ? undefined : pack.packConversion,
  }
}

/** What a restart has brought back lacks the fields that were undefined. */
function isSame(one: unknown, other: unknown): boolean {
  return JSON.stringify(one) === JSON.stringify(other)
}

function isSamePack(
  wanted: ProductFormPackSubmit['packConversion'],
  stored: StoredProduct['pack'],
) {
  return (
    wanted?.packRatio === (stored.packRatio ?? undefined) &&
    wanted?.packUnitName === (stored.packUnitName ?? undefined)
  )
}

/**
 * The quantities of a purchase are typed on its line: the form leaves them alone. A new line begins with one of the
 * unit that it is counted in.
 */
export function buildPurchaseDraftHandoff(
  opened: PurchaseProductDraft,
  { values, pack, pricing, retailManuallyEdited }: NewProductToSave,
): PurchaseDraftHandoffData {
  const { costPrice, retailPrice, categoryId, specMode, images } = values
  const code = canonicalizeProductCodeIdentity(values.code)
  const { packRatio } = pack.draftPackFields
  const draft = correctDraft(opened, findPackCorrection(opened, packRatio))
  const lineQuantity = draft.cartItemId
    ? draft.lineQuantity
    : toBaseQty(1, readPackDisplayRatio(pack.draftPackFields))
  const submitted = applyFormSubmitToDraft(
    { ...draft, retailManuallyEdited, lineQuantity },
    {
      values: {
        code,
        costPrice,
        retailPrice,
        categoryId,
        barcode: barcodeOf(values) ?? undefined,
        description: descriptionOf(values) ?? undefined,
      },
      skus: matrixPricingToFormSkus(pricing, code),
      pricing,
      images,
      specMode,
      pack: pack.draftPackFields,
      quantitySource: 'draft',
    },
  )
  return purchaseDraftToHandoffData(submitted)
}

export function buildSalesDraftToSave(
  opened: ProductEditorDraft,
  { values, pack, pricing, retailManuallyEdited }: NewProductToSave,
): SalesDraftHandoff {
  const { isPackPrice, packRatio, packUnitName } = pack.draftPackFields
  return buildSalesDraftHandoff({
    // A retail price that only follows the pack is no new price for the sale.
    editorDraft: correctDraft(opened, findPackCorrection(opened, packRatio)),
    editedPricing: pricing,
    specMode: values.specMode,
    code: canonicalizeProductCodeIdentity(values.code),
    costPrice: values.costPrice,
    retailPrice: values.retailPrice,
    retailManuallyEdited,
    singleQuantity: values.singleQuantity,
    categoryId: values.categoryId,
    barcode: barcodeOf(values) ?? undefined,
    description: values.description,
    images: values.images,
    isPackPrice,
    packRatio,
    packUnitName,
  })
}

function barcodeOf({ barcode }: ProductFormValues): string | null {
  return canonicalizeProductBarcodeIdentity(barcode) || null
}

function descriptionOf({ description }: ProductFormValues): string | null {
  return description.trim() || null
}

/** Who was only named asks what the goods cost. */
function pricedSuppliers({ suppliers, costPrice }: ProductFormValues) {
  return suppliers.map(({ supplierPrice, ...supplier }) => ({
    ...supplier,
    supplierPrice: supplierPrice ?? costPrice,
  }))
}
