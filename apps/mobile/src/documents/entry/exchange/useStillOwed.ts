import { useEffect } from 'react'
import { useLiveRead } from '../../../screenData/useLiveRead'
import { mobileContainer } from '../../../services/container'
import { exchangeForm } from './form'

/** The customer may pay for the sale while goods of it wait in the cart: then they are paid out after all. */
export function useStillOwed(): void {
  const saleId = exchangeForm.useForm().originalOrder?.id
  const { data: unpaidAmount } = useLiveRead(
    async () => saleId && (await readStillOwed(saleId)),
    ['sales_orders', 'sales_exchanges', 'partner_ar_flows'],
    [saleId],
  )
  useEffect(() => {
    const { originalOrder } = exchangeForm.read()
    if (!originalOrder || originalOrder.id !== saleId || typeof unpaidAmount !== 'number') return
    exchangeForm.change({ originalOrder: { ...originalOrder, unpaidAmount } })
  }, [saleId, unpaidAmount])
}

async function readStillOwed(saleId: string): Promise<number> {
  const sales = mobileContainer.resolve('SALES_ORDER_SERVICE')
  return (await sales.getSalesExchangePrefillData(saleId)).order.unpaidAmount
}
