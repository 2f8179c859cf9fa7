/** The tools with which the agent works on a sale. */

import { addSalesProductParamsSchema, resolveSalesCustomerParamsSchema } from '@corvane/shared/ai'
import { formatIdentifierCodeForDisplay } from '@corvane/shared/recognition'
import type { CartItem } from '../../cart/line'
import { newProductSubtitle, SALES_NEW_PRODUCT_OPTION_ID } from '../decision/replies'
import { ScreenAgentTelemetry } from '../run/telemetry'
import type { ToolRegistry } from '../snapshot/toolRegistry'
import {
  type DealPriceMutationPlan,
  describeSkippedPrices,
  executeChangeCartDealPrices,
} from './changePrices'
import type { CustomerCandidate, CustomerIntent, ProductPresentation } from './outcomes'
import { customerExecution, productExecution } from './results'
import { addSalesProductCommand, type SalesAddPorts } from './salesAdd'
import { resolveSalesCustomerCommand, type SalesCustomerPort } from './salesCustomer'
import { commandToToolResult } from './toolResults'

export interface SalesToolPorts extends SalesAddPorts, SalesCustomerPort {
  readonly getCartItems: () => readonly CartItem[]
  /** All or nothing. */
  readonly commitDealPriceMutationPlan: (plan: DealPriceMutationPlan) => boolean
  readonly scrollToNewItem?: ((index: number) => void) | undefined
  readonly selectCustomer: (customer: CustomerCandidate) => void
  readonly openNewCustomer: (intent: CustomerIntent) => void
  readonly selectWalkInCustomer: () => void
}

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
    return awaitsSpecs ? `已添加商品：${code}，请填写颜色尺码的数量` : `已添加商品：${code}`
  },
}

const INVALID_PARAMS = { ok: false, error: 'invalid_params' } as const

export function registerSalesListTools(registry: ToolRegistry, ports: SalesToolPorts): void {
  registry.registerTool('changeSalePrices', (params) => {
    const { getCartItems, commitDealPriceMutationPlan: commit } = ports
    const result = executeChangeCartDealPrices(getCartItems(), params, commit)
    if (!result.ok) return result
    const changed = `已更新 ${result.itemCount} 款商品、${result.priceCount} 个本单成交价`
    return { ok: true, flashLabel: changed + describeSkippedPrices(result.skipped) }
  })

  registry.registerTool('addSalesProduct', async (baseParams, execution) => {
    const params = addSalesProductParamsSchema.safeParse(baseParams)
    if (!params.success) return INVALID_PARAMS
    const outcome = await addSalesProductCommand(ports, params.data, productExecution(execution))
    if (outcome.ok && outcome.effect.kind === 'productAdded') {
      const { index, productCode, telemetry } = outcome.effect
      ports.scrollToNewItem?.(index)
      if (telemetry) {
        const fields = { screenId: 'sales', productCode, ...telemetry }
        ScreenAgentTelemetry.emit('matrix_plan_applied', fields)
      }
    }
    const invocation = { toolName: 'addSalesProduct', baseParams } as const
    return commandToToolResult(invocation, outcome, salesProductPresentation)
  })

  registry.registerTool('resolveSalesCustomer', async (baseParams, execution) => {
    const params = resolveSalesCustomerParamsSchema.safeParse(baseParams)
    if (!params.success) return INVALID_PARAMS
    const chosen = customerExecution(execution)
    const outcome = await resolveSalesCustomerCommand(ports, params.data, chosen)
    if (outcome.ok) {
      const { effect } = outcome
      if (effect.kind === 'customerSelected') ports.selectCustomer(effect.customer)
      if (effect.kind === 'customerCreateRequested') ports.openNewCustomer(effect.intent)
      if (effect.kind === 'walkInSelected') ports.selectWalkInCustomer()
    }
    return commandToToolResult({ toolName: 'resolveSalesCustomer', baseParams }, outcome)
  })
}
