/** The tools with which the agent works on a sale. */

import { addSalesProductParamsSchema } from '@corvane/shared/ai'
import { getCartSceneItems } from '../../cart/ui/stores/cartStore'
import { SALES_NEW_PRODUCT_OPTION_ID } from '../decision/replies'
import type { ToolRegistry } from '../snapshot/toolRegistry'
import { describePriceChange, executeChangeCartDealPrices } from './changePrices'
import { presentProducts } from './productPresentation'
import { INVALID_PARAMS, productExecution } from './results'
import { addSalesProductCommand, type SalesAddPorts } from './salesAdd'
import { type CustomerToolPorts, registerCustomerTool } from './salesCustomer'
import { showAddition } from './showAddition'
import { commandToToolResult } from './toolResults'

export interface SalesToolPorts extends SalesAddPorts, CustomerToolPorts {}

/**
 * A `registrationQuantity` of 0 still gets the text, as the test is against undefined.
 */
export const salesProductPresentation = presentProducts(
  SALES_NEW_PRODUCT_OPTION_ID,
  ({ registrationQuantity }, code) =>
    registrationQuantity === undefined
      ? undefined
      : `已切到规格登记，${code} 当前共 ${registrationQuantity} 件`,
)

export function registerSalesListTools(registry: ToolRegistry, ports: SalesToolPorts): void {
  // The parameters go on as they came, without a schema here. A result that isn't ok is handed
  // back unchanged; the label is built from a successful one.
  registry.registerTool('changeSalePrices', (params) => {
    const result = executeChangeCartDealPrices('sales', getCartSceneItems('sales'), params)
    return result.ok ? { ok: true, flashLabel: describePriceChange(result) } : result
  })

  registry.registerTool('addSalesProduct', async (baseParams, execution) => {
    const params = addSalesProductParamsSchema.safeParse(baseParams)
    if (!params.success) return INVALID_PARAMS
    // `productExecution` drops a choice of another kind, so a customer picked earlier can't be
    // read as a product.
    const outcome = await addSalesProductCommand(ports, params.data, productExecution(execution))
    showAddition('sales', 'sales', outcome)
    // The call is described by `baseParams`, not by the parsed data: the parameters of a chosen
    // option are laid over those of the first invocation when the tool runs anew.
    const invocation = { toolName: 'addSalesProduct', baseParams } as const
    return commandToToolResult(invocation, outcome, salesProductPresentation)
  })

  // The customer tool shares these ports, so one `searchCustomers` serves both it and the check
  // for a name ahead of a new product.
  registerCustomerTool(registry, ports)
}
