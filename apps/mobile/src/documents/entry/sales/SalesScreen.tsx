/*
 * Runs the sales counter: cart lines, customer, discount, payment and the sale itself, in one
 * frame. The shared checkout form holds what is entered, the cart store supplies the totals, and
 * amounts are derived from both on each render. Orders also arrive from outside, through selection
 * results, handoffs, parked sales and customers' requests. One inline edit controller links the
 * cart rows with the actions that leave them, such as selling, opening the product selection or
 * taking an order.
 */
import { type RefObject, useLayoutEffect, useMemo, useRef, useState } from 'react'
import { StyleSheet } from 'react-native'
import type { ScreenAgentHandle } from '../../../agent/host/ScreenAgentHost'
import { usePartnerQuoteSync } from '../../../cart/quotes/usePartnerQuoteSync'
import { useInlineEditController } from '../../../cart/ui/edit/InlineEditContext'
import { useCartTotals } from '../../../cart/ui/edit/useTypedChanges'
import { useCartListRowRenderer } from '../../../cart/ui/list/CartListRow'
import { useDatabase } from '../../../database/DatabaseProvider'
import { useSalesAiContinueModeStore } from '../../../handoff/stores'
import { useProductSelectionNavigation } from '../../../screenData/products/useProductSelection'
import { usePermission } from '../../../services/rights/rights'
import { useClerk } from '../../../services/rights/useClerk'
import { useAppSession } from '../../../services/session/useAppSession'
import { useSessionShop } from '../../../services/session/useSessionShop'
import { AppText } from '../../../ui/AppText'
import { useScrollToNewItem } from '../../../ui/lists/useScrollToNewItem'
import { useMainNavigation } from '../../../ui/navigation/useMainNavigation'
import { Colors, Spacing } from '../../../ui/tokens'
import { useSelectionResultConsumer } from '../../detail/settle/useSelectionResultConsumer'
import { usePrintableSalesOrder } from '../../detail/share/useShareSalesOrder'
import { CartEntryFrame } from '../frame/CartEntryFrame'
import { typedDiscount } from '../frame/checkoutForm'
import { describeSettled } from '../frame/describeSettled'
import { isWalkIn, namedCustomerId, noteInputs, toChosenCustomer } from '../frame/formFields'
import { PrintedSuccessDialog } from '../frame/PrintedSuccessDialog'
import { useBalance } from '../frame/useBalance'
import { ViewersOnly } from '../frame/ViewersOnly'
import { useAddFoundProduct } from '../search/useAddFoundProduct'
import { clearSearch, type ProductSearch, useProductSearch } from '../search/useProductSearch'
import { checkoutAmounts, salesCheckout } from './checkout'
import { confirmReplacedSale } from './confirmReplacedSale'
import { SalesHeaderActions, SalesHeaderTitle } from './SalesHeader'
import { SalesScreenAgentHost } from './SalesScreenAgentHost'
import { TakeOrderDialog } from './TakeOrderDialog'
import { useNewSalesProduct } from './useNewSalesProduct'
import { useSaleSubmission } from './useSaleSubmission'
import { useSalesHandoffConsumer } from './useSalesHandoffConsumer'
import { useTakenRequest } from './useTakenRequest'

/**
 * The choice is made between two components so that the counter's hooks, with their subscriptions
 * and handoff consumers, mount only for users who may sell.
 */
export function SalesScreen() {
  return usePermission('sales.create') ? <SalesCounter /> : <ViewersOnly documents="sales" />
}

function SalesCounter() {
  const navigation = useMainNavigation()
  const shop = useSessionShop()
  const { user } = useAppSession()
  const [isTakingOrder, setTakingOrder] = useState(false)
  const controller = useInlineEditController()
  const scrolling = useScrollToNewItem()
  const { listRef, scrollToNewItem, scrollToItemForEdit, scrollToTop } = scrolling
  const search = useProductSearch()
  const checkout = salesCheckout.useForm()
  const { selectedCustomer } = checkout
  const stats = useCartTotals('sales')
  const total = stats.totalAmount
  // The balance is looked up only by a named customer's id. It feeds the amounts below and the
  // submission, so what is displayed and what is sold start from the same figure.
  const balance = useBalance('customer', namedCustomerId(selectedCustomer))
  // Derived, not stored: a change to the cart total, the form or the balance gives new amounts in
  // the same render.
  const { payable, due, paidText } = checkoutAmounts(total, checkout, balance)
  const { tradedProductIds } = usePartnerQuoteSync({
    scene: 'sales',
    partnerId: namedCustomerId(selectedCustomer) ?? null,
  })
  // Shared by the header, the search, the cart rows and the assistant, so these entry points work
  // with one set of rights and one blocked state.
  const newProduct = useNewSalesProduct(scrollToNewItem)
  const submission = useSaleSubmission(controller, balance)
  const addProduct = useAddFoundProduct({ scene: 'sales', search, scrollToNewItem })
  const { getSelectionParams } = useProductSelectionNavigation({
    scene: 'sales',
    customerId: namedCustomerId(selectedCustomer),
    customerName: selectedCustomer?.name,
  })
  // Wrapped by the edit controller, because leaving for the product selection with a cart field
  // still open could lose what was typed there.
  const openSelection = controller.runWithFinalizedEdits(() =>
    navigation.navigate('ProductSelection', getSelectionParams()),
  )
  const renderRow = useCartListRowRenderer({
    scene: 'sales',
    scrollToItemForEdit,
    onEditNewProductDraft: newProduct.edit,
  })
  // The link between two siblings: the assistant host below fills this ref, and the handoff
  // consumer uses it to carry out steps. It is null until the host has mounted.
  const agentRef = useRef<ScreenAgentHandle>(null)
  useHandoffs({ agentRef, search, scrollToTop, scrollToNewItem })
  useSelectionResultConsumer({
    route: 'Sales',
    handlers: {
      // The picker's result is converted by toChosenCustomer before it enters the form; the other
      // fields of the checkout stay as they are.
      customer: ({ customer }) =>
        salesCheckout.change({ selectedCustomer: toChosenCustomer(customer) }),
    },
  })
  useTakenRequest()

  // Memoised because the header effect depends on it. A new function on each render would set the
  // navigation options each time.
  const openParked = useMemo(
    () => controller.runWithFinalizedEdits(() => setTakingOrder(true)),
    [controller],
  )
  // A layout effect puts the header in place before the screen is painted. The cart totals and the
  // checkout aren't among its dependencies; the header's components read what they need
  // themselves.
  useLayoutEffect(() => {
    navigation.setOptions({
      headerTitle: () => <SalesHeaderTitle />,
      // Without the right to add products the callback is undefined, and SalesHeaderActions then
      // leaves the button out.
      headerRight: () => (
        <SalesHeaderActions
          onTakeOrder={openParked}
          onAddProduct={newProduct.isAllowed ? () => newProduct.add() : undefined}
          isAddProductBlocked={newProduct.isBlocked}
        />
      ),
    })
  }, [navigation, newProduct, openParked])

  const isHeard = useSalesAiContinueModeStore(({ enabled }) => enabled)
  // Set once a sale has gone through. It drives both the receipt and the success dialog, so
  // clearing it removes the two together.
  const { soldOrder } = submission
  // Hooks can't be called conditionally, so before a sale this one receives undefined in place of
  // the order's key.
  const receipt = usePrintableSalesOrder(
    soldOrder ? { ...shop, billNo: soldOrder.billNo } : undefined,
    user?.name,
  )
  return (
    <CartEntryFrame
      scene="sales"
      controller={controller}
      stockRef={submission.stockRef}
      listRef={listRef}
      renderRow={renderRow}
      tradedProductIds={tradedProductIds}
      header={isHeard && <VoiceOrderStrip />}
      empty={EMPTY}
      search={{
        search,
        onSelect: addProduct,
        onSelectPress: openSelection,
        onAddNewProduct: newProduct.isAllowed ? newProduct.add : undefined,
        addNewProductBlocked: newProduct.isBlocked,
      }}
      summary={{
        stats: [{ value: `${stats.totalItems}款` }, { value: `${stats.totalQuantity}件` }],
        payable: { label: '应收', amount: payable },
        settlement: {
          discount: {
            amount: checkout.discount,
            // The typed amount passes through typedDiscount with the current checkout, which
            // yields the change to the form. The cap beside it is the cart's total before any
            // discount.
            onChange: (yuan) => salesCheckout.change(typedDiscount(checkout, yuan)),
            cap: total,
            inputId: 'sales-discount',
          },
          paid: {
            label: '实收',
            text: paidText,
            // The field edits paidAmount in the form but displays paidText from checkoutAmounts,
            // so the two needn't be equal. For a walk-in customer it is read-only.
            onChange: (paidAmount) => salesCheckout.change({ paidAmount }),
            readOnly: isWalkIn(selectedCustomer),
            due,
            balance,
            inputId: 'sales-paid',
          },
          method: checkout.paymentMethod,
          onMethodChange: (paymentMethod) => salesCheckout.change({ paymentMethod }),
        },
        ...noteInputs(checkout, salesCheckout.change, 'sales-remark'),
        aside: stats.totalItems > 0 ? { label: '挂单', onPress: openParked } : undefined,
        confirm: {
          label: '确认开单',
          onPress: submission.sell,
          loading: submission.isSelling,
          disabled: stats.totalItems === 0,
        },
      }}
    >
      {soldOrder && (
        <PrintedSuccessDialog
          document={receipt}
          title="开单成功"
          billNo={soldOrder.billNo}
          amount={{ label: '应收金额', yuan: soldOrder.payable }}
          settled={describeSettled(soldOrder)}
          onClose={submission.closeSoldOrder}
          onNext={submission.startNextOrder}
        />
      )}
      <TakeOrderDialog visible={isTakingOrder} onClose={() => setTakingOrder(false)} />
      <SalesScreenAgentHost
        ref={agentRef}
        controller={controller}
        canCreateProduct={newProduct.isPossible}
        onOpenSelection={openSelection}
        onAddProduct={() => newProduct.add()}
      />
    </CartEntryFrame>
  )
}

/** The assistant has begun this order and takes more goods for it. */
function VoiceOrderStrip() {
  return (
    <AppText role="meta" style={styles.strip}>
      语音开单中，可继续说商品
    </AppText>
  )
}

/**
 * Kept outside the component, so the frame receives the same object on every render.
 */
const EMPTY = {
  icon: 'Sales',
  title: '还没有商品',
  hint: '输入款号，或点「选多款」一次选好',
}

/**
 * Gathers what an incoming handoff needs from the screen. The two scroll functions travel in the
 * rest parameter and are passed straight on to the consumer.
 */
function useHandoffs({
  agentRef,
  search,
  ...screen
}: {
  readonly agentRef: RefObject<ScreenAgentHandle | null>
  readonly search: ProductSearch
  readonly scrollToTop: () => void
  readonly scrollToNewItem: (index: number) => void
}): void {
  const database = useDatabase()
  const clerk = useClerk()
  useSalesHandoffConsumer({
    ...screen,
    ...clerk,
    database,
    // The ref is read when the steps arrive, not when the hook runs, so a host mounted later is
    // still found. Without one, the async function rejects; returning quietly would drop the steps
    // as if they had been done.
    carryOut: async (steps) => {
      if (!agentRef.current) throw new Error('The sales screen has no assistant')
      await agentRef.current.carryOut(steps)
    },
    clearSearch: () => clearSearch(search),
    // Called without the third argument that the lists pass, because no parked order or customer
    // request is being taken up here.
    confirmReplacement: () => confirmReplacedSale(database, clerk),
  })
}

/**
 * The strip is centred and uses the primary colour to set it apart from the cart below.
 */
const styles = StyleSheet.create({
  strip: { paddingVertical: Spacing.xs, color: Colors.primary.main, textAlign: 'center' },
})
