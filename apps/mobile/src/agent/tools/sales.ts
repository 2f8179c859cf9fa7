/** The tools with which the agent works on a sale. */

import { addSalesProductParamsSchema } from '@corvane/shared/ai'
import { formatIdentifierCodeForDisplay } from '@corvane/shared/recognition'
import { getCartSceneItems } from '../../cart/ui/stores/cartStore'
import { inShopWords } from '../../services/settings/specAxisLabels'
import { newProductSubtitle, SALES_NEW_PRODUCT_OPTION_ID } from '../decision/replies'
import type { ToolRegistry } from '../snapshot/toolRegistry'
import { describePriceChange, executeChangeCartDealPrices } from './changePrices'
import type { ProductPresentation } from './outcomes'
import { INVALID_PARAMS, productExecution } from './results'
import { addSalesProductCommand, type SalesAddPorts } from './salesAdd'
import { type CustomerToolPorts, registerCustomerTool } from './salesCustomer'
import { showAddition } from './showAddition'
import { commandToToolResult } from './toolResults'

export interface SalesToolPorts extends SalesAddPorts, CustomerToolPorts {}

export const salesProductPresentation: ProductPresentation = {
  choiceTitle: '请选择商品',
  newOption: (identity) => ({
    id: SALES_NEW_PRODUCT_OPTION_ID,
    label: '新建商品',
    subtitle: newProductSubtitle(identity),
  }),
  describeAdded: ({ productCode, registrationQuantity, awaitsSpecs }) => {
    const code = formatIdentifierCodeForDisplay(productCode)
    if (registrationQuantity !== undefined) {
      return `已切到规格登记，${code} 当前共 ${registrationQuantity} 件`
    }
    return `已添加商品：${code}${awaitsSpecs ? inShopWords('，请填写颜色尺码的数量') : ''}`
  },
}

export function registerSalesListTools(registry: ToolRegistry, ports: SalesToolPorts): void {
  registry.registerTool('changeSalePrices', (params) => {
    const result = executeChangeCartDealPrices('sales', getCartSceneItems('sales'), params)
    return result.ok ? { ok: true, flashLabel: describePriceChange(result) } : result
  })

  registry.registerTool('addSalesProduct', async (baseParams, execution) => {
    const params = addSalesProductParamsSchema.safeParse(baseParams)
    if (!params.success) return INVALID_PARAMS
    const outcome = await addSalesProductCommand(ports, params.data, productExecution(execution))
    showAddition('sales', 'sales', outcome)
    const invocation = { toolName: 'addSalesProduct', baseParams } as const
    return commandToToolResult(invocation, outcome, salesProductPresentation)
  })

  registerCustomerTool(registry, ports)
}
