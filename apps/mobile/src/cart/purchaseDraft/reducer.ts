/**
 * Every edit of a purchase draft. A refused action gives back the very same record, an accepted one a new
 * record: callers write to the cart only when they got another.
 */

import type {
  MatrixPricingState,
  SkuCatalogColor,
  SpecAxisValue,
  SpecMode,
} from '@corvane/shared/catalog'
import type { StoredPrice } from '@corvane/shared/money'
import { correctDraft, findPackCorrection } from '../packCorrection'
import { type DraftProductMeta, type PurchaseProductDraft, wholePieces } from './draft'
import {
  applyQuickPrice,
  type CellPriceEdit,
  type PriceSource,
  type StyleCostEdit,
  setCellPrice,
  setStyleCost,
  setStyleRetail,
} from './priceEdits'
import {
  addSpecValue,
  hydrateDraftPricing,
  removeSpecValue,
  renameDraftCatalogEntry,
  setCellQuantity,
  switchSpecMode,
} from './specEdits'

/**
 * `StyleCostEdit` brings its own `type` and so stands for two actions, while `CellPriceEdit` has
 * none and gets it here.
 */
export type PurchaseDraftAction =
  | { readonly type: 'SET_SPEC_MODE'; readonly specMode: SpecMode }
  | StyleCostEdit
  | {
      readonly type: 'SET_SPU_RETAIL'
      readonly value: StoredPrice
      /**
       * Left out, it counts as "user": the price then marks the retail as typed, and null is
       * refused.
       */
      readonly source?: PriceSource | undefined
    }
  | (CellPriceEdit & { readonly type: 'SET_ALLOCATION_PRICE' })
  | {
      readonly type: 'SET_ALLOCATION_QTY'
      readonly colorId: string
      readonly sizeId: string
      readonly quantity: number
    }
  | { readonly type: 'ADD_COLOR'; readonly color: SkuCatalogColor }
  | { readonly type: 'ADD_SIZE'; readonly size: SpecAxisValue }
  | { readonly type: 'DELETE_COLOR'; readonly colorId: string }
  | { readonly type: 'DELETE_SIZE'; readonly sizeId: string }
  | { readonly type: 'RENAME_COLOR'; readonly colorId: string; readonly name: string }
  | { readonly type: 'RENAME_SIZE'; readonly sizeId: string; readonly name: string }
  | {
      /**
       * Carries no colour id; the prices go to the pricing of the whole draft.
       */
      readonly type: 'APPLY_QUICK_PRICE_FOR_COLOR'
      readonly applyCost: boolean
      readonly costPrice?: StoredPrice
      readonly applyRetail: boolean
      readonly retailPrice?: StoredPrice
    }
  | { readonly type: 'SET_META'; readonly meta: DraftProductMeta }
  | { readonly type: 'SET_LINE_QUANTITY'; readonly quantity: number }
  | { readonly type: 'SET_PRODUCT_CODE'; readonly productCode: string }
  | { readonly type: 'SET_EXPANDED'; readonly isExpanded: boolean }
  | { readonly type: 'HYDRATE_PRICING'; readonly pricing: MatrixPricingState }
  | {
      readonly type: 'SET_PACK_CONVERSION'
      readonly packUnitName: string | null
      readonly packRatio: number | null
      /**
       * Left out, the draft keeps the value it has.
       */
      readonly productIsPackPrice?: boolean | undefined
    }

/**
 * Holds hardly any rules itself. The helpers decide whether an edit is refused, and they must then
 * return `draft` itself and not a copy, or callers would take the refusal for a change.
 */
export function purchaseProductDraftReducer(
  draft: PurchaseProductDraft,
  action: PurchaseDraftAction,
): PurchaseProductDraft {
  switch (action.type) {
    case 'SET_SPEC_MODE':
      return switchSpecMode(draft, action.specMode)
    case 'SET_SPU_COST':
    // Both go the same way because `setStyleCost` reads `type` again, to decide whether cells with
    // their own cost are spared.
    case 'UNIFY_DEAL_COST':
      return setStyleCost(draft, action)
    case 'SET_SPU_RETAIL':
      return setStyleRetail(draft, action.value, action.source)
    case 'SET_ALLOCATION_PRICE':
      return setCellPrice(draft, action)
    case 'SET_ALLOCATION_QTY':
      return setCellQuantity(draft, action.colorId, action.sizeId, action.quantity)
    case 'ADD_COLOR':
      // Colours are `axis1` and sizes `axis2`, here and in the cases below.
      return addSpecValue(draft, 'axis1', action.color)
    case 'ADD_SIZE':
      return addSpecValue(draft, 'axis2', action.size)
    case 'DELETE_COLOR':
      return removeSpecValue(draft, 'axis1', action.colorId)
    case 'DELETE_SIZE':
      return removeSpecValue(draft, 'axis2', action.sizeId)
    case 'RENAME_COLOR':
      return renameDraftCatalogEntry(draft, 'axis1', action.colorId, action.name)
    case 'RENAME_SIZE':
      return renameDraftCatalogEntry(draft, 'axis2', action.sizeId, action.name)
    case 'APPLY_QUICK_PRICE_FOR_COLOR':
      // The action and `QuickPrice` name the retail fields differently, so they are mapped one by
      // one.
      return applyQuickPrice(draft, {
        applyCost: action.applyCost,
        costPrice: action.costPrice,
        applyArchiveRetail: action.applyRetail,
        archiveRetailPrice: action.retailPrice,
      })
    case 'SET_META':
      // Merged key by key: what the action leaves out stays, but a key that is present with
      // undefined overwrites.
      return { ...draft, meta: { ...draft.meta, ...action.meta } }
    case 'SET_LINE_QUANTITY':
      // In multi mode the quantities belong to the cells, so a line quantity is refused. In single
      // mode even an equal quantity gives a new record.
      return draft.specMode === 'single'
        ? { ...draft, lineQuantity: wholePieces(action.quantity) }
        : draft
    case 'SET_PRODUCT_CODE':
      return { ...draft, productCode: action.productCode }
    case 'SET_EXPANDED':
      return { ...draft, isExpanded: action.isExpanded }
    case 'HYDRATE_PRICING':
      return hydrateDraftPricing(draft, action.pricing)
    case 'SET_PACK_CONVERSION':
      // The correction is worked out from the draft while it still has its old ratio, next to the
      // new one from the action. The new pack fields are written over the corrected draft last, so
      // they win over whatever it holds.
      return {
        ...correctDraft(draft, findPackCorrection(draft, action.packRatio)),
        packUnitName: action.packUnitName,
        packRatio: action.packRatio,
        productIsPackPrice: action.productIsPackPrice ?? draft.productIsPackPrice,
      }
    // The cases cover the whole union, so typed callers do not get here. An action added to the
    // union without a case would be refused silently.
    default:
      return draft
  }
}
