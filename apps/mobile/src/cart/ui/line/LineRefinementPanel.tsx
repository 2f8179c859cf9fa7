/*
 * Shows the colour and size panel for the line in the context. The line and the right to see
 * purchase prices are made into a source, from which the panel works.
 */
import { useMemo } from 'react'
import { usePermission } from '../../../services/rights/rights'
import { createCartRefinementSource } from '../matrix/cartSource'
import { SkuRefinementPanel } from '../matrix/SkuRefinementPanel'
import { resolveColumnHeaderBatchFillTipSceneFromCart } from '../matrix/tipScenes'
import { useProductItemContext } from './LineProvider'

/** The open colours and sizes of a line. */
export function LineRefinementPanel() {
  const item = useProductItemContext()
  const canViewPurchasePrice = usePermission('sensitive.price.purchase')
  // This holds because the provider keeps the same record until a field changes; a copy of the
  // item made here would build a new source on each render.
  const source = useMemo(
    () => createCartRefinementSource(item, canViewPurchasePrice),
    [item, canViewPurchasePrice],
  )
  // A line that is in no cart falls back on the scene in its data for the id prefix and the tip.
  // The scope doesn't, and stays undefined there.
  const scene = item.scene ?? item.data.scene
  return (
    <SkuRefinementPanel
      source={source}
      idPrefix={`${scene}-${item.itemId ?? 'line'}`}
      scope={item.scene}
      tipScene={resolveColumnHeaderBatchFillTipSceneFromCart(scene)}
    />
  )
}
