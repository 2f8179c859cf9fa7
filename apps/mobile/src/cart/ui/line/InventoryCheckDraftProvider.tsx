import { createContext, type ReactNode, useContext, useMemo } from 'react'
import { toCartSceneItems } from '../../carts'
import type { CartItem } from '../../line'
import { type InventorySources, resolveInventoryCheckDraft } from '../../stock/checkDraft'
import { useCartStore } from '../stores/cartStore'

type RenderData = ReadonlyMap<string, CartItem>

const InventoryCheckDraftContext = createContext<RenderData | undefined>(undefined)

/** Above the lines of a stocktake: each with what was counted, what the books say and what has moved meanwhile. */
export function InventoryCheckDraftProvider({
  inventorySources,
  children,
}: {
  readonly inventorySources: InventorySources
  readonly children: ReactNode
}) {
  const scene = useCartStore(({ carts }) => carts.inventoryCheck)
  const renderData = useMemo(() => {
    const { lines } = resolveInventoryCheckDraft(toCartSceneItems(scene), inventorySources)
    return new Map(lines.map((line) => [line.itemId, line.renderData]))
  }, [scene, inventorySources])
  return <InventoryCheckDraftContext value={renderData}>{children}</InventoryCheckDraftContext>
}

/** Nothing outside a stocktake. */
export function useInventoryCheckRenderData(itemId: string | undefined): CartItem | undefined {
  return useContext(InventoryCheckDraftContext)?.get(itemId ?? '')
}
