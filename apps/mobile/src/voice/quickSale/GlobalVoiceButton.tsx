/*
 * Joins the floating button, the QuickSale behind it and the card that asks back. What is spoken
 * goes to hear, a reply to the card goes to answer, and the outcome comes back through the view
 * store as isThinking, card or notice. While a sale is thinking the button is disabled and offers
 * a cancel, which drops the request just as dismissing the card does.
 */
import { useEffect, useState } from 'react'
import { useStore } from 'zustand'
import { DecisionModal } from '../../agent/decision/DecisionModal'
import { useScreenAgentEnabled } from '../../agent/host/useScreenAgentEnabled'
import { askAssistant } from '../../agent/run/askAssistant'
import { navigateToSalesWithHandoff } from '../../handoff/navigate'
import { randomId } from '../../platform/randomId'
import { useTenantFeatureFlag } from '../../services/features/useTenantFeatureFlag'
import { usePermission } from '../../services/rights/rights'
import { useSessionShop } from '../../services/session/useSessionShop'
import { useLatestRef } from '../../services/tasks/useLatestRef'
import { showToast } from '../../services/toastStore'
import { useMainNavigation } from '../../ui/navigation/useMainNavigation'
import { FloatingVoiceButton } from '../button/FloatingVoiceButton'
import { useVoiceFabHomeRestStore } from '../button/homeRest'
import { GLOBAL_VOICE_BUTTON_TARGET_LABEL, HOME_VOICE_BUTTON_ROUTE } from '../button/placement'
import { getLastFinalAsrEventSnapshot } from '../recorder/recording'
import { QuickSale } from './quickSale'

/** Whether a sale can be begun by voice. */
export function useQuickSaleEnabled(): boolean {
  const isSwitchedOn = useTenantFeatureFlag('aiAssistantEnabled')
  // The permission hook stands left of the &&, so that it runs at every render; behind
  // isSwitchedOn it would be skipped whenever the flag is off, and the order of hooks would
  // change.
  return useScreenAgentEnabled(usePermission('sales.create') && isSwitchedOn)
}

/** Begins a sale on the home with one sentence. */
export function GlobalVoiceButton() {
  const { homeRest, homeRestSource } = useVoiceFabHomeRestStore()
  const navigation = useMainNavigation()
  const shop = useLatestRef(useSessionShop())
  // Made once for as long as the button is mounted, since it holds the running request and the
  // turns so far. Its callbacks are therefore those of the first render, which is why the shop is
  // read from a ref when the sale opens.
  const [sale] = useState(
    () =>
      new QuickSale({
        ask: askAssistant,
        newId: randomId,
        readAsrEvent: getLastFinalAsrEventSnapshot,
        openSale: (handoff) => navigateToSalesWithHandoff(navigation, handoff, shop.current),
      }),
  )
  const { isThinking, card, notice } = useStore(sale.view)
  // Leaving the screen aborts a request that still runs, so a late answer cannot open a sale.
  useEffect(() => () => sale.drop(), [sale])
  useEffect(() => notice && showToast(notice.message), [notice])
  return (
    <>
      <FloatingVoiceButton
        routeName={HOME_VOICE_BUTTON_ROUTE}
        name={GLOBAL_VOICE_BUTTON_TARGET_LABEL}
        homeRest={homeRest}
        homeRestSource={homeRestSource}
        disabled={isThinking}
        onCancel={isThinking ? () => sale.drop() : undefined}
        onSpoken={(text) => void sale.hear(text)}
        testID="global-voice-button"
      />
      <DecisionModal
        visible={card !== undefined}
        card={card}
        onReply={(reply) => void sale.answer(reply)}
        onDismiss={() => sale.drop()}
      />
    </>
  )
}
