/** Lines of new products that come back from storage: several drafts of one product become one. */

import {
  allCells,
  buildPrefillMatrixCell,
  calculateSkuStateQuantity,
  filledCells,
  isMatrixSkuState,
  type MatrixPricingSkuRow,
  type MatrixSkuState,
  matrixPricingToSkuRows,
  mergePrefillMatrixSkuStates,
  type SkuAllocation,
  setEnteredUnitPrice,
  skuRowsToMatrixPricing,
} from '@corvane/shared/catalog'
import { canonicalizeProductCodeIdentityKey } from '@corvane/shared/recognition'
import { groupBy } from '@corvane/shared/records'
import { type CartsRecord, normalizeCartScene, toCartSceneItems } from '../carts'
import type { CartItem } from '../line'
import { finalizeSalesDraftEdit } from './lineEdits'
import { normalizeSalesDraftCartItem, normalizeSalesProductCatalogDraft } from './normalise'
import { coalescePendingSalesHandoffItems } from './pendingProducts'

/**
 * The wording is also a mark: settledContextOf finds the issue by comparing this exact text. A
 * line stored with another wording would keep its issue even after a successful merge.
 */
const REPAIR_ISSUE = '同款新品草稿无法安全合并，请确认规格后再结账'

/** Drafts that can't be put together safely stay, and ask the user. */
export function reconcilePersistedSalesDraftCartItems(lines: readonly CartItem[]): CartItem[] {
  // Drafts without a code are left out, since they would otherwise all share the empty key and
  // count as one product.
  const drafts = lines.filter((line) => isSalesDraft(line) && codeOf(line) !== '')
  // Keyed by the line object itself, not by its id. The value is what takes the line's place, and
  // an empty list removes it.
  const changed = new Map<CartItem, readonly CartItem[]>()
  for (const group of groupBy(drafts, codeOf).values()) {
    if (group.length < 2) continue
    // One draft without a colour and size grid is enough to keep the whole group apart.
    const merged = group.every(isMatrixDraft) ? mergeMatrixDraftGroup(group) : undefined
    for (const [index, line] of group.entries()) {
      // The merged line stands where the first draft stood; the other drafts of the group get an
      // empty list and vanish.
      const inPlaceOfFirst = index === 0 && merged ? [merged] : []
      changed.set(line, merged ? inPlaceOfFirst : [withRepairIssue(line)])
    }
  }
  // Lines that are not in the map pass through as the same objects, in their old order.
  return lines.flatMap((line) => changed.get(line) ?? [line])
}

export function reconcilePersistedSalesDraftCarts<Carts extends Partial<CartsRecord> | undefined>(
  carts: Carts,
): Carts {
  if (!carts?.sales) return carts
  const lines = reconcilePersistedSalesDraftCartItems(toCartSceneItems(carts.sales))
  // Normalising runs over all sales lines, including those that took no part in a merge.
  return { ...carts, sales: normalizeCartScene(lines.map(normalizeSalesDraftCartItem)) }
}

/** One line with all that is sold and all that is in stock; nothing when the cells don't fit together. */
export function mergeMatrixDraftGroup(group: readonly CartItem[]): CartItem | undefined {
  const lines = group.map(normalizeSalesDraftCartItem)
  const [first] = lines
  const draft = first?.salesNewProductDraft
  if (!first || !draft) return undefined
  // The stock is gathered before the sold cells are merged, because mergeSold needs the stocked
  // names to give the merged grid their cells.
  const stocked = gatherProductRows(lines)
  const matrix = mergeSold(lines, [...stocked.values()])
  if (!matrix) return undefined

  const catalogDrafts = lines.map(normalizeSalesProductCatalogDraft)
  // The last draft that names a price decides, and a null does not wipe out an earlier one: 40
  // followed by null gives 40.
  const cost = lastDefined(catalogDrafts.map(({ spuCostPrice }) => spuCostPrice)) ?? null
  const retail = lastDefined(catalogDrafts.map(({ spuRetailPrice }) => spuRetailPrice)) ?? null
  // Cells and gathered rows are matched by their names, as the merged grid is built anew from
  // names. The retail price is the one in the product's own row, else the one on the merged cell,
  // else the price of the product as a whole.
  const rows = allCells(matrix).map((cell): MatrixPricingSkuRow => {
    const product = stocked.get(nameKey(cell))
    return {
      ...cell,
      sku: '',
      inventory: product?.inventory ?? 0,
      costPrice: product?.costPrice ?? cost,
      retailPrice: product?.retailPrice ?? cell.archiveRetailPrice ?? retail,
    }
  })
  const uniform = { cost, archiveRetail: retail }
  const entered = lastDefined(lines.map(({ linePricing }) => linePricing?.entered))
  // The id and whatever is not set here come from the first line. If the finishing step returns
  // nothing, the caller treats the group as one that can't be merged.
  return finalizeSalesDraftEdit({
    ...first,
    skuState: matrix,
    quantity: calculateSkuStateQuantity(matrix),
    linePricing: setEnteredUnitPrice(first.linePricing, entered),
    salesNewProductDraft: {
      ...draft,
      catalogDraft: {
        ...normalizeSalesProductCatalogDraft(first),
        spuCostPrice: cost,
        spuRetailPrice: retail,
        pricing: skuRowsToMatrixPricing(rows, matrix.catalog, uniform),
        pricingStash: null,
      },
    },
    salesDraftVoiceContext: settledContextOf(lines),
  })
}

/** What the product has of each colour and size, in all drafts together; of two prices the later counts. */
function gatherProductRows(lines: readonly CartItem[]): ReadonlyMap<string, MatrixPricingSkuRow> {
  const gathered = new Map<string, MatrixPricingSkuRow>()
  for (const line of lines) {
    const { pricing } = normalizeSalesProductCatalogDraft(line)
    for (const row of pricing ? matrixPricingToSkuRows(pricing, line.productCode) : []) {
      const known = gathered.get(nameKey(row))
      // Stock adds up while prices replace each other: 红/M with 5 and then 2 gives 7. A later null
      // keeps the price known so far.
      gathered.set(nameKey(row), {
        ...row,
        inventory: row.inventory + (known?.inventory ?? 0),
        costPrice: row.costPrice ?? known?.costPrice ?? null,
        retailPrice: row.retailPrice ?? known?.retailPrice ?? null,
      })
    }
  }
  return gathered
}

/** Colours and sizes that aren't sold come along with 0 pieces: the shop may have some in stock. */
function mergeSold(
  lines: readonly CartItem[],
  stocked: readonly MatrixPricingSkuRow[],
): MatrixSkuState | undefined {
  // The rows carry the product code of the line, whereas the group was formed by the code in the
  // draft. Should the two differ, the rows may fall apart into several products, and the merge is
  // refused below.
  const sold = lines.flatMap(({ productCode: pendingProductCode, skuState }) =>
    filledCells(skuState).map(({ quantity, colorName, sizeName, entered: unitPrice }) => {
      return { pendingProductCode, quantity, colorName, sizeName, unitPrice }
    }),
  )
  const { items, skipped } = coalescePendingSalesHandoffItems(sold)
  const [product, ...others] = items
  const cells = product?.intent.matrixQuantities ?? []
  // A skipped row or a second product would mean sold pieces missing from the merged line, so
  // either refuses the merge. So does a group in which nothing is sold.
  if (skipped.length > 0 || others.length > 0 || cells.length === 0) return undefined
  // A cell that is both sold and stocked occurs in both lists. The 0 from the stock leaves the
  // sold quantity as it is.
  return mergePrefillMatrixSkuStates([
    ...cells.map(({ axis1Value = '', axis2Value = '', quantity = 0, ...prices }) =>
      buildPrefillMatrixCell(axis1Value, axis2Value, quantity, prices.salePrice, {
        archiveRetailPrice: prices.archiveRetailPrice,
      }),
    ),
    ...stocked.map(({ colorName, sizeName }) => buildPrefillMatrixCell(colorName, sizeName, 0)),
  ])
}

function withRepairIssue(line: CartItem): CartItem {
  const { salesDraftVoiceContext: context } = line
  // With || an empty text is replaced as well, not only a missing one.
  const catalogResolutionIssue = context?.catalogResolutionIssue || REPAIR_ISSUE
  return { ...line, salesDraftVoiceContext: { ...context, catalogResolutionIssue } }
}

/** Drafts that have been put together after all need no confirmation any more. */
function settledContextOf(lines: readonly CartItem[]): CartItem['salesDraftVoiceContext'] {
  // Only the last context there is survives. An issue in it that has another text stays, because
  // merging the cells doesn't settle it.
  const context = lastDefined(lines.map(({ salesDraftVoiceContext }) => salesDraftVoiceContext))
  return context?.catalogResolutionIssue === REPAIR_ISSUE
    ? { ...context, catalogResolutionIssue: undefined }
    : context
}

function isSalesDraft({ scene, isNewProductDraft, salesNewProductDraft }: CartItem): boolean {
  return scene === 'sales' && isNewProductDraft === true && salesNewProductDraft !== undefined
}

/**
 * Both must agree: a grid on a line whose mode isn't multi doesn't count.
 */
function isMatrixDraft({ specMode, skuState }: CartItem): boolean {
  return specMode === 'multi' && isMatrixSkuState(skuState)
}

function codeOf({ salesNewProductDraft }: CartItem): string {
  return canonicalizeProductCodeIdentityKey(salesNewProductDraft?.productCode)
}

/**
 * The pair is written as JSON so that the border between the names stays clear: "a" with "b,c" and
 * "a,b" with "c" would be the same text if simply joined by a comma.
 */
function nameKey({ colorName, sizeName }: Pick<SkuAllocation, 'colorName' | 'sizeName'>): string {
  return JSON.stringify([colorName, sizeName])
}

/**
 * Null and undefined turn into an empty list and drop out of flatMap, while 0 stays a value. A
 * value that is itself an array would be flattened too, so this suits single values and plain
 * objects.
 */
function lastDefined<Value>(values: readonly Value[]): NonNullable<Value> | undefined {
  return values.flatMap((value) => value ?? []).at(-1)
}
