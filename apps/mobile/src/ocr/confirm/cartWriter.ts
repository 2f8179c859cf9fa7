/** Puts the confirmed rows of a slip on the purchase. */

import {
  findNamedAttribute,
  generateId,
  type MarkupSetting,
  type MatrixSkuState,
  matrixOfNamedCells,
  PIECE_PRICE_SCALE,
  type SkuCatalogColor,
  setEnteredUnitPrice,
  temporaryAttributeId,
  toPiecePrice,
} from '@corvane/shared/catalog'
import {
  getPurchaseOcrProposedDisplayCode,
  isMixedPriceOcrRow,
  normalizeStoredProductCode,
  type OcrSkuBreakdownLine,
  resolveEffectiveFields,
  resolveOcrRowDisplayAmount,
  resolveScaledSkuBreakdown,
} from '@corvane/shared/recognition'
import type { CartAddOptions } from '../../cart/adding/request'
import { purchaseDraftToAddCartParams } from '../../cart/purchaseDraft/handoff'
import { seedPurchaseNewProductDraftFromCartItem } from '../../cart/purchaseDraft/seed'
import type { TenantAttributes } from '../../cart/specFillers'
import type { CartActions } from '../../cart/ui/stores/cartActions'
import { getCartSceneItems, useCartStore } from '../../cart/ui/stores/cartStore'
import { createLogger } from '../../log/logger'
import { type OcrMatchedProduct, readSlipPackRatio } from './matching'
import type { OcrConfirmRow } from './session'

/**
 * What the rows need besides themselves; the same supplier goes on every line that a slip brings.
 */
export interface OcrCartWriter {
  readonly cartActions: Pick<CartActions, 'addProductToCart' | 'addNewProductDraftToCart'>
  readonly supplier: { readonly id: string; readonly name: string }
  readonly attributes: TenantAttributes
  /**
   * Used for new products alone, when their draft is seeded.
   */
  readonly markup: MarkupSetting
}

const log = createLogger('PurchaseOcr')

/** Those that are on the purchase now: they must not be added again when another one fails. */
export async function executePurchaseOcrConfirmation(
  rows: readonly OcrConfirmRow[],
  writer: OcrCartWriter,
): Promise<readonly string[]> {
  // Ids in the order of the rows. A row that is missing here was refused or has failed.
  const addedRowIds: string[] = []
  // One at a time: each row finds the lines of those before it already on the purchase.
  for (const row of rows) {
    // Inside the loop, so that an error costs one row and the next ones still get their turn.
    try {
      if (await addRow(row, writer)) addedRowIds.push(row.id)
    } catch (error) {
      log.error('A row of a slip could not be added', error)
    }
  }
  return addedRowIds
}

/**
 * A new product goes in as a draft, a bound one through the catalogue. A row that is neither
 * returns false without touching the cart. False means refused; errors are left to the caller.
 */
async function addRow(row: OcrConfirmRow, writer: OcrCartWriter): Promise<boolean> {
  const { cartActions } = writer
  const { selection } = row
  if (selection.type === 'new') {
    return cartActions.addNewProductDraftToCart(draftOf(row, writer)).success
  }
  if (selection.type !== 'existing') return false
  const { selectedProduct: product } = selection
  const { id: supplierId, name: supplierName } = writer.supplier
  const options = { ...quantitiesOf(row, product, writer), supplierId, supplierName }
  const { productBusinessId, specMode } = product
  const { outcome, itemId, merged } = await cartActions.addProductToCart({
    productBusinessId,
    options,
  })
  // Several prices are marked on the line, also on one that took the row in. A single price is set
  // on a fresh line only, because a merged one may hold prices from before.
  if (specMode === 'multi' && isMixedPriceOcrRow(row)) keepPricesApart(itemId)
  // The catalogue may know a cost for each colour: what the slip says holds for all that are still to be chosen.
  else if (specMode === 'multi' && !merged && options.unitPrice !== undefined) {
    useCartStore.getState().setLineDealPrice('purchase', itemId, options.unitPrice)
  }
  return outcome !== 'rejected'
}

/** The catalogue may know one cost for all sizes; the slip has several. */
function keepPricesApart(itemId: string): void {
  // Looked up after the adding, so the custom fields that the line has by now are kept beside the
  // new flag.
  const line = getCartSceneItems('purchase').find(({ id }) => id === itemId)
  const customFields = { ...line?.customFields, ocrSessionStickyMixed: true }
  useCartStore.getState().updateItem('purchase', itemId, { customFields })
}

/** Goods with colours that the slip doesn't name come without a quantity: the user shares it out. */
function quantitiesOf(
  row: OcrConfirmRow,
  product: OcrMatchedProduct,
  { attributes }: OcrCartWriter,
): CartAddOptions {
  // Undefined when the slip counts pieces. With a ratio of 12, 2 packs at 120 become 24 pieces at
  // 10 each; without one, quantity and price stay as they are.
  const ratio = readSlipPackRatio(row, product)
  const isPackPrice = ratio !== undefined
  const unitPrice = meanPiecePrice(row, ratio)
  if (product.specMode === 'single') {
    return {
      isPackPrice,
      unitPrice,
      quantity: row.quantity * (ratio ?? 1),
      quantityDenomination: 'base',
    }
  }
  // Each colour and size is turned into pieces like the whole row. A price that is missing stays
  // missing and doesn't become zero.
  const lines = resolveScaledSkuBreakdown(row).map((line) => ({
    ...line,
    quantity: line.quantity * (ratio ?? 1),
    unitPrice: line.unitPrice === undefined ? undefined : toPiecePrice(line.unitPrice, ratio),
  }))
  if (lines.length === 0) return { isPackPrice, unitPrice, quantity: 0 }
  const skuState = buildMatrix(lines, attributes)
  // With several prices the cells carry their own, and one price for the line would contradict
  // them.
  const price = isMixedPriceOcrRow(row) ? {} : { unitPrice }
  return { isPackPrice, ...price, skuState, quantityDenomination: 'base' }
}

/** Kept to the last decimal that a price has, so that the amount stays that of the slip. */
function meanPiecePrice(row: OcrConfirmRow, ratio: number | undefined): number | undefined {
  // No price on the slip stays no price, so the caller can tell it from a price of zero.
  if (row.unitPrice === undefined) return undefined
  // The mean is weighted by pieces: 5 at 30 and 2 at 28 give 206 / 7, about 29.43, not 29. It is
  // rounded before it is divided by the pack.
  const price = isMixedPriceOcrRow(row)
    ? resolveOcrRowDisplayAmount(row) / row.quantity
    : row.unitPrice
  return toPiecePrice(Number(price.toFixed(PIECE_PRICE_SCALE)), ratio)
}

/**
 * The row is first put in the shape of a cart line, seeded into a draft, and then turned into what
 * the cart takes. No pack ratio is applied, as there is no product yet to have one.
 */
function draftOf(
  row: OcrConfirmRow,
  { supplier, attributes, markup }: OcrCartWriter,
): Parameters<CartActions['addNewProductDraftToCart']>[0] {
  const lines = resolveScaledSkuBreakdown(row)
  const isMulti = lines.length > 0
  // A price for the whole line is left out where the colours differ in theirs; the matrix below
  // holds them.
  const price = isMulti && isMixedPriceOcrRow(row) ? undefined : row.unitPrice
  const draft = seedPurchaseNewProductDraftFromCartItem(
    {
      productBusinessId: generateId(),
      productCode: normalizeStoredProductCode(getPurchaseOcrProposedDisplayCode(row)),
      specMode: isMulti ? 'multi' : 'single',
      quantity: row.quantity,
      supplierId: supplier.id,
      ...(isMulti && { skuState: buildMatrix(lines, attributes) }),
      ...(price !== undefined && { linePricing: setEnteredUnitPrice(undefined, price) }),
    },
    markup,
  )
  // The fields read from the slip come after the spread and so win over any that the draft brings.
  return {
    ...purchaseDraftToAddCartParams(draft),
    identifierFields: resolveEffectiveFields(row),
  }
}

/** Colours and sizes that the business has keep their place in its lists; others are made with the product. */
function buildMatrix(
  lines: readonly OcrSkuBreakdownLine[],
  { globalColors, globalSizes }: TenantAttributes,
): MatrixSkuState {
  // Order and number of the lines are kept, and the price of a line goes along as the entered
  // price of its cell.
  const cells = lines.map(({ colorName, sizeName, quantity, unitPrice: entered }) => ({
    color: findAttribute(globalColors, colorName),
    size: findAttribute(globalSizes, sizeName),
    quantity,
    entered,
  }))
  return matrixOfNamedCells('required', cells)
}

/**
 * Never comes back empty: a name that isn't in the list gets a temporary id and is trimmed, while
 * a known attribute is returned as it is, with its own id.
 */
function findAttribute<Attribute extends SkuCatalogColor>(
  attributes: readonly Attribute[],
  name: string,
): Attribute | SkuCatalogColor {
  return (
    findNamedAttribute(attributes, name) ?? { id: temporaryAttributeId(name), name: name.trim() }
  )
}
