/** The controls of cart lines, in the order and under the names in which the user sees them. */

import {
  allCells,
  displayUnitPrice,
  resolveActivePrice,
  resolveLineUnitPrice,
  type SpecMode,
  toPiecePrice,
} from '@corvane/shared/catalog'
import { unitPriceValue } from '@corvane/shared/money'
import { formatIdentifierCodeForDisplay } from '@corvane/shared/recognition'
import type { CartItem } from '../../cart/line'
import {
  displayPackQuantityToBase,
  resolveCartDisplayRatio,
  resolveCartPackContext,
  resolveCartScreenQuantity,
} from '../../cart/packs'
import { policyOf } from '../../cart/policies/policies'
import { resolveCartLineDisplayPricing, resolveCartLineUnitPrice } from '../../cart/pricing/amounts'
import type { CartScene } from '../../cart/scenes'
import { resolveCartLineQuantityState } from '../../cart/spec/quantityState'
import { showSpokenLine } from '../../cart/ui/list/spokenLine'
import { isLatestLine, useCartStore } from '../../cart/ui/stores/cartStore'
import type { HandlerAnswer, SnapshotBundle } from './bundle'
import { nameLine, registerLinePrice, registerLineQuantity } from './lineFields'
import { registerTapButton } from './operables'

export interface CartLineControls {
  /** In pieces. */
  readonly setQuantity: (lineRef: string, pieces: number) => HandlerAnswer
  /** Per piece. Missing for who may not see the prices. */
  readonly setPrice?: ((lineRef: string, piecePrice: number) => HandlerAnswer) | undefined
  readonly remove: (lineRef: string) => void
  /** Opens a new product in its form. */
  readonly editDraft?: ((lineRef: string) => void) | undefined
  readonly setSpecMode?: ((lineRef: string, specMode: SpecMode) => void) | undefined
}

/** What the user's hands can do with the lines of a cart. */
export function cartLineControls(scene: CartScene) {
  const { setCartQuantity, setLineDealPrice, removeItem } = useCartStore.getState()
  return {
    setQuantity(lineRef, pieces) {
      setCartQuantity(scene, lineRef, pieces)
      showSpokenLine(scene, lineRef)
    },
    setPrice(lineRef, piecePrice) {
      setLineDealPrice(scene, lineRef, piecePrice)
      showSpokenLine(scene, lineRef)
    },
    remove: (lineRef) => removeItem(scene, lineRef),
  } satisfies CartLineControls
}

export function registerCartDealLineOperables(
  bundle: SnapshotBundle,
  lines: readonly CartItem[],
  controls: CartLineControls,
): void {
  const { setQuantity, setPrice, remove } = controls
  for (const [index, line] of lines.entries()) {
    const { id: lineRef, isPackPrice, packRatio } = line
    const name = nameLine(index, line.productCode)
    const { code, place, label } = name
    const prefix = `cart/lines/${encodeURIComponent(lineRef)}`
    bundle.lineTargets.push({ lineRef, itemId: lineRef, label: code || place })
    if (resolveCartLineQuantityState(line).quantitySource === 'outer') {
      registerLineQuantity(bundle, {
        prefix,
        name,
        value: resolveCartScreenQuantity(line.quantity, resolveCartPackContext(line)),
        onSet: (quantity) =>
          setQuantity(lineRef, displayPackQuantityToBase(quantity, isPackPrice, packRatio)),
      })
    }
    if (setPrice) {
      const ratio = resolveCartDisplayRatio(line)
      const piecePrice = unitPriceValue(resolveLineUnitPrice(line))
      registerLinePrice(bundle, {
        prefix,
        name,
        value: piecePrice === undefined ? null : displayUnitPrice(piecePrice, ratio),
        onSet: (price) => setPrice(lineRef, toPiecePrice(price, ratio)),
      })
    }
    if (line.isNewProductDraft === true) registerDraftButtons(bundle, line, label, controls)
    registerTapButton(bundle, `${prefix}/delete`, `删除${label}`, () => remove(lineRef), {
      aliases: [`删掉${place}`, `删除${place}`],
    })
  }
}

/** What the catalogue has keeps its form and its spec mode. */
function registerDraftButtons(
  bundle: SnapshotBundle,
  { id: lineRef, specMode }: CartItem,
  label: string,
  { editDraft, setSpecMode }: CartLineControls,
): void {
  const prefix = `cart/lines/${encodeURIComponent(lineRef)}`
  if (editDraft) {
    registerTapButton(bundle, `${prefix}/editDraft`, `编辑${label}`, () => editDraft(lineRef))
  }
  if (!setSpecMode) return
  const [other, name] =
    specMode === 'single' ? (['multi', '多规格'] as const) : (['single', '单规格'] as const)
  registerTapButton(bundle, `${prefix}/specMode/${other}`, `${label} ${name}`, () =>
    setSpecMode(lineRef, other),
  )
}

/** What a line holds, as far as the user may know it: a count that is repeated buys nothing twice. */
export function describeHeldGoods(line: CartItem, prices: 'shown' | 'hidden') {
  // Each colour and size of a new product costs what its style does.
  const priced = resolveCartLineDisplayPricing(line)
  const unitPrice = prices === 'shown' ? resolveCartLineUnitPrice(priced) : undefined
  const { hasValidPack, ratio } = resolveCartPackContext(line)
  const cells = allCells(priced.skuState).filter(({ quantity }) => quantity > 0)
  const isPriceSaid = [line.linePricing, ...cells].some((pricing) => pricing?.entered !== undefined)
  return {
    quantity: line.quantity,
    ...(unitPrice !== undefined && { unitPrice, isPriceSaid }),
    ...(hasValidPack && { packRatio: ratio }),
    ...(cells.length > 0 && {
      cells: cells.map((cell) => ({
        axis1Value: cell.colorName,
        axis2Value: cell.sizeName,
        quantity: cell.quantity,
        ...(unitPrice !== undefined && { unitPrice: resolveActivePrice(cell) ?? undefined }),
      })),
    }),
  }
}

/** What the language model is told of a line beside its controls. */
export function describeProductLine(line: CartItem) {
  const { id: lineRef, specMode, scene, customFields } = line
  const isNewProductDraft = line.isNewProductDraft === true
  const mayBeSplit =
    !isNewProductDraft &&
    policyOf(scene).allowSingleSpecRefinement &&
    customFields?.inventorySale !== true
  return {
    lineRef,
    // Nobody can speak of a line whose name the assistant doesn't know.
    label: formatIdentifierCodeForDisplay(line.productCode),
    ...(isLatestLine(line) && { isLatest: true }),
    specMode,
    isNewProductDraft,
    canRegisterSpecs: specMode === 'multi' || mayBeSplit,
  }
}
