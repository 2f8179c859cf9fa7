import { getCartSceneItems } from '../../../cart/ui/stores/cartStore'
import { showAlert } from '../../../platform/alert'
import { HapticService } from '../../../platform/haptics'
import { resolvePrefillHandoffScrollIndex } from '../../../ui/lists/newItemIndex'
import type { SalesHandoff } from '../../detail/handoff/payloads'
import { useSalesHandoffStore } from '../../detail/handoff/stores'
import { useDocumentHandoffConsumer } from '../../detail/handoff/useDocumentHandoffConsumer'
import {
  applySalesHandoff,
  describeSalesHandoffGaps,
  formatSalesHandoffError,
  getSalesHandoffErrorTitle,
  type SalesHandoffContext,
} from './handoff'

interface SalesHandoffScreen extends SalesHandoffContext {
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
    apply: (handoff) => take(handoff, screen),
    getMeta: ({ handoffId, source, mode, items }) => {
      return { handoffId, source, mode, itemCount: items.length }
    },
    getErrorTitle: ({ source }) => getSalesHandoffErrorTitle(source),
    getErrorMessage: (error, { source }) => formatSalesHandoffError(error, source),
  })
}

async function take(handoff: SalesHandoff, screen: SalesHandoffScreen): Promise<void> {
  const { source, mode, items, workspace } = handoff
  if (workspace && workspace.shopId !== screen.shopId) return
  if (mode === 'replace' && !(await screen.confirmReplacement())) return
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
    if (source !== 'create' && source !== 'ai') screen.scrollToTop()
    else if (index >= 0) screen.scrollToNewItem(index)
  }
  HapticService.success()
}

function readLineIds(): readonly string[] {
  return getCartSceneItems('sales').map(({ id }) => id)
}
