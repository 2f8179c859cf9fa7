import type { PrefillItem } from '../../../cart/prefill'
import type { CartScene } from '../../../cart/scenes'
import { cartActionsOf } from '../../../cart/ui/stores/cartActions'
import { useDatabase } from '../../../database/DatabaseProvider'
import type { DocumentHandoff } from '../../../handoff/payloads'
import type { HandoffQueueStore } from '../../../handoff/stores'
import { useDocumentHandoffConsumer } from '../../../handoff/useDocumentHandoffConsumer'
import { useSessionShop } from '../../../services/session/useSessionShop'
import { fillScenes } from './fillScenes'
import { loadPrefillItemsToCart } from './load'
import { mayReplace } from './mayReplace'
import { tellPrefillGaps } from './tellPrefillGaps'

interface CartHandoff extends DocumentHandoff {
  readonly items: readonly PrefillItem[]
}

/** Takes up goods that other screens hand to the cart of a document, and tells what could not come along. */
export function useCartHandoffs<Handoff extends CartHandoff>({
  scene,
  store: useStore,
  applyHeader,
  scrollToTop,
}: {
  readonly scene: CartScene
  readonly store: HandoffQueueStore<Handoff>
  /** What the handoff says beside its goods, once these are in the cart. */
  readonly applyHeader: (handoff: Handoff) => unknown
  readonly scrollToTop: () => void
}): void {
  const database = useDatabase()
  const shop = useSessionShop()
  useDocumentHandoffConsumer<Handoff>({
    target: scene,
    queueLength: useStore(({ queue }) => queue.length),
    consume: useStore.getState().consumeAll,
    getMeta: ({ handoffId, source, mode, items }) => {
      return { handoffId, source, mode, itemCount: items.length }
    },
    mayApply: ({ mode }) => mayReplace([scene], mode),
    async apply(handoff) {
      const { items, mode, source, isReopened } = handoff
      const loaded = await fillScenes([scene], mode, async () => {
        const context = { database, ...shop }
        const result = await loadPrefillItemsToCart(items, cartActionsOf(scene), context, {
          clearCart: false,
          skipUnavailableLines: true,
          collapseMultiSkuByProduct: true,
          areTraded: isReopened,
          markAsNewProduct: source === 'create',
        })
        await applyHeader(handoff)
        return result
      })
      if (mode === 'replace') scrollToTop()
      tellPrefillGaps(loaded)
    },
  })
}
