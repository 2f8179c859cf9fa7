/*
 * Gathers what one line is drawn from: its record, settings, stock facts and attribute lists. A
 * line stored in the cart goes before the given initial record, and that before an empty
 * placeholder. The record then passes through a projection with its product's batch stock data,
 * except that `inventoryCheck` first looks for a resolved record or a check in progress. The code
 * only reads from the stores, so it follows their changes without writing back.
 */
import { createSingleSkuState } from '@corvane/shared/catalog'
import { ownValue } from '@corvane/shared/sync'
import { useMemo } from 'react'
import type { CartItem } from '../../line'
import { policyOf } from '../../policies/policies'
import type { CartScene } from '../../scenes'
import { resolveInventoryCheckDraft } from '../../stock/checkDraft'
import { EMPTY_PRODUCT_SKU_DATA, type ProductSkuData } from '../../stock/skuBatchStore'
import { projectCartItemInventory } from '../../stock/stockFigures'
import { useAttributeStore } from '../stores/attributeStore'
import { useCartStore } from '../stores/cartStore'
import { DEFAULT_UNIFIED_ITEM_CONFIG, type LineItemConfig, type LineItemOverrides } from './config'
import { useInventoryCheckRenderData } from './InventoryCheckDraftProvider'
import { useProductSkuFromBatch } from './ProductSkuBatch'

export interface LineSource {
  readonly scene?: CartScene | undefined
  readonly itemId?: string | undefined
  /** Shown while the cart has no such line. */
  readonly initialData?: CartItem | undefined
  readonly userConfig?: LineItemOverrides | undefined
}

/** A line as it is shown: from its cart, with the stock of now. */
export function useCartItemBinding({ scene, itemId, initialData, userConfig }: LineSource) {
  const stored = useCartStore(({ carts }) => scene && ownValue(carts[scene].byId, itemId ?? ''))
  const base = useMemo(
    () => initialData ?? createPlaceholder(scene, itemId),
    [initialData, scene, itemId],
  )
  const line = stored ?? base
  const skuData = useProductSkuFromBatch(line.productBusinessId)
  const check = useInventoryCheckRenderData(itemId)
  const data = useMemo(() => {
    if (scene !== 'inventoryCheck') {
      const shown = projectCartItemInventory(line, skuData)
      // A line that was just added would say for a moment that there is none.
      const isBeingRead = skuData === EMPTY_PRODUCT_SKU_DATA && line.inventory === undefined
      return isBeingRead ? { ...shown, inventory: undefined } : shown
    }
    // Looks at `base`, not at the stored line: a resolved record that was handed in is shown
    // untouched, whatever the stock says now.
    if (base.customFields?.inventoryCheckResolved) return base
    // The provider's check goes first, then one worked out from this line alone, then the plain
    // projection. A line that isn't stored skips the middle step.
    return (
      check ?? (stored && resolveCheck(stored, skuData)) ?? projectCartItemInventory(line, skuData)
    )
  }, [scene, base, stored, line, check, skuData])
  const config = useMemo(() => resolveConfig(scene, userConfig), [scene, userConfig])
  const scope = scene ?? ''
  // A scope's list replaces the global one and isn't merged with it. Even an empty scoped list
  // wins, since `??` passes over only null and undefined.
  const globalColors = useAttributeStore(
    (lists) => ownValue(lists.scopedColorsByScope, scope) ?? lists.globalColors,
  )
  const globalSizes = useAttributeStore(
    (lists) => ownValue(lists.scopedSizesByScope, scope) ?? lists.globalSizes,
  )
  const { canAccuratelyCalculate, hasRefinedSkus } = skuData
  return { data, config, globalColors, globalSizes, canAccuratelyCalculate, hasRefinedSkus }
}

function resolveCheck(line: CartItem, skuData: ProductSkuData): CartItem | undefined {
  const sources = new Map(line.productBusinessId ? [[line.productBusinessId, skuData]] : [])
  return resolveInventoryCheckDraft([line], sources).lines[0]?.renderData
}

function resolveConfig(
  scene: CartScene | undefined,
  overrides: LineItemOverrides = {},
): LineItemConfig {
  const config = { ...DEFAULT_UNIFIED_ITEM_CONFIG, ...overrides }
  // Applied after the overrides, so it beats even their own `showInventory: true`, but only where
  // they name a `businessType`.
  const hidesStock = scene && overrides.businessType && !policyOf(scene).showInventoryRow
  return hidesStock ? { ...config, showInventory: false } : config
}

function createPlaceholder(scene: CartScene = 'sales', itemId = ''): CartItem {
  return {
    id: itemId,
    scene,
    productBusinessId: '',
    productCode: '',
    skuBusinessId: '',
    specMode: 'single',
    quantity: 0,
    linePricing: {},
    skuState: createSingleSkuState(),
  }
}
