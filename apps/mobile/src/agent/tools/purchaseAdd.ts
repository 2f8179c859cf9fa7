/** Buys what somebody says: more of a line, a product of the catalogue, or one that is new to the shop. */

import type { AddProductParams } from '@corvane/shared/ai'
import { hasProductLinePricingMarkup } from '@corvane/shared/catalog'
import { isSameStoredProductCode, normalizeProductCodeField } from '@corvane/shared/recognition'
import { type CartItem, isPurchaseNewProductDraft } from '../../cart/line'
import { getCartSceneItems } from '../../cart/ui/stores/cartStore'
import type { SearchProduct } from '../../queries/products/searchProduct'
import { holdsSeveral, type SpokenGoods } from './addToCart'
import { toLineCandidate } from './cartLines'
import { findLineToTopUp } from './lineToTopUp'
import type { ToolCommandOutcome } from './outcomes'
import { toProductDecisionCandidate } from './productCandidate'
import { matchPurchaseProduct, type PurchaseCatalogue } from './purchaseLookup'
import { type ProductExecution, refuse } from './results'

export interface PurchaseAddPorts {
  readonly catalogue: PurchaseCatalogue
  /** Who may not see what goods cost can't say it either. */
  readonly canViewCosts: boolean
  readonly canQuickAddProduct: boolean
  readonly loadProducts: (ids: readonly string[]) => Promise<readonly SearchProduct[]>
  readonly addExistingProduct: (
    product: SearchProduct,
    goods: SpokenGoods,
    execution: ProductExecution,
  ) => Promise<ToolCommandOutcome>
  readonly addNewDraft: (
    productCode: string,
    intent: AddProductParams,
    execution: ProductExecution,
  ) => Promise<ToolCommandOutcome>
  readonly addToDraft: (
    line: CartItem,
    intent: AddProductParams,
    execution: ProductExecution,
  ) => Promise<ToolCommandOutcome>
}

export async function addProductToPurchaseCartByCode(
  ports: PurchaseAddPorts,
  intent: AddProductParams,
  execution: ProductExecution = { canCommit: () => true },
): Promise<ToolCommandOutcome> {
  const { selection } = execution
  if (!ports.canViewCosts && namesCost(intent)) return refuse('purchase_price_no_permission')
  const forceNew = intent.forceNew === true || selection?.product?.kind === 'new'
  const lines = getCartSceneItems('purchase')
  const named = forceNew ? undefined : findLineToTopUp(lines, 'purchase', intent, selection)
  if (named) return 'line' in named ? topUp(ports, named.line, intent, execution) : named

  const code = normalizeVoicePurchaseProductCode(intent.productCode ?? intent.productName ?? '')
  if (!code) return refuse('product_identity_required')
  const isChosen = selection?.product?.kind === 'existing'
  const draft = lines.find(
    (line) => isPurchaseNewProductDraft(line) && isSameStoredProductCode(line.productCode, code),
  )
  // A second line would create the product twice.
  if (draft && !isChosen) return ports.addToDraft(draft, intent, execution)

  const chosen = forceNew ? ({ kind: 'new' } as const) : selection?.product
  const match = await matchPurchaseProduct(ports.catalogue, code, chosen)
  if (!execution.canCommit()) return refuse('stale_snapshot')
  switch (match.kind) {
    case 'rejected':
      return refuse(match.error)
    case 'existing':
      return addStored(ports, match.productBusinessId, intent, execution)
    case 'new':
      if (holdsSeveral(intent.unit)) return refuse('pack_ratio_missing')
      return ports.canQuickAddProduct
        ? ports.addNewDraft(code, intent, execution)
        : refuse('add_product_no_create_permission')
    case 'choose': {
      const products = await ports.loadProducts(match.productBusinessIds)
      const candidates = products.map((product) => toProductDecisionCandidate(product, lines))
      const canCreate = ports.canQuickAddProduct
      return { ok: false, decision: { kind: 'product', identity: code, candidates, canCreate } }
    }
  }
}

export function normalizeVoicePurchaseProductCode(rawText: string): string {
  return normalizeProductCodeField({ rawText }).primary.trim()
}

/** Also a retail price that is reckoned from the cost would tell it. */
export function namesCost({
  costPrice,
  pricingPlan = [],
  matrixQuantities = [],
}: Pick<AddProductParams, 'costPrice' | 'pricingPlan' | 'matrixQuantities'>): boolean {
  return (
    costPrice !== undefined ||
    pricingPlan.some(({ role }) => role !== 'archiveRetail') ||
    hasProductLinePricingMarkup(pricingPlan) ||
    matrixQuantities.some((cell) => cell.costPrice !== undefined)
  )
}

function topUp(
  ports: PurchaseAddPorts,
  line: CartItem,
  intent: AddProductParams,
  execution: ProductExecution,
): Promise<ToolCommandOutcome> {
  if (isPurchaseNewProductDraft(line)) return ports.addToDraft(line, intent, execution)
  const selection = { ...execution.selection, line: { id: line.id } }
  return addStored(ports, line.productBusinessId, intent, { ...execution, selection })
}

async function addStored(
  ports: PurchaseAddPorts,
  productBusinessId: string,
  intent: AddProductParams,
  execution: ProductExecution,
): Promise<ToolCommandOutcome> {
  const { selection } = execution
  const lines = getCartSceneItems('purchase')
  const same = lines.filter((line) => line.productBusinessId === productBusinessId)
  if (same.length > 1 && !selection?.line) {
    const candidates = same.map((line) => toLineCandidate(line, lines.indexOf(line)))
    return { ok: false, decision: { kind: 'line', candidates } }
  }
  const [product] = await ports.loadProducts([productBusinessId])
  if (!product) return refuse('resolved_product_not_found')
  const { matrixQuantities = [] } = intent
  if (describesNewProduct(intent)) return refuse('catalog_fields_require_new_product')
  const goods = {
    quantity: intent.quantity,
    unit: intent.unit,
    unitPrice: intent.costPrice,
    matrixQuantities: matrixQuantities.map((cell) => ({ ...cell, unitPrice: cell.costPrice })),
  }
  const known = { ...selection, product: { kind: 'existing', id: productBusinessId } } as const
  return ports.addExistingProduct(product, goods, { ...execution, selection: known })
}

/** A purchase doesn't change what the catalogue asks for goods; what was said of it is refused, not lost. */
function describesNewProduct({
  retailPrice,
  pricingPlan = [],
  matrixQuantities = [],
}: AddProductParams) {
  return (
    retailPrice !== undefined ||
    pricingPlan.length > 0 ||
    matrixQuantities.some((cell) => cell.retailPrice !== undefined)
  )
}
