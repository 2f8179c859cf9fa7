import { useState } from 'react'
import { buildPrefillItems } from '../../../cart/prefill'
import { useDatabase } from '../../../database/DatabaseProvider'
import { mobileContainer } from '../../../services/container'
import { useErrorHandler } from '../../../services/errors/useErrorHandler'
import { useMainNavigation } from '../../../ui/navigation/useMainNavigation'
import { linesLeftToReturn, readReturnableOfSale } from '../../data/details/returnsOfSale'
import { useSessionShop } from '../../data/useSessionShop'
import { navigateToSalesExchangeWithHandoff } from '../handoff/navigate'
import { buildCopyCustomerHandoffFields } from './copyFields'

/**
 * Begins a return or exchange with what the customer still has of a sale. What is paid back lowers the sale's own debt
 * first.
 */
export function useCreateSalesExchangeFromOrder(orderId: string) {
  const database = useDatabase()
  const { tenantId } = useSessionShop()
  const navigation = useMainNavigation()
  const { handleErrorWithTitle } = useErrorHandler()
  const [isCreating, setCreating] = useState(false)

  /** With all lines, unless some are chosen. */
  const createAndNavigate = async (selectedDetailIds?: readonly string[]): Promise<void> => {
    setCreating(true)
    try {
      const { order, details } = await mobileContainer
        .resolve('SALES_ORDER_SERVICE')
        .getSalesExchangePrefillData(orderId, { selectedDetailIds })
      const { id, billNo, unpaidAmount, discountAmount } = order
      const returnable = await readReturnableOfSale(database, { tenantId, billNo })
      const goods = linesLeftToReturn(buildPrefillItems(details), returnable)
      const customer = buildCopyCustomerHandoffFields(order)
      navigateToSalesExchangeWithHandoff(navigation, {
        mode: 'replace',
        returnItems: goods.map(({ line, left }) => ({ ...line, quantity: left })),
        originalOrder: { id, billNo, unpaidAmount, discountAmount },
        ...customer,
        lockCustomer: customer.customer !== undefined,
      })
    } catch (error) {
      handleErrorWithTitle(error, '发起退换货失败', 'CreateSalesExchange')
    } finally {
      setCreating(false)
    }
  }
  return { createAndNavigate, isCreating }
}
