import {
  buildEditableSkuBreakdown,
  resolveSelectedSkuColor,
  type SkuBreakdown,
} from '@corvane/shared/catalog'
import { useCallback, useEffect, useMemo, useState } from 'react'
import { useLatestRef } from '../../../services/tasks/useLatestRef'
import { type CartItem, ensureCartSkuState } from '../../line'
import { useCartStore } from '../stores/cartStore'
import type { LineItemConfig } from './config'
import { createLineActions, type LineActions, type LineActionTarget } from './lineActions'

export interface SkuRefinementActions extends LineActions {
  readonly isExpanded: boolean
  /** The colour whose sizes are shown. */
  readonly selectedColorId: string | null
  readonly selectColor: (colorId: string) => void
}

/** The actions of one line, which stay the same records while the line changes. */
export function useSkuRefinementActions({
  scene,
  itemId,
  data,
  config: { defaultExpanded },
  onDeleteAttribute,
}: Pick<LineActionTarget, 'scene' | 'itemId' | 'onDeleteAttribute'> & {
  /** The line as it is shown. */
  readonly data: CartItem
  readonly config: Pick<LineItemConfig, 'defaultExpanded'>
}): SkuRefinementActions {
  const latest = useLatestRef({ data, onDeleteAttribute })
  const actions = useMemo(
    () =>
      createLineActions({
        scene,
        itemId,
        defaultExpanded,
        getLine: () => {
          const { carts } = useCartStore.getState()
          return (scene && carts[scene].byId[itemId ?? '']) ?? latest.current.data
        },
        onDeleteAttribute: (type, id) => latest.current.onDeleteAttribute?.(type, id),
      }),
    [scene, itemId, defaultExpanded, latest],
  )
  const [selectedColorId, selectColor] = useSelectedColor(data, () => {
    const { carts, updateItem } = useCartStore.getState()
    if (scene && itemId !== undefined && carts[scene].byId[itemId]?.pendingFocusColorId) {
      updateItem(scene, itemId, { pendingFocusColorId: null })
    }
  })
  const isExpanded = data.isExpanded ?? defaultExpanded
  return useMemo(
    () => ({ ...actions, isExpanded, selectedColorId, selectColor }),
    [actions, isExpanded, selectedColorId, selectColor],
  )
}

/** A colour that has just been added or priced is opened once. */
function useSelectedColor(data: CartItem, consumePendingFocus: () => void) {
  const { skuState, skuBusinessId, pendingFocusColorId } = data
  const colors: SkuBreakdown = useMemo(
    () => buildEditableSkuBreakdown(ensureCartSkuState({ skuState, skuBusinessId })),
    [skuState, skuBusinessId],
  )
  const [selected, setSelected] = useState(() => firstShownColor(colors))
  const consume = useLatestRef(consumePendingFocus)
  useEffect(() => {
    setSelected((selectedColorId) =>
      resolveSelectedSkuColor({ colors, selectedColorId, pendingFocusColorId }),
    )
    if (pendingFocusColorId) consume.current()
  }, [colors, pendingFocusColorId, consume])
  const select = useCallback(
    (colorId: string) => {
      // A price that the tap has just committed asks for its own colour.
      consume.current()
      setSelected(colorId)
    },
    [consume],
  )
  return [selected, select] as const
}

/** Of a line that comes with goods, one that has some: else they seem to be missing. */
function firstShownColor(colors: SkuBreakdown): string | null {
  const color = colors.find(({ colorTotalQty }) => colorTotalQty !== 0) ?? colors[0]
  return color?.colorId ?? null
}
