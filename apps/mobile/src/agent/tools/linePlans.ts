/** Packs and opening stock as a sentence sets them on a line. Each changes the line it is given: give it a copy. */

import type { ConfigureProductLineParams } from '@corvane/shared/ai'
import {
  buildSkuAllocationKey,
  calculateSkuStateQuantity,
  DEFAULT_PACK_UNIT_NAME,
  isValidPackRatio,
  type MatrixSkuState,
  mapCells,
  type SpecQuantityPlan,
} from '@corvane/shared/catalog'
import { planSpokenProductMatrixAddition, type SpecProfile } from '@corvane/shared/recognition'
import { type CartItem, isPurchaseNewProductDraft } from '../../cart/line'
import { correctLine, findPackCorrection } from '../../cart/packCorrection'
import { reducePurchaseDraftOnCartItem } from '../../cart/purchaseDraft/cartCommits'
import type { SalesProductCatalogDraft } from '../../cart/salesDraft/record'
import { stampPendingFocus } from '../../cart/spec/quantityState'
import { isPackUnitEnabled } from '../../services/settings/switches'

type PackPlan = NonNullable<ConfigureProductLineParams['packPlan']>

interface SpokenUnits {
  /** Pieces in a pack; null when there are none. */
  readonly packRatio: number | null
  /** Pieces in one of what is shown; null where that is a piece. */
  readonly displayRatio: number | null
}

/** Quantities and prices are said in the unit that will be shown once the same sentence has changed it. */
export function resolveSpokenUnits(
  before: SpokenUnits,
  { ratio, unitName, viewUnit }: PackPlan = {},
): ({ readonly ok: true } & SpokenUnits) | { readonly ok: false; readonly error: string } {
  if ((ratio ?? unitName) !== undefined && !isPackUnitEnabled()) {
    return { ok: false, error: 'pack_units_disabled' }
  }
  const packRatio = ratio === undefined ? before.packRatio : ratio
  if (viewUnit === 'pack' && !isValidPackRatio(packRatio)) {
    return { ok: false, error: 'pack_ratio_missing' }
  }
  const isInPacks = viewUnit ? viewUnit === 'pack' : before.displayRatio !== null
  return { ok: true, packRatio, displayRatio: isInPacks ? packRatio : null }
}

/** Answers why it can't be done, else nothing. */
export function applyProductLinePackPlan(line: CartItem, plan: PackPlan): string | undefined {
  const { ratio, unitName, viewUnit } = plan
  if (line.isNewProductDraft !== true && (ratio !== undefined || unitName !== undefined)) {
    return 'pack_configuration_requires_new_product'
  }
  const packRatio = ratio === undefined ? (line.packRatio ?? null) : ratio
  const hasPack = isValidPackRatio(packRatio)
  if (viewUnit === 'pack' && !hasPack) return 'pack_ratio_missing'
  const isPackPrice = hasPack && (viewUnit ? viewUnit === 'pack' : line.isPackPrice === true)
  const packUnitName = unitName ?? line.packUnitName ?? DEFAULT_PACK_UNIT_NAME
  const pack = { packUnitName, packRatio, isPackPrice }
  if (isPurchaseNewProductDraft(line)) {
    reducePurchaseDraftOnCartItem(line, {
      type: 'SET_PACK_CONVERSION',
      packUnitName,
      packRatio,
      productIsPackPrice: isPackPrice,
    })
  } else if (line.salesNewProductDraft) {
    Object.assign(line, correctLine(line, findPackCorrection(line, packRatio)))
    line.salesNewProductDraft = { ...line.salesNewProductDraft, ...pack }
  }
  Object.assign(line, pack)
  return undefined
}

/** What the shop has of a product that is created while it is sold; the quantity sold is another matter. */
export function applyProductLineOpeningStockPlan(
  line: CartItem,
  plan: SpecQuantityPlan,
  profile: SpecProfile,
): string | undefined {
  const draft = line.salesNewProductDraft
  const catalogDraft = draft?.catalogDraft
  if (line.scene !== 'sales' || line.isNewProductDraft !== true || !catalogDraft) {
    return 'opening_stock_unavailable'
  }
  const write = (changes: Partial<SalesProductCatalogDraft>, inventory: number) => {
    line.salesNewProductDraft = { ...draft, catalogDraft: { ...catalogDraft, ...changes } }
    line.inventory = inventory
  }
  if (plan.kind === 'set_single') {
    if (line.specMode !== 'single') return 'opening_stock_requires_single'
    write({ singleOpeningQuantity: plan.quantity }, plan.quantity)
    return undefined
  }
  const { pricing } = catalogDraft
  if (line.specMode !== 'multi' || !pricing) return 'opening_stock_requires_matrix'
  const stocked = stockCells(pricing.matrix, plan, profile)
  if (!stocked) return 'opening_stock_cell_unresolved'
  write(
    { pricing: { ...pricing, matrix: stocked.matrix } },
    calculateSkuStateQuantity(stocked.matrix),
  )
  stampPendingFocus(line, stocked.firstColorId, 'if-empty')
  return undefined
}

/** Nothing when a cell is named that the product doesn't have, or that could be several. */
function stockCells(
  matrix: MatrixSkuState,
  plan: SpecQuantityPlan,
  profile: SpecProfile,
): { readonly matrix: MatrixSkuState; readonly firstColorId?: string | undefined } | undefined {
  if (!('cells' in plan)) {
    return { matrix: mapCells(matrix, (cell) => ({ ...cell, quantity: plan.quantity })) }
  }
  const { catalog, allocations } = matrix
  const spoken = planSpokenProductMatrixAddition({
    catalog: { axis1: catalog.colors, axis2: catalog.sizes },
    entries: plan.cells,
    profile,
    allowStructureOnly: true,
  })
  if (spoken.kind !== 'apply') return undefined
  const quantities = new Map<string, number>()
  for (const { axis1, axis2, quantity } of spoken.cells) {
    if (axis1.kind !== 'existing' || axis2.kind !== 'existing') return undefined
    const key = buildSkuAllocationKey(axis1.id, axis2.id)
    if (!allocations[key]) return undefined
    quantities.set(key, quantity)
  }
  const [first] = quantities.keys()
  const isWhole = plan.kind === 'replace_cells'
  return {
    matrix: mapCells(matrix, (cell, key) => ({
      ...cell,
      quantity: quantities.get(key) ?? (isWhole ? 0 : cell.quantity),
    })),
    firstColorId: first === undefined ? undefined : allocations[first]?.colorId,
  }
}
