/** Makes the panel of colours and sizes work on a cart line. */

import {
  allCells,
  buildSkuAllocationKey,
  formatPackUnitSuffix,
  type SkuBreakdown,
} from '@corvane/shared/catalog'
import { OFFLINE_NEW_SKU_ERROR } from '../../../services/offline/offlinePolicy'
import {
  type CartPackContext,
  displayPackQuantityToBase,
  resolveCartPackContext,
  resolveCartScreenQuantity,
  withColorChipScreenTotals,
} from '../../packs'
import type { ProductItem } from '../line/LineProvider'
import { matrixColumnsForContext } from './columns'
import {
  type CartMatrixScenePolicy,
  resolveCartMatrixRowPrices,
  resolveCartMatrixScenePolicy,
} from './policy'
import type { SkuPriceField, SkuRefinementSource } from './source'

/**
 * Gathers everything derived from the line once per call: pack, policy, breakdown, columns and
 * price cells. The result therefore shows the line as it stood at the call, and a changed line
 * needs a new source. The writers hand changes on to the item's own updaters, and nothing is
 * stored here.
 */
export function createCartRefinementSource(
  item: ProductItem,
  canViewPurchasePrice: boolean,
): SkuRefinementSource {
  const { data, isNewProductDraft } = item
  // A scene set on the item itself wins over the one kept in its data.
  const scene = item.scene ?? data.scene
  const isCount = scene === 'inventoryCheck'
  const pack = resolveCartPackContext(data)
  const policy = resolveCartMatrixScenePolicy({
    scene,
    isNewProductDraft,
    enablePriceEdit: item.config.enablePriceEdit,
    canViewPurchasePrice,
  })
  // Converted up front, because the panel shows these figures and the fills below walk the same
  // list. Colour and size ids pass through the conversion unchanged, so keys built from them still
  // fit the line.
  const breakdown = inScreenUnits(item.skuBreakdown, pack)
  const keysOf = (colorId: string) =>
    sizesOf(breakdown, colorId).map(({ sizeId }) => buildSkuAllocationKey(colorId, sizeId))
  // The way back from inScreenUnits: a typed figure is in the unit on screen, while the line takes
  // base quantities. Without this step, 2 packs would be written as 2 pieces.
  const setQuantity = (colorId: string, sizeId: string, quantity: number) =>
    item.updateSkuQuantity(
      colorId,
      sizeId,
      displayPackQuantityToBase(quantity, pack.isPackPrice, pack.ratio),
    )
  // One size and a whole colour both write through here, so they can't choose differently. A
  // retail price goes to updateSkuRetailPrice when the policy reads the archive price, as for a
  // new product being purchased. In a sale the policy reads the deal price, so the same field goes
  // to updateSkuUnitPrice, as cost prices do.
  const setPrices = (keys: readonly string[], field: SkuPriceField, price: number) => {
    // Only new products of a purchase have two prices; the others are traded at the one that they show.
    const isArchivePrice = field === 'retailPrice' && policy.retailReadMode === 'archiveRetail'
    if (isArchivePrice) item.updateSkuRetailPrice(keys, price)
    else item.updateSkuUnitPrice(keys, price)
  }
  return {
    skuBreakdown: breakdown,
    selectedColorId: item.selectedColorId,
    lockedColorIds: item.lockedColorIds,
    lockedSizeIds: item.lockedSizeIds,
    columns: columnsOf(item, policy, pack),
    rowPrices: createPriceReader(item, policy, pack),
    showsStock: item.config.showSkuInventory && !isNewProductDraft && !isCount,
    // Goods that aren't split have a stock, but none by size.
    isStockKnown: item.canAccuratelyCalculate && (data.specMode === 'multi' || item.hasRefinedSkus),
    additionRefusal: item.disableCatalogExpansion ? OFFLINE_NEW_SKU_ERROR : undefined,
    onColorSelect: item.selectColor,
    onSizeQuantityChange: setQuantity,
    // A shelf is counted size by size.
    onColorTotalChange: isCount ? undefined : item.updateColorTotal,
    onSkuPriceChange: (colorId, sizeId, field, price) =>
      setPrices([buildSkuAllocationKey(colorId, sizeId)], field, price),
    // The keys of a colour go out in a single call, taken from the sizes in the breakdown. A
    // colour that isn't there gives an empty list.
    fillCostForColor: (colorId, price) => setPrices(keysOf(colorId), 'costPrice', price),
    fillRetailForColor: (colorId, price) => setPrices(keysOf(colorId), 'retailPrice', price),
    // Each size gets the full figure, not a share of it: 5 over three sizes writes 5 three times.
    // The loop runs over the converted copy, so writing to the line doesn't disturb it.
    fillQtyForColor: (colorId, quantity) => {
      for (const { sizeId } of sizesOf(breakdown, colorId)) setQuantity(colorId, sizeId, quantity)
    },
    onAddColor: item.addColor,
    onAddSize: item.addSize,
    onDeleteColor: item.deleteColor,
    onDeleteSize: item.deleteSize,
    onUpdateColorName: item.updateColorName,
    onUpdateSizeName: item.updateSizeName,
  }
}

function columnsOf(
  { data, suppressRefinementPanelPricing }: ProductItem,
  policy: CartMatrixScenePolicy,
  { isPackPrice, packUnitName }: CartPackContext,
) {
  const columns = matrixColumnsForContext({
    ...policy,
    specMode: data.specMode,
    viewUnitSuffix: isPackPrice ? formatPackUnitSuffix(packUnitName) : undefined,
  })
  // Chosen by control rather than by key, so cost and retail both go, locked or not, while
  // quantities remain.
  return suppressRefinementPanelPricing
    ? columns.filter(({ control }) => control !== 'money')
    : columns
}

/**
 * Flattens the cells once and returns a lookup for the rows. Where there is separate pricing for
 * display, its cells take precedence over the stored ones.
 */
function createPriceReader(
  { data, displayCartPricing }: ProductItem,
  policy: CartMatrixScenePolicy,
  { isPackPrice, ratio }: CartPackContext,
): SkuRefinementSource['rowPrices'] {
  const cells = allCells(displayCartPricing?.skuState ?? data.skuState)
  return (colorId, sizeId) => {
    // The ids are typed loosely so that one test serves both cart cells and catalogue entries. The
    // comparison is strict: an id of another type doesn't match.
    const isOfSize = (entry: { readonly colorId?: unknown; readonly sizeId?: unknown }) =>
      entry.colorId === colorId && entry.sizeId === sizeId
    // A size without a cell passes undefined, which lets the policy fall back to the catalogue
    // price. The ratio goes along just for lines priced by the pack; null leaves the price per
    // piece.
    return resolveCartMatrixRowPrices({
      policy,
      allocation: cells.find(isOfSize),
      catalogSku: data.skus?.find(isOfSize),
      displayRatio: isPackPrice ? ratio : null,
    })
  }
}

/**
 * The totals of the colours are worked out from the breakdown while it is still in pieces. If the
 * sizes were converted first, toScreen would be applied to figures already in screen units.
 */
function inScreenUnits(breakdown: SkuBreakdown, pack: CartPackContext): SkuBreakdown {
  const toScreen = (pieces: number) => resolveCartScreenQuantity(pieces, pack)
  return withColorChipScreenTotals(breakdown, toScreen).map((color) => ({
    ...color,
    sizes: color.sizes.map((size) => ({
      ...size,
      quantity: toScreen(size.quantity),
      inventory: toScreen(size.inventory),
    })),
  }))
}

function sizesOf(breakdown: SkuBreakdown, colorId: string) {
  return breakdown.find((color) => color.colorId === colorId)?.sizes ?? []
}
