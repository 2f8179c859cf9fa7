/*
 * Turns chosen lines of a sale into a handoff for the exchange screen. The lines arrive with the
 * pieces still left to return; the sale is read anew for just those lines, their quantities are
 * replaced by what is left, and the sale's debt and customer are added. isCreating covers the
 * whole run, and failures are told to the user here.
 */
import { useState } from 'react'
import { buildPrefillItems } from '../../../cart/prefill'
import { navigateToSalesExchangeWithHandoff } from '../../../handoff/navigate'
import type { LineLeft } from '../../../screenData/details/returnsOfSale'
import { mobileContainer } from '../../../services/container'
import { useErrorHandler } from '../../../services/errors/useErrorHandler'
import { useMainNavigation } from '../../../ui/navigation/useMainNavigation'
import { buildReturnHandoffFields } from './copyFields'

/** Begins a return or exchange with goods of a sale. What is paid back lowers the sale's own debt first. */
export function useCreateSalesExchangeFromOrder(orderId: string) {
  const navigation = useMainNavigation()
  const { handleErrorWithTitle } = useErrorHandler()
  const [isCreating, setCreating] = useState(false)

  const createAndNavigate = async (
    goods: readonly LineLeft<{ readonly id: string }>[],
  ): Promise<void> => {
    // Maps the line id to the pieces to return, such as 'a' to 2 and 'b' to 1. Its keys also limit
    // which lines are read.
    const pieces = new Map(goods.map(({ line, left }) => [line.id, left]))
    setCreating(true)
    try {
      const { order, details } = await mobileContainer
        .resolve('SALES_ORDER_SERVICE')
        .getSalesExchangePrefillData(orderId, { selectedDetailIds: [...pieces.keys()] })
      // The row holds the quantity that was sold. If 5 were sold and 2 are left, 2 must be handed
      // over. The id is made a string because the map is keyed by strings.
      const returned = details.map((row) => ({ ...row, quantity: pieces.get(String(row.id)) }))
      navigateToSalesExchangeWithHandoff(navigation, {
        mode: 'replace',
        returnItems: buildPrefillItems(returned),
        ...buildReturnHandoffFields(order),
      })
    } catch (error) {
      // The error ends here, so the promise of createAndNavigate resolves on failure too and
      // callers cannot tell the difference.
      handleErrorWithTitle(error, '发起退换货失败', 'CreateSalesExchange')
    } finally {
      setCreating(false)
    }
  }
  return { createAndNavigate, isCreating }
}
