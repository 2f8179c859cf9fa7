/** "The first row is 2001": gives a row of the slip the product that somebody names, with what else is said of it. */

import { rematchOcrProductParamsSchema } from '@corvane/shared/ai'
import {
  type CatalogEntry,
  isMixedPriceOcrRow,
  isSameStoredProductCode,
  resolveExistingSpokenProductMatrixCell,
} from '@corvane/shared/recognition'
import type { z } from 'zod'
import type { ToolRegistry } from '../../agent/snapshot/toolRegistry'
import { toProductDecisionCandidate } from '../../agent/tools/productCandidate'
import { normalizeVoicePurchaseProductCode } from '../../agent/tools/purchaseAdd'
import { purchaseProductPresentation } from '../../agent/tools/purchaseDraft'
import { INVALID_PARAMS, productExecution, refuse } from '../../agent/tools/results'
import { readSpecProfile } from '../../agent/tools/specAxes'
import { commandToToolResult } from '../../agent/tools/toolResults'
import type { OcrCandidate } from './matching'
import type { OcrConfirmAction, OcrConfirmRow } from './session'

export interface RematchPorts {
  /** Without those that the user has skipped: a product would not bring them back. */
  readonly getRows: () => readonly OcrConfirmRow[]
  /**
   * Takes effect at once, while bind is awaited: it first looks up what the product cost.
   */
  readonly dispatch: (action: OcrConfirmAction) => void
  readonly searchProducts: (keyword: string) => Promise<readonly OcrCandidate[]>
  readonly bind: (row: OcrConfirmRow, product: OcrCandidate) => Promise<void>
}

type RematchParams = z.infer<typeof rematchOcrProductParamsSchema>
type CellPrice = NonNullable<RematchParams['matrixPrices']>[number]

/**
 * Runs up to twice for one sentence. The first call binds a sole exact match or returns the
 * candidates for a decision. Once the user has picked one, the call comes again with the choice in
 * execution, and the search is repeated to find that product by its id.
 */
export function registerRematchTool(registry: ToolRegistry, ports: RematchPorts): void {
  registry.registerTool('rematchOcrProduct', async (baseParams, execution) => {
    const params = rematchOcrProductParamsSchema.safeParse(baseParams)
    if (!params.success) return INVALID_PARAMS
    const { lineRef, productCode } = params.data
    const row = ports.getRows().find(({ id }) => id === lineRef)
    if (!row) return refuse('stale_lineRef')
    // Read before the search and before anything is bound, so that a refused price or quantity
    // leaves the row as it was.
    const edits = readEdits(row, params.data)
    if (typeof edits === 'string') return refuse(edits)

    const identity = normalizeVoicePurchaseProductCode(productCode)
    const found = await ports.searchProducts(identity)
    const chosen = productExecution(execution)?.selection?.product
    const product = chosen
      ? found.find((each) => chosen.kind === 'existing' && each.productBusinessId === chosen.id)
      : findExact(found, identity)
    if (product) {
      // Asked after the search, since the screen may have changed while that was awaited. Nothing
      // has been written up to here.
      if (execution && !execution.canCommit()) return refuse('stale_snapshot')
      // Binding comes first and is awaited: if it fails, no edit is dispatched. It also locks the
      // row, so the rematch that a price edit starts can't take the product away again.
      await ports.bind(row, product)
      for (const edit of edits) ports.dispatch(edit)
      return { ok: true }
    }
    if (chosen) return refuse('resolved_product_not_found')
    if (found.length === 0) return refuse('slip_product_not_found')
    const candidates = found.map((each) => toProductDecisionCandidate(each, []))
    return commandToToolResult(
      { toolName: 'rematchOcrProduct', baseParams },
      { ok: false, decision: { kind: 'product', identity, candidates, canCreate: false } },
      purchaseProductPresentation,
    )
  })
}

/**
 * Takes the first two equals: with two of them the code doesn't settle which is meant, so the
 * caller offers what was found instead of picking one.
 */
function findExact(found: readonly OcrCandidate[], code: string): OcrCandidate | undefined {
  const [exact, another] = found.filter((each) => isSameStoredProductCode(each.productCode, code))
  return another ? undefined : exact
}

/** A text says why they can't be made: a row that took the product alone would pass for done. */
function readEdits(
  row: OcrConfirmRow,
  { quantity, unitPrice, matrixPrices = [] }: RematchParams,
): readonly OcrConfirmAction[] | string {
  const { id: rowId } = row
  // The reducer hands such a row back unchanged for a unit price, and for a quantity where one was
  // already read. Without this refusal the tool would report success for an edit that did nothing.
  if (isMixedPriceOcrRow(row) && (quantity !== undefined || unitPrice !== undefined)) {
    return 'slip_row_has_several_prices'
  }
  const edits: OcrConfirmAction[] = []
  if (quantity !== undefined) edits.push({ type: 'QUANTITY_CHANGED', rowId, quantity })
  // Goes before the prices of single cells, as it overwrites the lines. With 60 for the row and 55
  // for red, the red lines end at 55 and the others at 60. The other way round, the row might
  // already count as mixed and ignore the 60.
  if (unitPrice !== undefined) edits.push({ type: 'UNIT_PRICE_CHANGED', rowId, unitPrice })
  for (const price of matrixPrices) {
    const cells = findCells(row, price)
    if (cells.length === 0) return 'price_cell_unresolved'
    for (const { colorName, sizeName } of cells) {
      const cell = { rowId, colorName, sizeName, unitPrice: price.value }
      edits.push({ type: 'SKU_BREAKDOWN_UNIT_PRICE_CHANGED', ...cell })
    }
  }
  return edits
}

/** "红色三十" prices the red ones in every size. */
function findCells({ skuBreakdown }: OcrConfirmRow, { axis1Value, axis2Value }: CellPrice) {
  // An axis that wasn't named gets the single entry ANY, and the filter below doesn't compare it.
  // With red S, red M and black S on the slip, red alone gives both red cells.
  const named = resolveExistingSpokenProductMatrixCell({
    catalog: {
      axis1: axis1Value ? skuBreakdown.map(({ colorName }) => entryOf(colorName)) : ANY,
      axis2: axis2Value ? skuBreakdown.map(({ sizeName }) => entryOf(sizeName)) : ANY,
    },
    profile: readSpecProfile(),
    axis1Value,
    axis2Value,
  })
  if (!named) return []
  return skuBreakdown.filter(
    ({ colorName, sizeName }) =>
      (!axis1Value || colorName === named.axis1.name) &&
      (!axis2Value || sizeName === named.axis2.name),
  )
}

/** What nobody names is the only one there is. */
const ANY: readonly CatalogEntry[] = [entryOf('*')]

/**
 * The name serves as the id too, as a slip's colours and sizes have no ids here. It must stay a
 * function declaration: ANY calls it while the module loads, before this line is reached.
 */
function entryOf(name: string): CatalogEntry {
  return { id: name, name }
}
