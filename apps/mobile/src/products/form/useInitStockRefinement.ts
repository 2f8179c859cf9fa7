import {
  allCells,
  applyColorTotalDelta,
  applyProductDraftSpecCommand,
  applySuggestedRetailAfterCost,
  buildEditableSkuBreakdown,
  buildSkuAllocationKey,
  calculateSkuStateQuantity,
  createMatrixSkuState,
  type MatrixPricingState,
  type MatrixSkuState,
  type ProductDraftSpecCommand,
  resolveCellCost,
  resolveCellRetail,
  type SkuAllocation,
  type SkuCatalogColor,
  type SkuCatalogSize,
  type SpecAxisChange,
} from '@corvane/shared/catalog'
import { useMemo, useState } from 'react'
import {
  applyProductDraftQuickPrice,
  applyUniformField,
  broadcastProductDraftFieldToColor,
  type DraftPriceField,
  type FormPrices,
  pricingStateFromMatrix,
  type QuickPrice,
  reconcileProductDraftPricing,
  setProductDraftAllocationPrice,
  setProductDraftQuantityForColor,
} from '../../cart/purchaseDraft/matrixPricing'
import { readSpecAxisFillers } from '../../cart/specFillers'
import { allocationKeysForColor } from '../../cart/ui/matrix/inputs'
import type { SkuPriceField } from '../../cart/ui/matrix/source'
import { useLatestRef } from '../../services/tasks/useLatestRef'
import { type LiveState, useLiveState } from '../../services/tasks/useLiveState'
import { suggestRetailFromCost } from './defaults'

export interface InitStockOptions {
  /** No: the user has typed what the product sells for. Cells whose price was emptied are still filled. */
  readonly canSuggestRetail?: (() => boolean) | undefined
  /** Pieces in a pack where prices are shown per pack. */
  readonly displayRatio?: number | null | undefined
  /** Of a draft that is opened again. */
  readonly initialPricing?: MatrixPricingState | undefined
}

interface Refinement {
  readonly pricing: MatrixPricingState
  readonly selectedColorId: string | null
}

interface Latest extends InitStockOptions {
  readonly prices: FormPrices
}

/** The colours and sizes of a new product, with opening stock and prices. `prices` are the product's own. */
export function useInitStockRefinement(prices: FormPrices, options: InitStockOptions = {}) {
  const latest = useLatestRef<Latest>({ ...options, prices })
  const [{ pricing, selectedColorId }, live] = useLiveState(() =>
    startWith(options.initialPricing ?? emptyPricing(prices)),
  )
  const [operations] = useState(() => createOperations(live, latest))
  const view = useMemo(() => viewOf(pricing), [pricing])
  return { ...view, selectedColorId, ...operations }
}

function viewOf(pricing: MatrixPricingState) {
  const { matrix } = pricing
  return {
    matrixState: matrix,
    totalQuantity: calculateSkuStateQuantity(matrix),
    skuBreakdown: buildEditableSkuBreakdown(matrix),
    lockedColorIds: NOTHING_LOCKED,
    lockedSizeIds: NOTHING_LOCKED,
    rowPrices: (colorId: string, sizeId: string) => ({
      costPrice: resolveCellCost(pricing, colorId, sizeId) ?? null,
      retailPrice: resolveCellRetail(pricing, colorId, sizeId) ?? null,
    }),
  }
}

const NOTHING_LOCKED: readonly string[] = []

function createOperations(live: LiveState<Refinement>, latest: { readonly current: Latest }) {
  const setPricing = (pricing: MatrixPricingState) => live.set({ ...live.get(), pricing })

  const suggestRetail = (pricing: MatrixPricingState, cells: readonly SkuAllocation[]) => {
    const { displayRatio } = latest.current
    return cells.reduce((priced, { key, colorId, sizeId }) => {
      const cost = resolveCellCost(priced, colorId, sizeId) ?? 0
      const retail = cost > 0 ? suggestRetailFromCost(cost, displayRatio) : null
      return applySuggestedRetailAfterCost(priced, [key], retail)
    }, pricing)
  }

  /** Cells that have just been given a cost by hand get a retail price to match. */
  const setCosts = (keys: readonly string[], costed: MatrixPricingState) => {
    const before = live.get().pricing.matrix.allocations
    const maySuggest = latest.current.canSuggestRetail?.() !== false
    const following = allCells(costed.matrix).filter(
      ({ key }) => keys.includes(key) && (maySuggest || before[key]?.archiveRetailPrice === null),
    )
    setPricing(suggestRetail(costed, following))
  }

  /** The style's retail price may lie below what a cell with a cost of its own was bought for. */
  const setUniform = (fields: readonly (readonly [DraftPriceField, number | null])[]) => {
    const levelled = fields.reduce(
      (pricing, [field, value]) => applyUniformField(pricing, field, value),
      live.get().pricing,
    )
    const withOwnCost = allCells(levelled.matrix).filter(({ key }) => levelled.overrides[key]?.cost)
    const maySuggest = latest.current.canSuggestRetail?.() !== false
    setPricing(maySuggest ? suggestRetail(levelled, withOwnCost) : levelled)
  }

  const changeMatrix = (command: ProductDraftSpecCommand): void => {
    const { pricing } = live.get()
    const state = { mode: 'multi', matrix: pricing.matrix } as const
    const result = applyProductDraftSpecCommand(state, command, readSpecAxisFillers())
    if (!result.ok || result.state.mode !== 'multi') return
    const changed = { ...pricing, matrix: result.state.matrix }
    setPricing(command.axisChanges ? reconcileProductDraftPricing(changed) : changed)
  }
  const changeAxis = (change: SpecAxisChange) => {
    changeMatrix({ axisChanges: [change] })
    const { selectedColorId } = live.get()
    if (findColor(selectedColorId)) return
    const renamed = catalog().colors.find(({ replacedId }) => replacedId === selectedColorId)
    select(renamed?.id ?? firstColorId(catalog()))
  }
  const setQuantities = (cells: readonly Pick<SkuAllocation, NamedQuantity>[]) => {
    if (cells.length === 0) return
    changeMatrix({
      quantityPlan: {
        kind: 'patch_cells',
        cells: cells.map(({ colorName, sizeName, quantity }) => ({
          axis1Value: colorName,
          axis2Value: sizeName,
          quantity,
        })),
      },
    })
  }

  const select = (selectedColorId: string | null) => live.set({ ...live.get(), selectedColorId })
  const catalog = () => live.get().pricing.matrix.catalog
  const findColor = (id: string | null) => catalog().colors.find((color) => color.id === id)
  const findSize = (id: string) => catalog().sizes.find((size) => size.id === id)
  const cellsOfColor = (matrix: MatrixSkuState, colorId: string) =>
    allCells(matrix).filter((cell) => cell.colorId === colorId)

  const replacePricingState = (pricing: MatrixPricingState) => {
    const { selectedColorId } = live.get()
    const isThere = pricing.matrix.catalog.colors.some(({ id }) => id === selectedColorId)
    live.set(isThere ? { pricing, selectedColorId } : startWith(pricing))
  }

  return {
    onColorSelect: select,

    onSizeQuantityChange(colorId: string, sizeId: string, quantity: number) {
      const [color, size] = [findColor(colorId), findSize(sizeId)]
      if (color && size) setQuantities([{ colorName: color.name, sizeName: size.name, quantity }])
    },
    onColorTotalChange(colorId: string, change: number) {
      const stepped = applyColorTotalDelta(live.get().pricing.matrix, colorId, change)
      setQuantities(cellsOfColor(stepped, colorId))
    },
    fillQtyForColor(colorId: string, quantity: number) {
      const filled = setProductDraftQuantityForColor(live.get().pricing, colorId, quantity)
      setQuantities(cellsOfColor(filled.matrix, colorId))
    },

    onSkuPriceChange(
      colorId: string,
      sizeId: string,
      priceField: SkuPriceField,
      price: number | null,
    ) {
      const { pricing } = live.get()
      const field = toProductDraftPriceField(priceField)
      const priced = setProductDraftAllocationPrice(pricing, colorId, sizeId, field, price)
      if (priced === pricing) return
      if (field === 'costPrice') setCosts([buildSkuAllocationKey(colorId, sizeId)], priced)
      else setPricing(priced)
    },
    fillCostForColor(colorId: string, cost: number) {
      const { pricing } = live.get()
      const costed = broadcastProductDraftFieldToColor(pricing, colorId, 'costPrice', cost)
      if (costed !== pricing) setCosts(allocationKeysForColor(pricing.matrix, colorId), costed)
    },
    fillRetailForColor(colorId: string, retail: number) {
      const { pricing } = live.get()
      setPricing(broadcastProductDraftFieldToColor(pricing, colorId, 'archiveRetailPrice', retail))
    },

    /** For all cells, whatever was set on them. */
    onQuickPriceApply: (price: QuickPrice) =>
      setPricing(applyProductDraftQuickPrice(live.get().pricing, price)),
    /** For the cells that follow the product. */
    cascadeSpuPrice(field: SkuPriceField, price: number | null) {
      if (price !== null) setUniform([[toProductDraftPriceField(field), price]])
    },
    syncUniformDefaults: ({ costPrice, retailPrice }: FormPrices) =>
      setUniform([
        ['costPrice', costPrice],
        ['archiveRetailPrice', retailPrice],
      ]),

    onAddColor(value: SkuCatalogColor) {
      changeAxis({ op: 'add', axis: 'axis1', value })
      if (findColor(value.id)) select(value.id)
    },
    onAddSize: (_colorId: string, value: SkuCatalogSize) =>
      changeAxis({ op: 'add', axis: 'axis2', value }),
    onDeleteColor(colorId: string) {
      const color = findColor(colorId)
      if (color) changeAxis({ op: 'remove', axis: 'axis1', valueName: color.name })
    },
    onDeleteSize(_colorId: string, sizeId: string) {
      const size = findSize(sizeId)
      if (size) changeAxis({ op: 'remove', axis: 'axis2', valueName: size.name })
    },
    onUpdateColorName(colorId: string, to: string) {
      const color = findColor(colorId)
      if (color) changeAxis({ op: 'rename', axis: 'axis1', from: color.name, to })
    },
    onUpdateSizeName(_colorId: string, sizeId: string, to: string) {
      const size = findSize(sizeId)
      if (size) changeAxis({ op: 'rename', axis: 'axis2', from: size.name, to })
    },

    replaceMatrixState: (matrix: MatrixSkuState) =>
      replacePricingState(reconcileProductDraftPricing({ ...live.get().pricing, matrix })),
    replacePricingState,
    reset: () => live.set(startWith(emptyPricing(latest.current.prices))),
    getPricingState: () => live.get().pricing,
  }
}

type NamedQuantity = 'colorName' | 'sizeName' | 'quantity'

/** A new product knows what it will sell for only in its archive. */
function toProductDraftPriceField(field: SkuPriceField): DraftPriceField {
  return field === 'retailPrice' ? 'archiveRetailPrice' : 'costPrice'
}

function startWith(pricing: MatrixPricingState): Refinement {
  return { pricing, selectedColorId: firstColorId(pricing.matrix.catalog) }
}

function firstColorId({ colors }: MatrixSkuState['catalog']): string | null {
  return colors[0]?.id ?? null
}

function emptyPricing(prices: FormPrices): MatrixPricingState {
  return pricingStateFromMatrix(createMatrixSkuState({ policy: 'required' }), prices)
}
