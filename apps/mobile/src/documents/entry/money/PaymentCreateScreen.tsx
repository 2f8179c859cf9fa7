import { parseMoney } from '@corvane/shared/money'
import { useAppSession } from '../../../services/session/useAppSession'
import { generateBillNo } from '../../../services/sync/orders/billNumber'
import { useMainNavigation } from '../../../ui/navigation/useMainNavigation'
import { usePaymentActions } from '../../data/actions/useMoneyActions'
import { useDocumentForm } from '../../data/form/useDocumentForm'
import { usePaymentHandoffStore } from '../../detail/handoff/stores'
import type { UnsettledPurchaseOrder } from '../../detail/handoff/unsettledOrder'
import { useDocumentScreen } from '../../detail/handoff/useDocumentScreen'
import { useSelectionResultConsumer } from '../../detail/settle/useSelectionResultConsumer'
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

const PAYMENT_PREFIX = 'PAY'
const CASCADES = settlingCascades<UnsettledPurchaseOrder>()

/** Money for goods that a supplier delivered before. */
export function PaymentCreateScreen() {
  const navigation = useMainNavigation()
  const { tenantId, shopId, userId: operatedBy } = useAppSession()
  const { createPayment } = usePaymentActions()
  const form = useDocumentForm({
    initial: emptySettling<UnsettledPurchaseOrder>,
    onCascade: CASCADES,
    validate: (values) => checkSettling(values, '供应商'),
  })
  const { partner, orders, amount, method, remark, day } = form.values
  const handoffs = usePaymentHandoffStore()
  useDocumentScreen({
    form,
    handoff: {
      queueLength: handoffs.queue.length,
      target: 'PaymentCreate',
      consume: handoffs.consumeAll,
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
      supplier: ({ supplier }) => form.setField('partner', supplier),
      purchaseOrders: ({ purchaseOrders }) => form.setField('orders', purchaseOrders),
    },
  })
  const { written, isSubmitting, submit } = useMoneySubmit(
    form,
    { label: 'Create payment', failureTitle: '付款失败' },
    async () => {
      const money = parseMoney(amount)
      const { billNo } = await createPayment({
        tenantId,
        shopId,
        operatedBy,
        billNo: generateBillNo(PAYMENT_PREFIX),
        supplierId: partner?.id ?? '',
        supplierName: partner?.name,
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
        partnerType="supplier"
        form={form}
        onChoosePartner={() =>
          navigation.navigate('SupplierSelect', {
            returnTo: 'PaymentCreate',
            ...(partner && { selectedSupplier: partner }),
          })
        }
        onChooseOrders={() =>
          partner &&
          navigation.navigate('PurchaseOrderSelect', {
            returnTo: 'PaymentCreate',
            supplierId: partner.id,
            selectedOrders: orders,
          })
        }
        confirm={{ label: '确认付款', onPress: () => void submit(), loading: isSubmitting }}
      />
      {written && (
        <SuccessDialog
          title="付款成功"
          billNo={written.billNo}
          amount={{ label: '付款金额', yuan: written.amount }}
          nextLabel="完成"
          onNext={navigation.goBack}
        />
      )}
    </>
  )
}
