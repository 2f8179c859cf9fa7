/*
 * Draws the screen on which one document both takes goods back and hands others out.
 * useSalesReturnExchange supplies the totals, the active pane and the submit action, and the
 * active pane picks the cart scene that the rows, the search and product creation work on.
 * Discount, payment method and note are written straight to exchangeForm, while the paid amount
 * goes through the hook's setActualCash. Once a submission has set `written`, the success dialog
 * appears and the agent host is told that the screen is busy.
 */
import { formatCurrencyCompact } from '@corvane/shared/money'
import { useLayoutEffect } from 'react'
import { StyleSheet } from 'react-native'
import { useInlineEditController } from '../../../cart/ui/edit/InlineEditContext'
import { useAddProductAction } from '../../../cart/ui/entry/useAddProductAction'
import { useCartListRowRenderer } from '../../../cart/ui/list/CartListRow'
import { hasGoods, useCartStore } from '../../../cart/ui/stores/cartStore'
import { CustomerHeaderSwitcher } from '../../../partners/pickers/PartnerHeaderSwitcher'
import { useAppSession } from '../../../services/session/useAppSession'
import { useSessionShop } from '../../../services/session/useSessionShop'
import { AppText } from '../../../ui/AppText'
import { useScrollToNewItem } from '../../../ui/lists/useScrollToNewItem'
import { useMainNavigation } from '../../../ui/navigation/useMainNavigation'
import { Colors, Spacing } from '../../../ui/tokens'
import { usePrintableSalesExchange } from '../../detail/share/useShareSalesExchange'
import { CartEntryFrame } from '../frame/CartEntryFrame'
import { typedDiscount } from '../frame/checkoutForm'
import { EntryTitle } from '../frame/EntryTitle'
import { noteInputs } from '../frame/formFields'
import { PrintedSuccessDialog } from '../frame/PrintedSuccessDialog'
import { useCustomerRoutes } from '../frame/useCustomerRoutes'
import { useAddFoundProduct } from '../search/useAddFoundProduct'
import { useProductSearch } from '../search/useProductSearch'
import { EXCHANGE_SCENES, exchangeForm, PANE_SCENES } from './form'
import { SalesReturnExchangeScreenAgentHost } from './SalesReturnExchangeScreenAgentHost'
import { SalesReturnExchangeTabBar } from './SalesReturnExchangeTabBar'
import { isCustomerLocked, salesExchangeSuccessPaidLabel } from './state'
import { useSalesReturnExchange } from './useSalesReturnExchange'

/** What a customer brings back, and what the shop gives for it. */
export function SalesReturnExchangeScreen() {
  // The same controller goes to the exchange hook, the frame and the agent host, so the three act
  // on one inline edit and not on edits of their own.
  const controller = useInlineEditController()
  const search = useProductSearch()
  const { listRef, scrollToNewItem, scrollToItemForEdit } = useScrollToNewItem()
  const exchange = useSalesReturnExchange(controller)
  const { activePane, returnStats, outStats, netAmount, originalOrder, written } = exchange
  const shop = useSessionShop()
  const { user } = useAppSession()
  // Hooks must run on every render, so this one is called before there is anything to print and
  // gets undefined until `written` carries a bill number.
  const receipt = usePrintableSalesExchange(
    written ? { ...shop, billNo: written.billNo } : undefined,
    user?.name,
  )
  // The pane 'out' gives 'salesExchangeOut' and 'return' gives 'salesExchangeReturn'. Everything
  // below that takes `scene` follows the visible tab, so a product found by search lands in the
  // list the user is looking at.
  const scene = PANE_SCENES[activePane]
  const renderRow = useCartListRowRenderer({ scene, scrollToItemForEdit })
  const addFoundProduct = useAddFoundProduct({ scene, search, scrollToNewItem })
  // Search gets a creation callback only when canCreateProduct holds. The callback passes the
  // active scene along, so that the new product is tied to the pane it was started from.
  const { canCreateProduct, createBlocked, addProduct } = useAddProductAction()
  // The sign of the net decides the labels, and the amount is shown without it. Goods worth 100
  // back and 60 out give -40, shown as 应退 40. An even exchange of 0 counts as 应收.
  const isRefund = netAmount < 0
  // Both panes count together, so a pure return or a pure handing out can be submitted. The
  // confirm button is disabled only while the two are empty.
  const hasLines = returnStats.totalItems + outStats.totalItems > 0
  useHeader()
  return (
    <CartEntryFrame
      scene={scene}
      otherScenes={EXCHANGE_SCENES}
      controller={controller}
      listRef={listRef}
      renderRow={renderRow}
      tradedProductIds={exchange.tradedProductIds}
      header={
        <>
          <SalesReturnExchangeTabBar
            activeTab={activePane}
            returnQuantity={returnStats.displayQuantity}
            outQuantity={outStats.displayQuantity}
            onSwitchTab={exchange.switchTab}
            onAddReturn={() => exchange.openSelection('return')}
            onAddOut={() => exchange.openSelection('out')}
          />
          {originalOrder && hasLines && <OriginalOrderNote {...originalOrder} />}
        </>
      }
      empty={EMPTY[activePane]}
      search={{
        search,
        onSelect: addFoundProduct,
        // Search has no pane of its own and opens the selection for the visible one, whereas the
        // two add buttons of the tab bar name their pane outright.
        onSelectPress: () => exchange.openSelection(activePane),
        onAddNewProduct: canCreateProduct
          ? (initialProductCode) => addProduct({ initialProductCode, returnToCartScene: scene })
          : undefined,
        addNewProductBlocked: createBlocked,
      }}
      summary={{
        stats: [
          { label: '退货', value: formatCurrencyCompact(exchange.returnTotalAmount) },
          { label: '换货', value: formatCurrencyCompact(exchange.outTotalAmount) },
        ],
        payable: { label: isRefund ? '应退' : '应收', amount: Math.abs(netAmount) },
        settlement: {
          discount: {
            amount: exchange.discountAmount,
            // The form is read at the moment of typing, not taken from the last render, so
            // typedDiscount starts from what the form holds then.
            onChange: (yuan) => exchangeForm.change(typedDiscount(exchangeForm.read(), yuan)),
            cap: exchange.discountCapAmount,
            inputId: 'sales-exchange-discount',
          },
          paid: {
            label: isRefund ? '实退' : '实收',
            text: exchange.actualCashDisplayValue,
            onChange: exchange.setActualCash,
            readOnly: exchange.paidAmountReadOnly,
            due: exchange.cashAmount,
            balance: exchange.balance,
            inputId: 'sales-exchange-actual-cash',
          },
          method: exchange.paymentMethod,
          onMethodChange: (paymentMethod) => exchangeForm.change({ paymentMethod }),
        },
        ...noteInputs(exchange, exchangeForm.change, 'sales-exchange-remark'),
        confirm: {
          label: '确认提交',
          onPress: exchange.handleSubmit,
          loading: exchange.isSubmitting,
          disabled: !hasLines,
        },
      }}
    >
      {written && (
        <PrintedSuccessDialog
          document={receipt}
          title="销售退换货单创建成功"
          billNo={written.billNo}
          amount={{
            label: salesExchangeSuccessPaidLabel(written.paidAmount),
            yuan: written.paidAmount,
          }}
          settled={written.settled}
          onNext={exchange.closeWritten}
        />
      )}
      <SalesReturnExchangeScreenAgentHost
        controller={controller}
        busy={exchange.isSubmitting || written !== null}
        onOpenSelection={() => exchange.openSelection(activePane)}
      />
    </CartEntryFrame>
  )
}

/**
 * Looked up by activePane without a fallback, so the keys have to match the pane names. `as const`
 * keeps the icon names as literals.
 */
const EMPTY = {
  return: {
    icon: 'PackageMinus',
    title: '还没有退回商品',
    hint: '点击“添加”选择客户退回的商品',
  },
  out: {
    icon: 'PackagePlus',
    title: '还没有换出商品',
    hint: '点击“添加”补充本次要换给客户的商品',
  },
} as const

/**
 * Joins the bill number, the debt and the discount into one line. An order SO1 with 60 unpaid and
 * no discount reads "原单 SO1 尚欠 ¥60，退款先抵欠款". The caller shows it only while there are goods in
 * either pane.
 */
function OriginalOrderNote({
  billNo,
  unpaidAmount,
  discountAmount,
  lostAmount,
}: {
  readonly billNo: string
  readonly unpaidAmount: number
  readonly discountAmount: number
  readonly lostAmount: number
}) {
  const debt = describeDebt(unpaidAmount, lostAmount)
  // Starts with its own separator because it follows the bill number or the debt text. A discount
  // of 0 adds nothing.
  const discount =
    discountAmount > 0 ? `；退价已扣除整单优惠 ${formatCurrencyCompact(discountAmount)}` : ''
  return (
    <AppText role="meta" style={styles.note}>
      {`原单 ${billNo}${debt}${discount}`}
    </AppText>
  )
}

/**
 * A lost amount takes precedence: when it is above 0 the unpaid amount is not mentioned, even if
 * both are set. The texts begin with a space because the caller appends them directly to the bill
 * number, and without any debt the result is empty.
 */
function describeDebt(unpaidAmount: number, lostAmount: number): string {
  if (lostAmount > 0) return ` 客户已删除，没付的 ${formatCurrencyCompact(lostAmount)} 不退`
  return unpaidAmount > 0 ? ` 尚欠 ${formatCurrencyCompact(unpaidAmount)}，退款先抵欠款` : ''
}

/**
 * Sets the title in a layout effect, before the screen is painted, and again only if the
 * navigation object changes. That is enough because CustomerChip subscribes to the form and the
 * cart itself; values captured here would go stale.
 */
function useHeader(): void {
  const navigation = useMainNavigation()
  useLayoutEffect(() => {
    navigation.setOptions({
      headerTitle: () => (
        <EntryTitle title="退换货">
          <CustomerChip />
        </EntryTitle>
      ),
    })
  }, [navigation])
}

/**
 * The lock in the form binds only while either scene holds goods. Deleting the last line therefore
 * frees the customer without touching customerLock, and adding goods again locks the chip once
 * more.
 */
function CustomerChip() {
  const { openCustomerPicker } = useCustomerRoutes('SalesReturnExchange')
  const { selectedCustomer, customerLock } = exchangeForm.useForm()
  const hasLines = useCartStore((state) => hasGoods(EXCHANGE_SCENES, state))
  return (
    <CustomerHeaderSwitcher
      selectedCustomer={selectedCustomer}
      disabled={hasLines && isCustomerLocked(customerLock)}
      onOpenPicker={() => openCustomerPicker(selectedCustomer)}
    />
  )
}

const styles = StyleSheet.create({
  note: {
    paddingHorizontal: Spacing.lg,
    paddingBottom: Spacing.sm,
    color: Colors.text.secondary,
  },
})
