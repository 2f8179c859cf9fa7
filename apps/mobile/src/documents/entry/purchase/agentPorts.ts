/** What the agent may do on a purchase: the same as the user's hands, on the same cart. */

import type { AddProductParams } from '@corvane/shared/ai'
import { normalizeStoredProductCode } from '@corvane/shared/recognition'
import type { PurchaseSnapshotPorts } from '../../../agent/snapshot/purchase'
import { addSpokenProductToCart } from '../../../agent/tools/addToCart'
import type { ProductAdded, ToolCommandOutcome } from '../../../agent/tools/outcomes'
import { preparePurchaseDraftAttributes } from '../../../agent/tools/purchaseDraft'
import type { ProductExecution } from '../../../agent/tools/results'
import {
  resolvePurchaseReturnSupplier,
  searchPurchaseReturnSuppliers,
} from '../../../agent/tools/returnSupplier'
import { readSpecProfile } from '../../../agent/tools/specAxes'
import {
  addSpokenToPurchaseDraftLine,
  buildPurchaseNewProductDraftAddParams,
  type SpokenPurchase,
} from '../../../cart/purchaseDraft/spoken'
import { useAttributeStore } from '../../../cart/ui/stores/attributeStore'
import { cartActionsOf } from '../../../cart/ui/stores/cartActions'
import { getCartSceneItems, useCartStore } from '../../../cart/ui/stores/cartStore'
import { ProductSearchService } from '../../../queries/search/ProductSearchService'
import { usePurchasePricingConfigStore } from '../../../services/settings/purchasePricing'
import { type AgentShop, configureLinePortsOf } from '../agent/agentShop'
import { readPaid } from '../frame/checkoutForm'
import { choosePurchaseSupplier, purchaseCheckout } from './checkout'
import { resolveSupplierForProduct } from './supplier'

export interface PurchaseAgentScreen
  extends AgentShop,
    Pick<
      PurchaseSnapshotPorts,
      'screen' | 'canViewCosts' | 'canQuickAddProduct' | 'onPhotographSlip' | 'onAddProduct'
    > {}

export function createPurchaseAgentPorts(view: PurchaseAgentScreen): PurchaseSnapshotPorts {
  const { database, tenantId, shopId, screen, onCreateAttributes } = view
  // He may have been named in the same sentence.
  const getSupplier = () => purchaseCheckout.read().selectedSupplier
  const products = new ProductSearchService(database, tenantId)
  return {
    ...view,
    paid: readPaid(purchaseCheckout.read()),
    get supplierId() {
      return getSupplier()?.id
    },
    async chooseSupplier(name) {
      const search = () => searchPurchaseReturnSuppliers(database, tenantId, { name })
      const outcome = await resolvePurchaseReturnSupplier({ locked: false, search }, { name })
      if (outcome.ok && outcome.effect.kind === 'supplierSelected') {
        const { supplier } = outcome.effect
        choosePurchaseSupplier(supplier)
        return { ok: true, flashLabel: `已选择供应商：${supplier.name}` }
      }
      screen.onOpenSupplierPicker()
      return { ok: false, error: 'purchase_supplier_required' }
    },
    catalogue: {
      database,
      tenantId,
      getSupplierProductBusinessIds: () =>
        products.getSupplierProductBusinessIds(getSupplier()?.id ?? ''),
    },
    loadProducts: (ids) => products.searchByBusinessIds(ids, shopId),
    addExistingProduct: (product, goods, execution) =>
      addSpokenProductToCart(product, goods, execution, {
        scene: 'purchase',
        options: resolveSupplierForProduct({ selectedSupplier: getSupplier(), product: {} }),
        onCreateAttributes,
      }),
    addNewDraft: (code, intent, execution) =>
      addSpoken(view, intent, execution, (spoken) => {
        const productCode = normalizeStoredProductCode(code)
        const supplierId = getSupplier()?.id ?? ''
        const params = buildPurchaseNewProductDraftAddParams(productCode, supplierId, spoken)
        const added = cartActionsOf('purchase').addNewProductDraftToCart(params)
        return added.success
          ? { productCode, index: added.index, newProductCells: spoken.cells?.entries ?? [] }
          : undefined
      }),
    addToDraft: (line, intent, execution) =>
      addSpoken(view, intent, execution, (spoken) => {
        const candidate = addSpokenToPurchaseDraftLine(line, spoken)
        const commit = { scene: 'purchase', itemId: line.id, expected: line, candidate } as const
        const index = getCartSceneItems('purchase').findIndex(({ id }) => id === line.id)
        return useCartStore.getState().commitLines([commit])
          ? { productCode: line.productCode, index }
          : undefined
      }),
    configureLine: {
      ...configureLinePortsOf(view, () => getSupplier()?.id),
      scene: 'purchase',
    },
  }
}

/** Its colours and sizes are kept once the goods are on the purchase, and not before. */
async function addSpoken(
  { onCreateAttributes }: PurchaseAgentScreen,
  goods: AddProductParams,
  { canCommit }: ProductExecution,
  write: (spoken: SpokenPurchase) => Omit<ProductAdded, 'kind'> | undefined,
): Promise<ToolCommandOutcome> {
  const profile = readSpecProfile()
  const pricingConfig = usePurchasePricingConfigStore.getState()
  try {
    const port = { ...useAttributeStore.getState(), onCreateAttributes }
    const { cells, commit } = await preparePurchaseDraftAttributes(port, goods, profile)
    const added = canCommit() && write({ goods, cells, profile, pricingConfig })
    if (!added) return { ok: false, error: 'stale_snapshot' }
    commit()
    const telemetry = cells && { cellCount: cells.entries.length }
    return { ok: true, effect: { kind: 'productAdded', ...added, telemetry } }
  } catch (error) {
    // What can't be understood is thrown as a code.
    if (error instanceof Error) return { ok: false, error: error.message }
    throw error
  }
}
