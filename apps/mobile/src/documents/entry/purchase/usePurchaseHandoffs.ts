import { useDatabase } from '../../../database/DatabaseProvider'
import { showAlert } from '../../../platform/alert'
import { useSessionShop } from '../../data/useSessionShop'
import { usePurchaseHandoffStore } from '../../detail/handoff/stores'
import { useDocumentHandoffConsumer } from '../../detail/handoff/useDocumentHandoffConsumer'
import { describePrefillGaps } from '../prefill/fillScenes'
import { applyPurchaseHandoff } from './handoff'

export function usePurchaseHandoffs(scrollToTop: () => void): void {
  const database = useDatabase()
  const shop = useSessionShop()
  const { queue, consumeAll } = usePurchaseHandoffStore()
  useDocumentHandoffConsumer({
    target: 'Purchase',
    queueLength: queue.length,
    consume: consumeAll,
    getMeta: ({ handoffId, source, mode }) => ({ handoffId, source, mode }),
    async apply(handoff) {
      const loaded = await applyPurchaseHandoff(handoff, { database, ...shop })
      if (handoff.mode === 'replace') scrollToTop()
      const gaps = describePrefillGaps(loaded)
      if (gaps.length > 0) void showAlert({ title: '部分商品无法恢复', message: gaps.join('\n\n') })
    },
  })
}
