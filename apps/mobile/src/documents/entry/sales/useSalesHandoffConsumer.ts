import type { PreparedStep } from '../../../agent/run/plan'
import { spokenProductsOf } from '../../../agent/tools/productSearch'
import { getCartSceneItems, useCartStore } from '../../../cart/ui/stores/cartStore'
import type { SalesHandoff } from '../../../handoff/payloads'
import { useSalesHandoffStore } from '../../../handoff/stores'
import { useDocumentHandoffConsumer } from '../../../handoff/useDocumentHandoffConsumer'
import { showAlert } from '../../../platform/alert'
import { HapticService } from '../../../platform/haptics'
import { resolvePrefillHandoffScrollIndex } from '../../../ui/lists/newItemIndex'
import type { PrefillContext } from '../prefill/load'
import {
  applySalesHandoff,
  describeSalesHandoffGaps,
  formatSalesHandoffError,
  getSalesHandoffErrorTitle,
} from './handoff'
import { isAnotherSale, planSpokenSale } from './spokenSale'

interface SalesHandoffScreen extends PrefillContext {
  /** By the assistant of the screen. */
  readonly carryOut: (steps: readonly PreparedStep[]) => Promise<void>
  /** False: the sale that is being entered stays. */
  readonly confirmReplacement: () => Promise<boolean>
  readonly clearSearch: () => void
  readonly scrollToTop: () => void
  readonly scrollToNewItem: (index: number) => void
}

/** Takes up what other screens hand to the sales screen, and shows the user what has come. */
export function useSalesHandoffConsumer(screen: SalesHandoffScreen): void {
  useDocumentHandoffConsumer({
    queueLength: useSalesHandoffStore(({ queue }) => queue.length),
    target: 'sales',
    consume: useSalesHandoffStore.getState().consumeAll,
    mayApply: ({ source, mode, workspace }) => {
      if (workspace && workspace.shopId !== screen.shopId) return false
      return source === 'ai' || mode !== 'replace' || screen.confirmReplacement()
    },
    apply: (handoff) => take(handoff, screen),
    getMeta: ({ handoffId, source, mode, items }) => {
      return { handoffId, source, mode, itemCount: items.length }
    },
    getErrorTitle: ({ source }) => getSalesHandoffErrorTitle(source),
    getErrorMessage: (error, { source }) => formatSalesHandoffError(error, source),
  })
}

async function take(handoff: SalesHandoff, screen: SalesHandoffScreen): Promise<void> {
  const { source, mode, items } = handoff
  if (source === 'ai') return takeSpokenSale(handoff, screen)
  const idsBefore = readLineIds()
  try {
    const gaps = describeSalesHandoffGaps(handoff, await applySalesHandoff(handoff, screen))
    if (gaps) void showAlert(gaps)
  } catch (error) {
    HapticService.error()
    throw error
  }
  if (source === 'create') screen.clearSearch()
  if (items.length > 0) {
    const index = resolvePrefillHandoffScrollIndex(mode, idsBefore, readLineIds())
    if (source !== 'create') screen.scrollToTop()
    else if (index >= 0) screen.scrollToNewItem(index)
  }
  HapticService.success()
}

/** It goes the way of what is said on the screen itself: the same tools, checks and questions. */
async function takeSpokenSale(handoff: SalesHandoff, screen: SalesHandoffScreen): Promise<void> {
  if (isAnotherSale(handoff)) {
    if (!(await screen.confirmReplacement())) return
    useCartStore.getState().finishScenes('sales')
  }
  const { loadProduct } = spokenProductsOf(screen.database, screen)
  const { steps, isComplete } = await planSpokenSale(handoff, loadProduct)
  await screen.carryOut(steps)
  if (!isComplete) throw new Error('Goods of a spoken sale are not on this device')
}

function readLineIds(): readonly string[] {
  return getCartSceneItems('sales').map(({ id }) => id)
}
