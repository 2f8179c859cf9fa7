/*
 * Wires the entry of a receipt from a customer, with the form as the single place where handoffs,
 * selection results and typing meet. A handoff becomes a patch of several fields at once, while a
 * selection sets one field and leaves the rest to the cascades. On submission the hook supplies
 * money and partner, and this screen only puts the partner under the names that createReceipt
 * takes.
 */
import { useReceiptHandoffStore } from '../../../handoff/stores'
import { useDocumentScreen } from '../../../handoff/useDocumentScreen'
import { useReceiptActions } from '../../../screenData/actions/useMoneyActions'
import { useDocumentForm } from '../../../screenData/form/useDocumentForm'
import { useMainNavigation } from '../../../ui/navigation/useMainNavigation'
import { withDocumentType } from '../../detail/settle/selectorScreens'
import {
  type ReceivableDocument,
  useSelectionResultConsumer,
} from '../../detail/settle/useSelectionResultConsumer'
import { SettlingFormView } from './SettlingFormView'
import { askedSettling, checkSettling, emptySettling, settlingCascades } from './settlingForm'
import { useSettlingSubmit } from './useSettlingSubmit'

const CASCADES = settlingCascades<ReceivableDocument>()

/** Money that a customer brings for goods sold before. */
export function ReceiptCreateScreen() {
  const navigation = useMainNavigation()
  const { createReceipt } = useReceiptActions()
  const form = useDocumentForm({
    initial: emptySettling<ReceivableDocument>,
    onCascade: CASCADES,
    validate: (values) => checkSettling(values, '客户'),
  })
  // Read from the current values, so the selectors open with the present customer. Documents can't
  // be chosen before there is one.
  const { partner } = form.values
  const handoffs = useReceiptHandoffStore()
  useDocumentScreen({
    form,
    handoff: {
      queueLength: handoffs.queue.length,
      target: 'ReceiptCreate',
      consume: handoffs.consumeAll,
      // A customer without a name gets an empty text, because the form's partner needs one. When
      // no amount is asked for, it is the total of the documents: unpaid amounts of 0.2 and 0.1
      // fill in "0.3". Each document passes through withDocumentType first, to fit the type that
      // the form holds.
      apply: ({ mode, customer, documents = [], amount: asked, remark: note }) => ({
        mode,
        patch: askedSettling({
          partner: customer && { id: customer.id, name: customer.name ?? '' },
          orders: documents.map(withDocumentType),
          amount: asked,
          remark: note,
        }),
      }),
    },
  })
  useSelectionResultConsumer({
    route: 'ReceiptCreate',
    handlers: {
      customer: ({ customer }) => form.setField('partner', customer),
      // Replaces the whole list, and the cascade totals the amount anew unless the user has typed
      // one.
      receivableDocuments: ({ receivableDocuments }) =>
        form.setField('orders', receivableDocuments),
    },
  })
  const submission = useSettlingSubmit('customer', form, (money, { id, name }) =>
    createReceipt({ ...money, customerId: id, customerName: name }),
  )
  return (
    <SettlingFormView
      partnerType="customer"
      form={form}
      submission={submission}
      onChoosePartner={() =>
        navigation.navigate('CustomerSelect', {
          returnTo: 'ReceiptCreate',
          selectedCustomer: partner,
        })
      }
      onChooseOrders={(orders) =>
        partner &&
        navigation.navigate('ReceivableDocumentSelect', {
          returnTo: 'ReceiptCreate',
          customerId: partner.id,
          selectedDocuments: orders,
        })
      }
    />
  )
}
