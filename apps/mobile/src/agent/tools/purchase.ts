/** The tools with which the agent works on a purchase. */

import { addProductParamsSchema, configureLineSpecsParamsSchema } from '@corvane/shared/ai'
import type { CartItem } from '../../cart/line'
import { toCartDisplayFields } from '../../cart/purchaseDraft/display'
import { getCartSceneItems } from '../../cart/ui/stores/cartStore'
import type { ToolRegistry } from '../snapshot/toolRegistry'
import { describePriceChange, executeChangeCartDealPrices } from './changePrices'
import { type ConfigureLinePorts, configureProductLine } from './configureLine'
import { addProductToPurchaseCartByCode, namesCost, type PurchaseAddPorts } from './purchaseAdd'
import { purchaseProductPresentation } from './purchaseDraft'
import { INVALID_PARAMS, productExecution, refuse } from './results'
import { showAddition } from './showAddition'
import { commandToToolResult } from './toolResults'

export interface PurchaseToolPorts extends PurchaseAddPorts {
  /** Whom the goods are bought from: their prices are his. */
  readonly supplierId: string | undefined
  readonly configureLine: ConfigureLinePorts
}

export function registerPurchaseListTools(registry: ToolRegistry, ports: PurchaseToolPorts): void {
  registry.registerTool('changeCostPrices', (params) => {
    const { supplierId, canViewCosts } = ports
    if (!supplierId) return refuse('purchase_supplier_required')
    if (!canViewCosts) return refuse('purchase_price_no_permission')
    const lines = getCartSceneItems('purchase').map(materializeCartItemForMatrixTools)
    const result = executeChangeCartDealPrices('purchase', lines, params)
    return result.ok ? { ok: true, flashLabel: describePriceChange(result, '进价') } : result
  })

  registry.registerTool('addProduct', async (baseParams, execution) => {
    if (!ports.supplierId) return refuse('purchase_supplier_required')
    const params = addProductParamsSchema.safeParse(baseParams)
    if (!params.success) return INVALID_PARAMS
    const chosen = productExecution(execution)
    const outcome = await addProductToPurchaseCartByCode(ports, params.data, chosen)
    showAddition('purchase', 'purchase', outcome)
    const invocation = { toolName: 'addProduct', baseParams } as const
    return commandToToolResult(invocation, outcome, purchaseProductPresentation)
  })

  registry.registerTool('configureProductLine', (params, execution) => {
    const { pricingPlan } = configureLineSpecsParamsSchema.safeParse(params).data ?? {}
    return !ports.canViewCosts && namesCost({ pricingPlan })
      ? refuse('purchase_price_no_permission')
      : configureProductLine(ports.configureLine, params, execution)
  })
}

/** The cells of a new product follow its style's cost, which its line doesn't repeat. */
function materializeCartItemForMatrixTools(line: CartItem): CartItem {
  const shown = toCartDisplayFields(line)
  return shown ? { ...line, skuState: shown.skuState } : line
}
