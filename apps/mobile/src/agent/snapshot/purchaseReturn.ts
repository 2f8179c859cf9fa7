/** What the return to a supplier shows the agent and lets it do. */

import { resolveSupplierParamsSchema, SCREEN_TARGETS } from '@corvane/shared/ai'
import type { FoundPartner } from '../../queries/partners/search'
import { INVALID_PARAMS, supplierExecution } from '../tools/results'
import { type ReturnSupplierPort, resolvePurchaseReturnSupplier } from '../tools/returnSupplier'
import { commandToToolResult } from '../tools/toolResults'
import type { SnapshotBundle } from './bundle'
import { buildListSnapshot, type ListScreenPorts } from './lists'
import { registerTapButton } from './operables'
import type { ToolRegistry } from './toolRegistry'

export interface PurchaseReturnPorts extends ListScreenPorts {
  /**
   * A function, because the supplier can change after the snapshot was built: it is asked once for
   * what is shown and again when goods are added.
   */
  readonly getSupplier: () => FoundPartner | null
  /**
   * A locked supplier takes the picker button away; the tool stays and is told of the lock.
   */
  readonly supplierLocked: boolean
  readonly searchSuppliers: ReturnSupplierPort['search']
  readonly selectSupplier: (supplier: FoundPartner) => void
  readonly onOpenSupplierPicker: () => void
}

/**
 * One name serves as the screen's id, its only collection and the active one, so there is no other
 * list to switch to.
 */
const SCENE = 'purchaseReturn'

export function buildPurchaseReturnSnapshot(ports: PurchaseReturnPorts): SnapshotBundle {
  const { getSupplier, supplierLocked, canViewPrice, onOpenSupplierPicker } = ports
  const supplier = getSupplier()
  return buildListSnapshot(ports, {
    screenId: SCENE,
    collections: [SCENE],
    active: SCENE,
    prices: canViewPrice ? 'shown' : 'hidden',
    // Gives the supplier for the goods to be added, or an error code in its place where none is
    // chosen yet.
    readAddOptions() {
      // He may have been named in the same sentence.
      const current = getSupplier()
      return current
        ? { supplierId: current.id, supplierName: current.name }
        : 'return_supplier_required'
    },
    remarkLabel: '备注',
    context: { supplierId: supplier?.id ?? null, supplierLocked },
    // Runs only for users who may edit, as do the tools below: without canEdit the list snapshot
    // is finished before either is reached.
    registerControls(bundle) {
      if (supplierLocked) return
      registerTapButton(bundle, SCREEN_TARGETS.supplier, '选择供应商', onOpenSupplierPicker, {
        aliases: ['供应商', '换供应商'],
        value: supplier?.name ?? null,
      })
    },
    registerTools: (registry) => registerSupplierTool(registry, ports),
  })
}

function registerSupplierTool(
  registry: ToolRegistry,
  { supplierLocked: locked, searchSuppliers: search, selectSupplier }: PurchaseReturnPorts,
): void {
  // Parameters are checked before any search, so a malformed call ends without touching the
  // supplier.
  registry.registerTool('resolvePurchaseReturnSupplier', async (baseParams, execution) => {
    const params = resolveSupplierParamsSchema.safeParse(baseParams)
    if (!params.success) return INVALID_PARAMS
    const chosen = supplierExecution(execution)
    const outcome = await resolvePurchaseReturnSupplier({ locked, search }, params.data, chosen)
    // Success alone isn't enough: only the effect supplierSelected carries a supplier to select.
    // Other outcomes leave the screen as it is and are just passed on as the tool's result.
    if (outcome.ok && outcome.effect.kind === 'supplierSelected') {
      selectSupplier(outcome.effect.supplier)
    }
    return commandToToolResult({ toolName: 'resolvePurchaseReturnSupplier', baseParams }, outcome)
  })
}
