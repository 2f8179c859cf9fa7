import { allCells, formatVisibleSkuSpecText } from '@corvane/shared/catalog'
import { areCatalogPricesEqual } from '@corvane/shared/money'
import { useState } from 'react'
import type { PreparedDraftPlan } from '../../agent/tools/configureDraft'
import { correctPricing } from '../../cart/packCorrection'
import type { MatrixHost } from '../../cart/ui/matrix/policy'
import { usePermission } from '../../services/rights/rights'
import { useSpecAxisLabels } from '../../services/settings/specAxisLabels'
import { usePackUnitEnabled } from '../../services/settings/switches'
import { useLiveState } from '../../services/tasks/useLiveState'
import {
  isRetailManuallyEditedInput,
  suggestRetailFromCost,
  syncRetailPriceFromCost,
} from './defaults'
import { findFormErrors } from './formErrors'
import type { ProductFormStart } from './formStart'
import { resolveProductFormPackSubmit } from './packSubmit'
import type { ProductFormErrors, ProductFormSku, ProductFormValues } from './schema'
import { buildSkuPriceSummary, resolveSkuPrices, type SkuPrices, skuComboKey } from './skuRows'
import { createFormSpecSource, type FormRefinement } from './specSource'
import type { TypedProduct } from './typedProduct'
import { useEditedSkus } from './useEditedSkus'
import { useInitStockRefinement } from './useInitStockRefinement'
import { useProductPackForm } from './useProductPackForm'

interface FormState {
  readonly values: ProductFormValues
  /** The user has typed what it sells for: the cost no longer decides that. */
  readonly retailManuallyEdited: boolean
  /** The user has tried to save it: from now on it says what is wrong. */
  readonly isChecked: boolean
}

export type ProductForm = ReturnType<typeof useProductForm>

const NO_SKUS: readonly ProductFormSku[] = []

/** All that is typed about a product, whatever the form was opened for. */
export function useProductForm(start: ProductFormStart, host: MatrixHost) {
  const { target, typed } = start
  const stored = target.kind === 'stored' ? target.product : undefined
  const isEditing = stored !== undefined
  const packUnitEnabled = usePackUnitEnabled()
  const canSeeCost = usePermission('sensitive.price.purchase')
  const mayRemovePack = usePermission('goods.product.delete')
  const specAxisLabels = useSpecAxisLabels()

  const [{ values, retailManuallyEdited, isChecked }, live] = useLiveState<FormState>(() => ({
    values: typed?.values ?? start.values,
    retailManuallyEdited: typed?.retailManuallyEdited ?? start.retailManuallyEdited,
    isChecked: false,
  }))
  const packForm = useProductPackForm(start.pack, {
    enabled: packUnitEnabled,
    typed: typed?.pack,
    isPriceQtyEmpty() {
      const { costPrice, retailPrice, singleQuantity } = live.get().values
      const cells = [
        ...allCells(created.getPricingState().matrix).map((cell) => [
          cell.quantity,
          cell.entered,
          cell.archiveRetailPrice,
        ]),
        ...edited.getSkus().rows.map((row) => [row.inventory, row.costPrice, row.retailPrice]),
      ]
      return [costPrice, retailPrice, singleQuantity, ...cells.flat()].every((figure) => !figure)
    },
    onPackCorrected(correction) {
      // What the shop has in stock already was priced by the piece: it costs what it did.
      if (isEditing) return
      const { costPrice, retailPrice, singleQuantity } = live.get().values
      change({
        costPrice: correction.price(costPrice),
        retailPrice: correction.price(retailPrice),
        singleQuantity: correction.quantity(singleQuantity),
      })
      created.replacePricingState(correctPricing(created.getPricingState(), correction))
    },
  })
  const created = useInitStockRefinement(values, {
    canSuggestRetail: () => !live.get().retailManuallyEdited,
    displayRatio: packForm.displayRatio,
    initialPricing: typed?.pricing ?? start.pricing,
  })
  const edited = useEditedSkus(stored?.skus ?? NO_SKUS, typed?.skus)

  const change = (patch: Partial<ProductFormValues>) => {
    const form = live.get()
    live.set({ ...form, values: { ...form.values, ...patch } })
  }
  const changePrices = (prices: Partial<Pick<ProductFormValues, 'costPrice' | 'retailPrice'>>) => {
    change(prices)
    created.syncUniformDefaults(live.get().values)
  }

  const setCost = (costPrice: number | null) => {
    const retailPrice = syncRetailPriceFromCost({
      isEditing,
      retailManuallyEdited: live.get().retailManuallyEdited,
      costPrice,
      calculateSuggested: (cost) =>
        suggestRetailFromCost(cost, packForm.readPackInForce().displayRatio),
    })
    changePrices({ costPrice, ...(retailPrice !== undefined && { retailPrice }) })
  }

  const readTyped = (): TypedProduct => {
    const { isChecked: _, ...present } = live.get()
    const { packUnitName, ratio: packRatio, viewsPack: isPackPrice } = packForm.readPackInForce()
    return {
      ...present,
      pack: { packUnitName, packRatio, isPackPrice },
      pricing: created.getPricingState(),
      skus: edited.getSkus(),
    }
  }

  const findErrors = () =>
    findFormErrors({
      values: live.get().values,
      storedPack: stored?.pack,
      packRatioText: packUnitEnabled ? packForm.readPackInForce().packRatioText : undefined,
      mayRemovePack,
      matrix: isEditing ? undefined : created.getPricingState().matrix,
      specAxisLabels,
    })
  const errors: ProductFormErrors = isChecked ? findErrors() : {}

  const rows = new Map(edited.rows.map((row) => [skuComboKey(row), row]))
  const editedRefinement: FormRefinement = {
    ...edited.refinement,
    rowPrices(colorId, sizeId) {
      const row = rows.get(skuComboKey({ colorId, sizeId }))
      return resolveSkuPrices(row, values.costPrice, values.retailPrice)
    },
  }
  const refinement = isEditing ? editedRefinement : created

  const ownPrices = refinement.skuBreakdown.flatMap(({ colorId, colorName, sizes }) =>
    sizes.flatMap(({ sizeId, sizeName }) => {
      const prices = refinement.rowPrices(colorId, sizeId)
      const isOwn = (price: keyof SkuPrices) => !areCatalogPricesEqual(prices[price], values[price])
      const name = formatVisibleSkuSpecText({ colorName, sizeName }, { labels: specAxisLabels })
      const shown = {
        costPrice: packForm.toDisplayPrice(prices.costPrice ?? 0),
        retailPrice: packForm.toDisplayPrice(prices.retailPrice ?? 0),
      }
      const summary = buildSkuPriceSummary(shown, {
        showsCost: canSeeCost && isOwn('costPrice'),
        showsRetail: isOwn('retailPrice'),
      })
      return summary === '' ? [] : `${name ?? sizeName} ${summary}`
    }),
  )

  const parts = [
    values,
    created.matrixState,
    edited.rows,
    packForm.packRatioText,
    packForm.packUnitName,
    packForm.isPackPrice,
  ]
  const [untouched] = useState(parts)

  return {
    values,
    errors,
    isEditing,
    hasChanges: typed !== undefined || parts.some((part, index) => part !== untouched[index]),
    canSeeCost,
    packForm,
    packUnitEnabled,
    specSource: createFormSpecSource(refinement, { host, canViewCost: canSeeCost, packForm }),
    specError: errors.specs ?? edited.matrixError,
    totalQuantity: (isEditing ? edited.refinement : created).totalQuantity,
    /** Of the colours and sizes that a new price of the product doesn't reach: 蓝 S 进¥70. */
    ownPrices,
    /** The retail price is the one that the shop makes of the cost. */
    isRetailSuggested: !retailManuallyEdited && values.retailPrice !== null,

    change,
    setCost,
    setRetail(retailPrice: number | null, text: string) {
      const isOwn = isEditing || isRetailManuallyEditedInput(text, retailPrice)
      live.set({ ...live.get(), retailManuallyEdited: isOwn })
      changePrices({ retailPrice })
    },

    /** What the assistant has worked out of a sentence, all at once but the code: another product may have it. */
    applyAgentPlan({ state, pricing, packPlan, productFields }: PreparedDraftPlan) {
      const before = live.get().values
      const { cost: costPrice, archiveRetail: retailPrice } = pricing.uniform
      const { barcode, description, categoryId } = productFields
      if (packPlan) packForm.applyAgentPackPlan(packPlan)
      created.replacePricingState(pricing)
      change({
        barcode: barcode ?? before.barcode,
        description: description ?? before.description,
        categoryId: categoryId ?? before.categoryId,
        specMode: state.mode,
        ...(state.mode === 'single' && { singleQuantity: state.singleQuantity }),
        costPrice,
        retailPrice,
      })
      if (retailPrice !== before.retailPrice) {
        const { displayRatio } = packForm.readPackInForce()
        const isSuggested =
          costPrice !== null && retailPrice === suggestRetailFromCost(costPrice, displayRatio)
        live.set({ ...live.get(), retailManuallyEdited: !isSuggested })
      } else if (costPrice !== before.costPrice) {
        setCost(costPrice)
      }
    },

    /** What is wrong with it; nothing when it can be saved. */
    check(): ProductFormErrors {
      packForm.commitPackRatio()
      live.set({ ...live.get(), isChecked: true })
      return findErrors()
    },
    readTyped,
    readForSaving() {
      const { skus: edits, ...present } = readTyped()
      return {
        ...present,
        pack: resolveProductFormPackSubmit({
          packUnitEnabled,
          existingIsPackPrice: stored?.pack.isPackPrice ?? false,
          packForm,
        }),
        skus: edits.rows,
        pricedKeys: edits.pricedKeys,
      }
    },
  }
}
