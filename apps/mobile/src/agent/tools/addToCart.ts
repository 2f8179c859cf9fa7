/** Puts spoken goods of the catalogue into a cart, counted by colour and size where these were named. */

import {
  type MatrixSkuState,
  matrixOfNamedCells,
  readPackDisplayRatio,
  type SkuCatalogColor,
  toBaseQty,
  toPiecePrice,
} from '@corvane/shared/catalog'
import {
  hasExplicitSpokenProductMatrixAxis,
  type PlannedAxisValue,
  type PlannedMatrixCell,
  type SpokenMatrixEntry,
} from '@corvane/shared/recognition'
import type { CartAddOptions } from '../../cart/adding/request'
import { resolveIncomingCartPackFields } from '../../cart/packs'
import { policyOf } from '../../cart/policies/policies'
import type { CartScene } from '../../cart/scenes'
import type { TenantAttributes } from '../../cart/specFillers'
import type { AttributeActions } from '../../cart/ui/attributes/useAttributeActions'
import { useAttributeStore } from '../../cart/ui/stores/attributeStore'
import { cartActionsOf } from '../../cart/ui/stores/cartActions'
import { getCartSceneItems } from '../../cart/ui/stores/cartStore'
import type { SearchProduct } from '../../queries/products/searchProduct'
import { planCatalogueCells } from './catalogueCells'
import type { ToolCommandOutcome } from './outcomes'
import type { ProductExecution } from './results'
import { readSpecProfile } from './specAxes'
import { addedValues, type PreparedSpecChanges, prepareSpecChanges } from './specChanges'

/** Quantities and prices are those of the unit that was said, else of the one in which the goods are shown. */
export interface SpokenGoods {
  readonly quantity?: number | undefined
  readonly unit?: string | undefined
  readonly unitPrice?: number | undefined
  readonly matrixQuantities?: readonly SpokenMatrixEntry[] | undefined
}

export interface CartAddition {
  readonly scene: CartScene
  /** What the document knows of the goods, as who supplies them. */
  readonly options?: CartAddOptions | undefined
  /** Given where goods may get a colour or size that they didn't come in before. */
  readonly onCreateAttributes?: AttributeActions['onCreateAttributes'] | undefined
}

export async function addSpokenProductToCart(
  product: SearchProduct,
  goods: SpokenGoods,
  { canCommit, selection }: ProductExecution,
  { scene, options, onCreateAttributes }: CartAddition,
): Promise<ToolCommandOutcome> {
  const { productBusinessId, productCode, specMode } = product
  const ratio = spokenPackRatio(product, goods.unit)
  if (ratio === null && holdsSeveral(goods.unit)) return { ok: false, error: 'pack_ratio_missing' }
  const entries = goods.matrixQuantities ?? []
  let said: CartAddOptions
  let made: Extract<PreparedSpecChanges, { readonly ok: true }> | undefined
  if (hasExplicitSpokenProductMatrixAxis(entries)) {
    if (specMode === 'single' && !policyOf(scene).allowSingleSpecRefinement) {
      return { ok: false, error: 'matrix_required' }
    }
    const plan = planCatalogueCells({
      catalog: { axis1: product.productColors, axis2: product.productSizes },
      entries,
      profile: readSpecProfile(),
      allowStructureOnly: true,
      selections: selection?.matrixSelections,
      defaultUnitPrice: goods.unitPrice,
    })
    if (plan.kind === 'decision') return { ok: false, decision: { kind: 'spec', plan, selection } }
    if (plan.kind === 'reject') return { ok: false, error: plan.code }
    if (onCreateAttributes) {
      const added = plan.createdValues.map(
        ({ axis, name }) => ({ op: 'add', axis, valueName: name }) as const,
      )
      const prepared = await prepareSpecChanges(added, onCreateAttributes)
      if (!prepared.ok) return prepared
      made = prepared
    } else if (specMode === 'multi' && plan.createdValues.length > 0) {
      return { ok: false, error: 'cell_not_found' }
    }
    const matrix = buildMatrix(plan.cells, product, ratio, made && addedValues(made))
    if (!matrix) return { ok: false, error: 'cell_not_found' }
    said = cellsToAdd(matrix)
  } else {
    said = quantityToAdd(goods, specMode, ratio)
  }
  if (!canCommit()) return { ok: false, error: 'stale_snapshot' }
  const result = await cartActionsOf(scene).addProductToCart({
    productBusinessId,
    options: {
      ...options,
      ...said,
      quantityDenomination: 'base',
      // Spoken names only point at what goods come in already: a colour that is new to them would be lost.
      hintMatchPolicy: made ? undefined : 'spoken',
      spokenUnit: goods.unit,
      targetItemId: selection?.line?.id,
      ...(goods.unitPrice !== undefined && { unitPrice: toPiecePrice(goods.unitPrice, ratio) }),
    },
  })
  if (result.outcome === 'rejected') return { ok: false, error: 'product_not_added' }
  made?.commit()
  const { index } = result
  const isRegistered = specMode === 'single' && said.plannedMatrix !== undefined
  return {
    ok: true,
    effect: {
      kind: 'productAdded',
      productCode,
      index,
      awaitsSpecs: said.unresolvedMatrixFallback === true || result.needsSpecSelection === true,
      registrationQuantity: isRegistered ? getCartSceneItems(scene)[index]?.quantity : undefined,
    },
  }
}

/** How many pieces the unit holds in which the goods are counted; null for pieces. */
export function spokenPackRatio(
  { readPack }: SearchProduct,
  spokenUnit: string | undefined,
): number | null {
  const pack = resolveIncomingCartPackFields({
    catalog: { ...readPack, productIsPackPrice: readPack.isPackPrice === true },
    spokenUnit,
  })
  return readPackDisplayRatio(pack) ?? null
}

/** A dozen is never one piece; a box may be, where goods are sold by the box. */
export function holdsSeveral(spokenUnit: string | undefined): boolean {
  return /^[打手箱捆扎]$/.test(spokenUnit?.trim() ?? '')
}

/** Ten pieces of goods with colours: of which? The line opens for the user to say. */
function quantityToAdd(
  { quantity, unitPrice, matrixQuantities = [] }: SpokenGoods,
  specMode: SearchProduct['specMode'],
  ratio: number | null,
): CartAddOptions {
  if (specMode === 'multi') return { unresolvedMatrixFallback: true, quantity: 0 }
  const counted = matrixQuantities.reduce((total, cell) => total + (cell.quantity ?? 1), 0)
  const wanted = quantity ?? (counted || (unitPrice === undefined ? 1 : 0))
  return wanted === 0
    ? { quantityMode: 'placeholder', quantity: 0 }
    : { quantityMode: 'increment', quantity: toBaseQty(wanted, ratio) }
}

function cellsToAdd(skuState: MatrixSkuState): CartAddOptions {
  const cells = Object.values(skuState.allocations)
  const totalQuantity = cells.reduce((total, { quantity }) => total + quantity, 0)
  const explicitPriceKeys = cells.filter((cell) => cell.entered !== undefined).map(({ key }) => key)
  return {
    skuState,
    plannedMatrix: { quantityMode: 'increment', totalQuantity, skuState, explicitPriceKeys },
  }
}

/** Nothing when a colour or size is named that neither the product nor the shop has. */
function buildMatrix(
  cells: readonly PlannedMatrixCell[],
  { productColors, productSizes, specMode }: SearchProduct,
  ratio: number | null,
  made: readonly SkuCatalogColor[] = [],
): MatrixSkuState | undefined {
  const { globalColors, globalSizes }: TenantAttributes = useAttributeStore.getState()
  const named = cells.flatMap(({ axis1, axis2, quantity, unitPrice }) => {
    const color = findValue(axis1, productColors, [...globalColors, ...made])
    const size = findValue(axis2, productSizes, [...globalSizes, ...made])
    if (!color || !size) return []
    const entered = unitPrice === undefined ? undefined : toPiecePrice(unitPrice, ratio)
    return [{ color, size, quantity: toBaseQty(quantity, ratio), entered }]
  })
  if (named.length < cells.length) return undefined
  return matrixOfNamedCells(specMode === 'single' ? 'optional' : 'required', named)
}

function findValue(
  value: PlannedAxisValue,
  own: readonly SkuCatalogColor[],
  ofTheShop: readonly SkuCatalogColor[],
): SkuCatalogColor | undefined {
  if (value.kind === 'existing') return own.find(({ id }) => id === value.id)
  return [...own, ...ofTheShop].find(({ name }) => name.trim() === value.name.trim())
}
