/*
 * Wires the entry of a payment to a supplier. One form holds the values, and three sources write
 * to it: handoffs queued by other screens, results of the selection screens, and the view. The
 * cascades then derive orders and amount from those changes. The view's two callbacks only open a
 * selector; the choice comes back through the consumer for the route PaymentCreate.
 */
import { usePaymentHandoffStore } from '../../../handoff/stores'
import type { UnsettledPurchaseOrder } from '../../../handoff/unsettledOrder'
import { useDocumentScreen } from '../../../handoff/useDocumentScreen'
import { usePaymentActions } from '../../../screenData/actions/useMoneyActions'
import { useDocumentForm } from '../../../screenData/form/useDocumentForm'
import { useMainNavigation } from '../../../ui/navigation/useMainNavigation'
import { useSelectionResultConsumer } from '../../detail/settle/useSelectionResultConsumer'
import { SettlingFormView } from './SettlingFormView'
import { askedSettling, checkSettling, emptySettling, settlingCascades } from './settlingForm'
import { useSettlingSubmit } from './useSettlingSubmit'

/**
 * Made outside the component, so each render passes the same object.
 */
const CASCADES = settlingCascades<UnsettledPurchaseOrder>()

/** Money for goods that a supplier delivered before. */
export function PaymentCreateScreen() {
  const navigation = useMainNavigation()
  const { createPayment } = usePaymentActions()
  const form = useDocumentForm({
    initial: emptySettling<UnsettledPurchaseOrder>,
    onCascade: CASCADES,
    validate: (values) => checkSettling(values, '供应商'),
  })
  const { partner } = form.values
  const handoffs = usePaymentHandoffStore()
  useDocumentScreen({
    form,
    handoff: {
      queueLength: handoffs.queue.length,
      target: 'PaymentCreate',
      consume: handoffs.consumeAll,
      // Without a supplierId the partner stays undefined, even if a name came along, and
      // validation then asks for one. An amount that is handed over counts as typed, so later
      // changes of the orders leave it alone.
      apply: ({ mode, supplierId, supplierName = '', orders: asked = [], ...money }) => ({
        mode,
        patch: askedSettling({
          partner: supplierId ? { id: supplierId, name: supplierName } : undefined,
          orders: asked,
          amount: money.amount,
          remark: money.remark,
        }),
      }),
    },
  })
  useSelectionResultConsumer({
    route: 'PaymentCreate',
    handlers: {
      // Setting the partner is enough: its cascade puts the former supplier's orders aside and
      // brings back those chosen earlier for this one.
      supplier: ({ supplier }) => form.setField('partner', supplier),
      purchaseOrders: ({ purchaseOrders }) => form.setField('orders', purchaseOrders),
    },
  })
  const submission = useSettlingSubmit('supplier', form, (money, { id, name }) =>
    createPayment({ ...money, supplierId: id, supplierName: name }),
  )
  return (
    <SettlingFormView
      partnerType="supplier"
      form={form}
      submission={submission}
      onChoosePartner={() =>
        navigation.navigate('SupplierSelect', {
          returnTo: 'PaymentCreate',
          ...(partner && { selectedSupplier: partner }),
        })
      }
      onChooseOrders={(orders) =>
        partner &&
        navigation.navigate('PurchaseOrderSelect', {
          returnTo: 'PaymentCreate',
          supplierId: partner.id,
          selectedOrders: orders,
        })
      }
    />
  )
}
