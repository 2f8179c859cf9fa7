import { useCartTotals } from '../../../cart/ui/edit/useTypedChanges'
import { usePermission } from '../../../services/rights/rights'
import { typedDiscount } from '../frame/checkoutForm'
import { noteInputs } from '../frame/formFields'
import type { ConfirmButton, OrderSummarySectionProps, Payable } from '../frame/OrderSummarySection'
import type { SettlementFields } from '../frame/SettlementRow'
import { type PurchaseCheckout, purchaseAmounts, purchaseCheckout } from './checkout'

/** What the purchase comes to, and how it is paid. */
export function usePurchaseSummary(
  confirm: Omit<ConfirmButton, 'label'>,
  /** Of the supplier's account, once it is known. */
  balance: number | undefined,
): OrderSummarySectionProps & { readonly payable: Payable } {
  const canSeeCosts = usePermission('sensitive.price.purchase')
  const checkout = purchaseCheckout.useForm()
  const { totalItems, totalQuantity, totalAmount } = useCartTotals('purchase')
  return {
    stats: [{ value: `${totalItems}款` }, { value: `${totalQuantity}件` }],
    payable: {
      label: '应付',
      amount: purchaseAmounts(totalAmount, checkout).payable,
      masked: !canSeeCosts,
    },
    // What was paid, and how far it could be lowered, would tell what the goods cost.
    settlement: canSeeCosts ? settlementOf(checkout, totalAmount, balance) : undefined,
    ...noteInputs(checkout, purchaseCheckout.change, 'purchase-remark'),
    confirm: { ...confirm, label: '确认进货', disabled: totalItems === 0 },
  }
}

function settlementOf(
  checkout: PurchaseCheckout,
  total: number,
  balance: number | undefined,
): SettlementFields {
  const { change } = purchaseCheckout
  const { discount, paymentMethod } = checkout
  const { due, paidText } = purchaseAmounts(total, checkout, balance)
  return {
    discount: {
      amount: discount,
      onChange: (amount) => change(typedDiscount(checkout, amount)),
      cap: total,
      inputId: 'purchase-discount',
    },
    paid: {
      label: '实付',
      text: paidText,
      onChange: (paidAmount) => change({ paidAmount }),
      due,
      balance,
      inputId: 'purchase-paid',
    },
    method: paymentMethod,
    onMethodChange: (method) => change({ paymentMethod: method }),
  }
}
