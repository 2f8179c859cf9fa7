/**
 * What can be done on a cart line. Figures come in as they are shown, in packs on a line in packs. An edit that
 * doesn't apply leaves the line as it is; nobody is told.
 */

import {
  isMatrixSkuState,
  type SkuCatalogColor,
  type SkuCatalogSize,
  type SpecMode,
  toPiecePrice,
} from '@corvane/shared/catalog'
import { isWritableUnitPrice, unitPriceValue } from '@corvane/shared/money'
import type { CartItem } from '../../line'
import { resolveCartDisplayRatio } from '../../packs'
import { policyOf } from '../../policies/policies'
import {
  type CellWriteOptions,
  commitPurchaseDraftReducerOnCart,
} from '../../purchaseDraft/cartCommits'
import { logPurchaseDraftStage } from '../../purchaseDraft/flowLog'
import { resolvePurchaseRetailIntent } from '../../purchaseDraft/retailIntent'
import type { CartScene } from '../../scenes'
import { usesSkuQuantityAsSource } from '../../selection'
import type { AttributeType } from '../stores/attributeStore'
import { useCartStore } from '../stores/cartStore'
import { priceAnew, putBack } from '../stores/cartTotal'
import type { AllocationPrices } from '../stores/linePrices'
import {
  commitAllocationArchiveRetailWrite,
  commitAllocationDealWrite,
  commitMatrixAllocationCostWrite,
} from './priceCommits'
import {
  clampCartBaseQuantity,
  getCartQuantityStep,
  scaleScreenColorTotalDeltaForCartItem,
} from './quantitySteps'

/**
 * Scene and id are both undefined for a line that is shown outside a cart.
 */
export interface LineActionTarget {
  readonly scene: CartScene | undefined
  readonly itemId: string | undefined
  /** The line as it is now: two quick steps must count twice. */
  readonly getLine: () => CartItem
  readonly defaultExpanded: boolean
  readonly onDeleteAttribute?: ((type: AttributeType, id: string) => void) | undefined
}

export type LineActions = ReturnType<typeof createLineActions>

/**
 * Actions wrapped in onCart get the scene and the id put before the caller's arguments, and do
 * nothing without them. The two deletions and the retail price stay outside the wrapper, since
 * they have a notice to send or a skip to log even then. Whatever is reckoned from the line is
 * read through getLine at the time of the call.
 */
export function createLineActions(target: LineActionTarget) {
  const { scene, itemId, getLine, defaultExpanded, onDeleteAttribute } = target
  // Taken once, so only the store's functions are used from it; the lines in this snapshot would
  // soon be out of date.
  const store = useCartStore.getState()
  // Binds the scene for the price commits, which pass just an id and the prices.
  const setAllocationPrices = (id: string, prices: AllocationPrices) => {
    if (scene) store.setAllocationPrices(scene, id, prices)
  }
  /** A line that is only shown, without a cart, has no actions. */
  const onCart =
    <Args extends readonly unknown[]>(
      action: (line: readonly [CartScene, string], ...args: Args) => void,
    ) =>
    (...args: Args): void => {
      if (scene && itemId !== undefined) action([scene, itemId], ...args)
    }
  const setBaseQuantity = ([cart, id]: readonly [CartScene, string], quantity: number) => {
    const line = getLine()
    // Where the cells are the source of the quantity, a total written here would contradict them,
    // so the edit is dropped.
    if (usesSkuQuantityAsSource(line, cart)) return
    const { minQuantity } = policyOf(cart)
    // With a minimum of 1 and packs of 12, a typed 5 becomes 12 while 30 stays 30; in single
    // pieces 7.5 becomes 8.
    const next = clampCartBaseQuantity(minQuantity, getCartQuantityStep(line), quantity)
    if (next !== line.quantity) store.setCartQuantity(cart, id, next)
  }

  return {
    toggleExpand: onCart((at) => {
      // A line that was never folded or unfolded has no isExpanded, so its first toggle turns the
      // default around.
      const { isExpanded = defaultExpanded, customFields } = getLine()
      if (!customFields?.inventorySale) store.setItemRefinementExpanded(...at, !isExpanded)
    }),
    updateQuantity: onCart((at, steps: number) => {
      const line = getLine()
      // Steps are signed and count in packs on a line in packs: one step up from 12 gives 12 + 1 ×
      // 12 = 24.
      setBaseQuantity(at, line.quantity + steps * getCartQuantityStep(line))
    }),
    /** In pieces. */
    setQuantity: onCart(setBaseQuantity),
    /** Null takes the typed price away. */
    updatePrice: onCart((at, price: number | null) => {
      // Null has to get past this check, as it is the order to remove the price; a figure such as
      // -1 ends here.
      if (price !== null && !isWritableUnitPrice(price)) return
      const ratio = resolveCartDisplayRatio(getLine())
      store.setLineDealPrice(...at, price === null ? null : toPiecePrice(price, ratio))
      // Comes after the price is written. If the line is the only goods in the cart, the typed
      // price takes the place of an agreed total; beside other goods the agreement stands.
      priceAnew(at[0])
    }),
    updateSkuUnitPrice: onCart(([cart, id], allocationKeys: readonly string[], price: Price) => {
      const item = { ...getLine(), id }
      // Without a matrix there are no cells to price.
      if (!isMatrixSkuState(item.skuState)) return
      // In a purchase the price of a cell is its cost, elsewhere its deal price. Both commits take
      // the same arguments, so the call below serves either.
      const commit =
        cart === 'purchase' ? commitMatrixAllocationCostWrite : commitAllocationDealWrite
      commit({ item, allocationKeys, price, setAllocationPrices })
      priceAnew(cart)
    }),
    updateSkuRetailPrice: onCart(
      (
        [cart, id],
        allocationKeys: readonly string[],
        price: Price,
        { stampOverride }: CellWriteOptions = {},
      ) => {
        // The id and scene of the target replace those of the line. Unlike the cell price above,
        // this write isn't followed by priceAnew, so it doesn't touch an agreed total.
        const item = { ...getLine(), id, scene: cart }
        const write = { item, allocationKeys, price, stampOverride, setAllocationPrices }
        commitAllocationArchiveRetailWrite(write)
      },
    ),
    /** In pieces. */
    updateSkuQuantity: onCart((at, colorId: string, sizeId: string, quantity: number) =>
      store.updateSkuQuantity(...at, colorId, sizeId, quantity),
    ),
    updateColorTotal: onCart((at, colorId: string, delta: number) =>
      store.updateColorTotal(
        ...at,
        colorId,
        scaleScreenColorTotalDeltaForCartItem(getLine(), delta),
      ),
    ),
    addColor: onCart((at, color: SkuCatalogColor) => store.addColorToItem(...at, color)),
    addSize: onCart((at, colorId: string, size: SkuCatalogSize) =>
      store.addSizeToItem(...at, size, colorId),
    ),
    // The colour leaves the cart line first, and then the listener is told. The notice lies
    // outside onCart so that it goes out without a cart too.
    deleteColor: (colorId: string) => {
      onCart((at) => store.deleteColorFromItem(...at, colorId))()
      onDeleteAttribute?.('color', colorId)
    },
    // The cart needs the colour to find the size, but the notice carries the size alone.
    deleteSize: (colorId: string, sizeId: string) => {
      onCart((at) => store.deleteSizeFromItem(...at, colorId, sizeId))()
      onDeleteAttribute?.('size', sizeId)
    },
    updateColorName: onCart((at, colorId: string, name: string) =>
      store.updateColorNameInItem(...at, colorId, name),
    ),
    updateSizeName: onCart((at, colorId: string, sizeId: string, name: string) =>
      store.updateSizeNameInItem(...at, colorId, sizeId, name),
    ),
    handleDelete: onCart((at) => putBack(...at)),
    // Takes the whole target and not the checked pair, because writeRetailIntent tests the scene
    // itself and logs when it turns an edit down.
    updatePurchaseRetailIntent: (price: Price) => writeRetailIntent(target, price),
    setSpecMode: onCart((at, specMode: SpecMode) => store.setItemSpecMode(...at, specMode)),
    setPackPriceMode: onCart((at, isPackPrice: boolean) =>
      store.setItemPackPriceMode(...at, isPackPrice),
    ),
  }
}

type Price = number | null

/** What the new product will sell at. */
function writeRetailIntent({ scene, itemId, getLine }: LineActionTarget, price: Price): void {
  const line = getLine()
  const { isNewProductDraft, purchaseNewProductDraft: draft } = line
  const log = (message: string, data: object) =>
    logPurchaseDraftStage('PRICE_ROW_RETAIL', `updatePurchaseRetailIntent ${message}`, {
      scene,
      itemId,
      price,
      ...data,
    })
  // Only a new product draft in the purchase cart has a retail intent to write. Any other line is
  // left alone, with a log entry to show why nothing happened.
  if (scene !== 'purchase' || itemId === undefined || isNewProductDraft !== true) {
    log('skipped — gate', { isNewProductDraft })
    return
  }
  // Unlike in updatePrice, null doesn't clear anything here: the earlier intent stays.
  if (price === null) return
  const nextPrice = toPiecePrice(price, resolveCartDisplayRatio(line))
  // Both figures are tested, the one typed and the one per piece, since the second is what gets
  // written. If either fails, the intent stays as it was.
  if (!isWritableUnitPrice(price) || !isWritableUnitPrice(nextPrice)) {
    log('non-finite — skip', {})
    return
  }
  // Logged before the commit, so that the entry holds the intent as it was next to the price about
  // to replace it.
  log('→ SET_SPU_RETAIL', {
    nextPrice,
    retailIntentBefore: unitPriceValue(resolvePurchaseRetailIntent(line)),
    blob: draft
      ? {
          specMode: draft.specMode,
          spuRetailPrice: draft.spuRetailPrice,
          uniformRetail: draft.pricing?.uniform.archiveRetail,
        }
      : null,
  })
  // Only the id is passed on, without a scene; the check at the top has made sure that this is the
  // purchase cart.
  commitPurchaseDraftReducerOnCart(itemId, { type: 'SET_SPU_RETAIL', value: nextPrice })
}
