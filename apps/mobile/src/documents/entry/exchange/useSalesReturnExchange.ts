/*
 * Joins the exchange form, both carts, the customer's quotes and his balance into one object for
 * the screen. Goods and customers arrive through handoffs and the selection screen; the form and
 * the carts hold them, and the amounts are derived from both on each render. Submission goes
 * through useEntrySubmission, which supplies the commit that submitExchange writes with. The hook
 * keeps no state of its own.
 */
import { usePartnerQuoteSync } from '../../../cart/quotes/usePartnerQuoteSync'
import type { InlineEditController } from '../../../cart/ui/edit/inlineEdits'
import { useCartTotals } from '../../../cart/ui/edit/useTypedChanges'
import { useDatabase } from '../../../database/DatabaseProvider'
import { useSalesExchangeHandoffStore } from '../../../handoff/stores'
import { useDocumentHandoffConsumer } from '../../../handoff/useDocumentHandoffConsumer'
import { useSalesExchangeActions } from '../../../screenData/actions/useReturnActions'
import { usePermission } from '../../../services/rights/rights'
import { useClerk } from '../../../services/rights/useClerk'
import { useSpecAxisLabels } from '../../../services/settings/specAxisLabels'
import { useMainNavigation } from '../../../ui/navigation/useMainNavigation'
import { useSelectionResultConsumer } from '../../detail/settle/useSelectionResultConsumer'
import { isWalkIn, namedCustomerId, toChosenCustomer } from '../frame/formFields'
import { useBalance } from '../frame/useBalance'
import { useEntrySubmission } from '../frame/useEntrySubmission'
import { mayReplace } from '../prefill/mayReplace'
import { tellPrefillGaps } from '../prefill/tellPrefillGaps'
import {
  EXCHANGE_SCENES,
  exchangeForm,
  OUT_SCENE,
  PANE_SCENES,
  RETURN_SCENE,
  readExchangeAmounts,
} from './form'
import { applyExchangeHandoff } from './handoff'
import {
  type ExchangePane,
  focusPaneOn,
  getDefaultActualCashValue,
  getDisplayedActualCashValue,
} from './state'
import { submitExchange, type WrittenExchange } from './submit'
import { useStillOwed } from './useStillOwed'

/** The exchange that is being entered, and what can be done with it. */
export function useSalesReturnExchange(controller: InlineEditController) {
  const database = useDatabase()
  const navigation = useMainNavigation()
  const user = useClerk()
  const canSeeStock = usePermission('sensitive.inventory.view')
  const specAxisLabels = useSpecAxisLabels()
  const { createSalesExchange } = useSalesExchangeActions()
  const form = exchangeForm.useForm()
  const returnStats = useCartTotals(RETURN_SCENE)
  const outStats = useCartTotals(OUT_SCENE)
  const { selectedCustomer, focus } = form
  const { active: activePane } = focus
  const customerId = namedCustomerId(selectedCustomer)
  // The quotes take null for nobody in particular, while the balance below takes undefined. Both
  // carts are quoted for the same customer, so a change of customer reaches both lists.
  const partnerId = customerId ?? null
  const returnQuotes = usePartnerQuoteSync({ scene: RETURN_SCENE, partnerId })
  const outQuotes = usePartnerQuoteSync({ scene: OUT_SCENE, partnerId })
  // A customer picked on another screen comes back here, and is turned into the form's own shape
  // before it is stored.
  useSelectionResultConsumer({
    route: 'SalesReturnExchange',
    handlers: {
      customer: ({ customer }) =>
        exchangeForm.change({ selectedCustomer: toChosenCustomer(customer) }),
    },
  })
  // The length of the queue is read through the store's hook, so a new handoff renders the screen
  // again. consumeAll is taken from getState, as an action needs no subscription.
  useDocumentHandoffConsumer({
    queueLength: useSalesExchangeHandoffStore(({ queue }) => queue.length),
    target: 'salesExchange',
    consume: useSalesExchangeHandoffStore.getState().consumeAll,
    // Asked with both scenes, because a handoff fills the two carts together and may replace what
    // either holds.
    mayApply: ({ mode }) => mayReplace(EXCHANGE_SCENES, mode),
    // The user is told which goods were skipped or refused only after the handoff has been
    // applied.
    async apply(handoff) {
      tellPrefillGaps(await applyExchangeHandoff(handoff, { ...user, database }))
    },
  })
  const balance = useBalance('customer', customerId)
  const submission = useEntrySubmission<WrittenExchange>({
    controller,
    label: 'salesExchange',
    failureTitle: '退换货失败',
    // Closes over the balance and rights of the current render, so what is checked on submission
    // is what the screen shows.
    submit: (commit) =>
      submitExchange(
        { database, user, balance, createSalesExchange, specAxisLabels, canSeeStock },
        commit,
      ),
  })
  useStillOwed()
  // The totals that the screen already follows are passed in, so the amounts change along with
  // either cart.
  const amounts = readExchangeAmounts(form, balance, {
    returned: returnStats.totalAmount,
    out: outStats.totalAmount,
  })
  // A walk-in customer settles the whole net whatever was typed, so the field is locked and shows
  // the size of the net instead of the typed amount.
  const paidAmountReadOnly = isWalkIn(selectedCustomer)
  // focusPaneOn returns the same object if the pane is already active, so the form gets no new
  // focus value for nothing.
  const switchTab = (pane: ExchangePane) => exchangeForm.change({ focus: focusPaneOn(focus, pane) })
  // The pane is switched before leaving, so that the user comes back to the list he was adding
  // goods to.
  const openSelection = (pane: ExchangePane) => {
    switchTab(pane)
    navigation.navigate('ProductSelection', {
      scene: PANE_SCENES[pane],
      customerId,
      customerName: selectedCustomer?.name,
    })
  }
  // The order of the spreads matters: a name found in more than one takes its value from the
  // later. Both pane actions leave here wrapped by runWithFinalizedEdits, while openSelection
  // calls the bare switchTab, so the wrapper runs only once for it.
  return {
    ...form,
    activePane,
    ...amounts,
    ...submission,
    returnStats,
    outStats,
    tradedProductIds: (activePane === 'return' ? returnQuotes : outQuotes).tradedProductIds,
    paidAmountReadOnly,
    balance,
    actualCashDisplayValue: paidAmountReadOnly
      ? getDefaultActualCashValue(amounts.netAmount)
      : getDisplayedActualCashValue(amounts.actualCash, amounts.netAmount),
    // Keeps the text as typed; it is turned into a number only when the amounts are worked out or
    // shown.
    setActualCash: (paidAmount: string) => exchangeForm.change({ paidAmount }),
    switchTab: controller.runWithFinalizedEdits(switchTab),
    openSelection: controller.runWithFinalizedEdits(openSelection),
  }
}
