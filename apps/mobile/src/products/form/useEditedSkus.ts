import { useState } from 'react'
import { useAttributeStore } from '../../cart/ui/stores/attributeStore'
import { readCurrentSpecAxisLabels } from '../../services/settings/specAxisLabels'
import { type LiveState, useLiveState } from '../../services/tasks/useLiveState'
import { chooseSpecs, type EditedSkus, idsOf, startEditingSkus } from './editedSkus'
import type { ProductFormSku } from './schema'
import { useEditSkuRefinement } from './useEditSkuRefinement'

/** The SKUs of a stored product, as they are edited. */
export function useEditedSkus(stored: readonly ProductFormSku[], typed?: EditedSkus) {
  const [edited, live] = useLiveState(() => typed ?? startEditingSkus(stored))
  const [changes] = useState(() => createChanges(live, stored))
  const refinement = useEditSkuRefinement({ skus: edited.rows, ...changes })
  return { ...edited, refinement, getSkus: live.get }
}

function createChanges(live: LiveState<EditedSkus>, stored: readonly ProductFormSku[]) {
  const choose = (choice: Parameters<typeof chooseSpecs>[1]) => {
    const { globalColors: allColors, globalSizes: allSizes } = useAttributeStore.getState()
    const specAxisLabels = readCurrentSpecAxisLabels()
    live.set(chooseSpecs(live.get(), choice, { allColors, allSizes, specAxisLabels }))
  }
  type ChangeIds = (ids: readonly string[]) => readonly string[]
  return {
    hydratedColorIds: idsOf(stored, 'colorId'),
    hydratedSizeIds: idsOf(stored, 'sizeId'),
    setSelectedColors: (change: ChangeIds) =>
      choose({ selectedColors: change(live.get().selectedColors) }),
    setSelectedSizes: (change: ChangeIds) =>
      choose({ selectedSizes: change(live.get().selectedSizes) }),
    applySkuPriceOverrides(rows: readonly ProductFormSku[], touchedKeys: readonly string[]) {
      const { pricedKeys, ...edited } = live.get()
      live.set({ ...edited, rows, pricedKeys: [...pricedKeys, ...touchedKeys] })
    },
  }
}
