/** Writes one price on a whole line; new products take it through their drafts. */

import {
  isMatrixSkuState,
  mapCells,
  setEnteredUnitPrice,
  stampUniformDealPriceOnMatrix,
  withLayer,
} from '@corvane/shared/catalog'
import { isWritableUnitPrice } from '@corvane/shared/money'
import { createLogger } from '../../log/logger'
import { type CartItem, isPurchaseNewProductDraft } from '../line'
import { applyEnteredPriceToCartLine } from '../pricing/layers'
import { reducePurchaseDraftOnCartItem } from '../purchaseDraft/cartCommits'
import { readPurchaseDraftFromCart } from '../purchaseDraft/cartLine'
import {
  logPurchaseDraftDiff,
  logPurchaseDraftStage,
  snapshotDraftPriceDebug,
} from '../purchaseDraft/flowLog'
import { applySalesDraftRetailEdits, isRetailStated } from './lineEdits'

const log = createLogger('LineDealPriceWrite')

/** For a private copy of the line. The price is for a piece. */
export function applyLineDealPriceWrite(line: CartItem, piecePrice: number | null): void {
  if (piecePrice === null) return
  if (!isWritableUnitPrice(piecePrice)) {
    const { scene, id: itemId } = line
    log.warn('applyLineDealPriceWrite ignored — invalid piece price', { scene, itemId, piecePrice })
  } else if (isPurchaseNewProductDraft(line)) unifyPurchaseDraftCost(line, piecePrice)
  else if (line.salesNewProductDraft && !isRetailStated(line)) {
    applySalesDraftRetailEdits(line, { uniform: piecePrice })
  } else {
    applyEnteredPriceToCartLine(line, piecePrice)
    line.skuState = line.skuState && stampUniformDealPriceOnMatrix(line.skuState, piecePrice)
    // A discount that is taken back hasn't made the retail price: the next one must not change it either.
    if (line.salesNewProductDraft && !isRetailStated(line)) removeDealPrice(line)
  }
}

/** In the cells, too. */
export function removeDealPrice(line: CartItem): void {
  const { skuState } = line
  line.linePricing = setEnteredUnitPrice(line.linePricing, null)
  if (isMatrixSkuState(skuState)) {
    line.skuState = mapCells(skuState, (cell) => withLayer(cell, 'entered', undefined))
  }
}

function unifyPurchaseDraftCost(line: CartItem, value: number): void {
  const before = readPurchaseDraftFromCart(line)
  reducePurchaseDraftOnCartItem(line, { type: 'UNIFY_DEAL_COST', value })
  const after = readPurchaseDraftFromCart(line)
  logPurchaseDraftStage('PRICE_STAMP_UNIFORM', 'line deal price → UNIFY_DEAL_COST', {
    scene: line.scene,
    itemId: line.id,
    unitPricePatchValue: value,
    note: 'header unify stamps deal cost only; archive retail stays',
    before: snapshotDraftPriceDebug(before),
    after: snapshotDraftPriceDebug(after),
  })
  logPurchaseDraftDiff('PRICE_STAMP_UNIFORM', 'UNIFY_DEAL_COST', before, after)
}
