/** What a transfer to another shop shows the agent and lets it do. */

import {
  fillTransferQuantitiesParamsSchema,
  resolveTransferShopParamsSchema,
} from '@corvane/shared/ai'
import type { TransferSide } from '@corvane/shared/records'
import type { CartItemInventorySource } from '../../cart/stock/stockFigures'
import { getCartSceneItems } from '../../cart/ui/stores/cartStore'
import { INVALID_PARAMS, shopExecution, stockPlanExecution } from '../tools/results'
import { resolveTransferShop, type TransferShopPorts } from '../tools/transferShop'
import {
  fillTransferQuantitiesFromStock,
  readLineStock,
  type TransferStockPorts,
} from '../tools/transferStock'
import type { SnapshotBundle } from './bundle'
import { buildListSnapshot, type ListScreenPorts } from './lists'
import type { ToolRegistry } from './toolRegistry'

/**
 * Builds the snapshot of a transfer between two shops: the shared list snapshot, with both shops
 * and, where permitted, the stock shown on screen as context. Two tools are added, one to find a
 * shop and one to fill quantities from stock. Each checks its params first, then hands the work to
 * a function outside, and turns an open question into a local decision that carries the same
 * `baseParams`, so that the call can be taken up again with the user's choice.
 */
export interface NamedShop {
  readonly id: string
  readonly name: string
}

/**
 * `canUse` is left out because `registerShopTool` fills it from `canTransfer`.
 */
export interface InventoryTransferPorts
  extends ListScreenPorts,
    TransferStockPorts,
    Omit<TransferShopPorts, 'canUse'> {
  readonly canTransfer: () => boolean
  readonly source: NamedShop | undefined
  readonly target: NamedShop | undefined
  readonly selectTarget: (shopId: string) => void
  /** What the screen shows of it. */
  readonly shownStock: ReadonlyMap<string, CartItemInventorySource>
}

const SCENE = 'inventoryTransfer'

/**
 * A source that isn't set is given as empty strings, a target that isn't set as null. The
 * `inventory` key is missing altogether without the permission, which differs from an empty list.
 */
export function buildInventoryTransferSnapshot(ports: InventoryTransferPorts): SnapshotBundle {
  const { currentShopId, source, target, canViewInventory } = ports
  return buildListSnapshot(ports, {
    screenId: SCENE,
    collections: [SCENE],
    active: SCENE,
    prices: 'none',
    remarkLabel: '备注',
    context: {
      currentShopId,
      sourceShopId: source?.id ?? '',
      sourceShopName: source?.name ?? '',
      targetShopId: target?.id ?? null,
      targetShopName: target?.name ?? null,
      ...(canViewInventory && { inventory: describeStock(ports) }),
    },
    registerTools(registry) {
      registerShopTool(registry, ports)
      registerStockTool(registry, ports)
    },
  })
}

/**
 * One line can give several entries, one for each sku read, all with the line's id as `lineRef`. A
 * line whose product has no shown stock gives none.
 */
function describeStock({ shownStock }: InventoryTransferPorts) {
  return getCartSceneItems(SCENE).flatMap((line) => {
    const source = shownStock.get(line.productBusinessId)
    return source ? readLineStock(line, source).map((sku) => ({ lineRef: line.id, ...sku })) : []
  })
}

function registerShopTool(registry: ToolRegistry, ports: InventoryTransferPorts): void {
  // The function itself is passed on, not its result, so the permission is asked when the tool
  // runs.
  const shops = { ...ports, canUse: ports.canTransfer }
  registry.registerTool('resolveTransferShop', async (baseParams, execution) => {
    const params = resolveTransferShopParamsSchema.safeParse(baseParams)
    if (!params.success) return INVALID_PARAMS
    const result = await resolveTransferShop(shops, params.data, shopExecution(execution))
    if (result.ok) {
      const { role, shop } = result
      // Only a target is selected on the screen; a source that was found is merely named in the
      // flash label, such as "调出门店：" and its name.
      if (role === 'target') ports.selectTarget(shop.id)
      return { ok: true, flashLabel: `${SIDES[role]}门店：${shop.name}` }
    }
    // More than one shop may fit, so the candidates become options. Each carries its shop id in
    // the continuation and leaves `resolvedParams` empty.
    if ('candidates' in result) {
      const options = result.candidates.map(({ id, name }) => ({
        id,
        label: name,
        resolvedParams: {},
        continuation: { kind: 'shop', selection: { id } } as const,
      }))
      const title = `请选择${SIDES[params.data.role]}门店`
      const toolName = 'resolveTransferShop'
      return { ok: false, needsLocalDecision: { title, toolName, baseParams, options } }
    }
    // A message, where the result has one, goes before the bare error.
    return { ok: false, error: 'message' in result ? result.message : result.error }
  })
}

const SIDES: Readonly<Record<TransferSide, string>> = { source: '调出', target: '调入' }

function registerStockTool(registry: ToolRegistry, ports: InventoryTransferPorts): void {
  registry.registerTool('fillTransferQuantitiesFromStock', async (baseParams, execution) => {
    const params = fillTransferQuantitiesParamsSchema.safeParse(baseParams)
    if (!params.success) return INVALID_PARAMS
    // What the user has already agreed to, taken from the execution and passed along with the
    // target.
    const agreed = stockPlanExecution(execution)
    const answer = await fillTransferQuantitiesFromStock(ports, params.data.target, agreed)
    // An answer without a question is final, whether it succeeded or failed, and is returned as it
    // is.
    if (!('question' in answer)) return answer
    const toolName = 'fillTransferQuantitiesFromStock'
    return { ok: false, needsLocalDecision: { ...answer.question, toolName, baseParams } }
  })
}
