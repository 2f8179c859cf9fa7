import { useEffect } from 'react'
import { useLiveRead } from '../../../screenData/useLiveRead'
import { mobileContainer } from '../../../services/container'
import { exchangeForm } from './form'

/** The customer may pay for the sale while goods of it wait in the cart: then they are paid out after all. */
export function useStillOwed(): void {
  const saleId = exchangeForm.useForm().originalOrder?.id
  const { data: owed } = useLiveRead(
    async () => saleId && (await readStillOwed(saleId)),
    ['sales_orders', 'sales_exchanges', 'partner_ar_flows'],
    [saleId],
  )
  useEffect(() => {
    const { originalOrder } = exchangeForm.read()
    if (!originalOrder || originalOrder.id !== saleId || !owed) return
    exchangeForm.change({ originalOrder: { ...originalOrder, ...owed } })
  }, [saleId, owed])
}

async function readStillOwed(saleId: string) {
  const sales = mobileContainer.resolve('SALES_ORDER_SERVICE')
  const { unpaidAmount, lostAmount } = (await sales.getSalesExchangePrefillData(saleId)).order
  return { unpaidAmount, lostAmount }
}
