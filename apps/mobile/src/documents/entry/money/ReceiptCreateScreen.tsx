import { parseMoney } from '@corvane/shared/money'
import { useAppSession } from '../../../services/session/useAppSession'
import { generateBillNo } from '../../../services/sync/orders/billNumber'
import { useMainNavigation } from '../../../ui/navigation/useMainNavigation'
import { useReceiptActions } from '../../data/actions/useMoneyActions'
import { useDocumentForm } from '../../data/form/useDocumentForm'
import { useReceiptHandoffStore } from '../../detail/handoff/stores'
import { useDocumentScreen } from '../../detail/handoff/useDocumentScreen'
import { withDocumentType } from '../../detail/settle/selectorScreens'
import {
  type ReceivableDocument,
  useSelectionResultConsumer,
} from '../../detail/settle/useSelectionResultConsumer'
import { SuccessDialog } from '../frame/SuccessDialog'
import { SettlingFormView } from './SettlingFormView'
import {
  askedSettling,
  checkSettling,
  emptySettling,
  ordersToSettle,
  settlingCascades,
} from './settlingForm'
import { useMoneySubmit } from './useMoneySubmit'

const RECEIPT_PREFIX = 'REC'
const CASCADES = settlingCascades<ReceivableDocument>()

/** Money that a customer brings for goods sold before. */
export function ReceiptCreateScreen() {
  const navigation = useMainNavigation()
  const { tenantId, shopId, userId: operatedBy } = useAppSession()
  const { createReceipt } = useReceiptActions()
  const form = useDocumentForm({
    initial: emptySettling<ReceivableDocument>,
    onCascade: CASCADES,
    validate: (values) => checkSettling(values, '客户'),
  })
  const { partner, orders, amount, method, remark, day } = form.values
  const handoffs = useReceiptHandoffStore()
  useDocumentScreen({
    form,
    handoff: {
      queueLength: handoffs.queue.length,
      target: 'ReceiptCreate',
      consume: handoffs.consumeAll,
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
      receivableDocuments: ({ receivableDocuments }) =>
        form.setField('orders', receivableDocuments),
    },
  })
  const { written, isSubmitting, submit } = useMoneySubmit(
    form,
    { label: 'Create receipt', failureTitle: '收款失败' },
    async () => {
      const money = parseMoney(amount)
      const { billNo } = await createReceipt({
        tenantId,
        shopId,
        operatedBy,
        billNo: generateBillNo(RECEIPT_PREFIX),
        customerId: partner?.id ?? '',
        customerName: partner?.name,
        amount: money,
        paymentMethod: method,
        orders: ordersToSettle(orders),
        remark,
        billDate: day,
      })
      return { billNo, amount: money }
    },
  )
  return (
    <>
      <SettlingFormView
        partnerType="customer"
        form={form}
        onChoosePartner={() =>
          navigation.navigate('CustomerSelect', {
            returnTo: 'ReceiptCreate',
            ...(partner && { selectedCustomer: partner }),
          })
        }
        onChooseOrders={() =>
          partner &&
          navigation.navigate('ReceivableDocumentSelect', {
            returnTo: 'ReceiptCreate',
            customerId: partner.id,
            selectedDocuments: orders,
          })
        }
        confirm={{ label: '确认收款', onPress: () => void submit(), loading: isSubmitting }}
      />
      {written && (
        <SuccessDialog
          title="收款成功"
          billNo={written.billNo}
          amount={{ label: '收款金额', yuan: written.amount }}
          nextLabel="完成"
          onNext={navigation.goBack}
        />
      )}
    </>
  )
}
