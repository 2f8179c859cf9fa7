/** Lines that are shown and typed in packs. What they hold stays in pieces. */

import {
  isMatrixSkuState,
  isSamePackUnitName,
  isValidPackRatio,
  mapCells,
  type PackFields,
  readPackDisplayRatio,
  type SkuBreakdownRow,
  type SkuState,
  screenQtyFromBase,
  toBaseQty,
  toPiecePrice,
} from '@corvane/shared/catalog'
import { mapExplicitFiniteUnitPrice } from '@corvane/shared/money'
import type { CartItem } from './line'

/**
 * Without a valid pack the ratio and unit are null and isPackPrice is false, whatever the line
 * says. With hasValidPack true, isPackPrice may still be false: the product has a pack but the
 * line is shown in pieces.
 */
export interface CartPackContext {
  readonly hasValidPack: boolean
  readonly ratio: number | null
  readonly packUnitName: string | null
  readonly isPackPrice: boolean
}

/** "screen" counts in the unit in which the line is shown, "base" in pieces. */
export type QuantityDenomination = 'screen' | 'base'

export interface ProductPack {
  readonly packRatio?: number | null | undefined
  readonly packUnitName?: string | null | undefined
  readonly productIsPackPrice?: boolean | null | undefined
}

type Flag = boolean | null | undefined
type Ratio = number | null | undefined

/**
 * Returns a cleaned view and leaves the line's own fields as they are, so a ratio of 1 can stay
 * stored on a line that has no usable pack.
 */
export function resolveCartPackContext(line: PackFields): CartPackContext {
  const { isPackPrice, packRatio, packUnitName } = line
  if (!isValidPackRatio(packRatio)) {
    return { hasValidPack: false, ratio: null, packUnitName: null, isPackPrice: false }
  }
  return {
    hasValidPack: true,
    ratio: packRatio,
    packUnitName: packUnitName ?? null,
    isPackPrice: isPackPrice === true,
  }
}

/** Null on a line that is shown in pieces. */
export function resolveCartDisplayRatio(line: PackFields): number | null {
  return readPackDisplayRatio(line) ?? null
}

/**
 * Expects the flag and ratio from resolveCartPackContext, which has already ruled out invalid
 * ratios. 12 pieces at a ratio of 6 give 2, or 12 when the flag is off.
 */
export function resolveCartScreenQuantity(
  baseQuantity: number,
  { isPackPrice, ratio }: Pick<CartPackContext, 'isPackPrice' | 'ratio'>,
): number {
  return screenQtyFromBase(baseQuantity, isPackPrice ? ratio : null)
}

export function displayPackQuantityToBase(
  quantity: number,
  isPackPrice: Flag,
  packRatio: Ratio,
): number {
  return toBaseQty(quantity, isPackPrice ? packRatio : null)
}

/**
 * Each line is converted by its own pack before adding, so the total mixes units: 2 packs and 5
 * pieces make 7.
 */
export function sumCartScreenQuantities(
  lines: readonly (PackFields & Pick<CartItem, 'quantity'>)[],
): number {
  return lines.reduce(
    (total, line) => total + resolveCartScreenQuantity(line.quantity, resolveCartPackContext(line)),
    0,
  )
}

/** The pieces that one tap on plus or minus moves. */
export function getPackQuantityStepDelta(isPackPrice: Flag, packRatio: Ratio): number {
  return readPackDisplayRatio({ isPackPrice, packRatio }) ?? 1
}

/**
 * The total is rebuilt from the converted sizes, not from the chip's own colorTotalQty. Without a
 * converter the same array comes back.
 */
export function withColorChipScreenTotals(
  chips: readonly SkuBreakdownRow[],
  toScreenQuantity?: (baseQuantity: number) => number,
): readonly SkuBreakdownRow[] {
  if (!toScreenQuantity) return chips
  return chips.map((chip) => ({
    ...chip,
    colorTotalQty: chip.sizes.reduce((total, size) => total + toScreenQuantity(size.quantity), 0),
  }))
}

/**
 * Changes the line in place. It reads the ratio stored on the line, so a new ratio has to be set
 * before this is called.
 */
export function toggleCartItemViewUnit(line: CartItem, toPacks: boolean): void {
  line.isPackPrice = toPacks && isValidPackRatio(line.packRatio)
}

export function seedCartItemPackFields(
  line: CartItem,
  {
    packRatio,
    packUnitName,
    productIsPackPrice,
    explicitIsPackPrice,
  }: ProductPack & { readonly explicitIsPackPrice?: boolean | null | undefined },
): void {
  line.packRatio = packRatio ?? null
  line.packUnitName = packUnitName ?? null
  // Runs after the ratio is stored, because the toggle checks it. An explicit false wins over a
  // product priced in packs; only null or undefined falls through to the product.
  toggleCartItemViewUnit(line, explicitIsPackPrice ?? productIsPackPrice === true)
}

/** Scanning the code of something sold in packs adds one pack. */
export function resolveIncomingCartBaseQuantity({
  quantity,
  denomination = 'screen',
  fromBarcode = false,
  isPackPrice,
  packRatio,
}: {
  readonly quantity: number
  readonly denomination?: QuantityDenomination | undefined
  readonly fromBarcode?: boolean | undefined
  readonly isPackPrice?: Flag
  readonly packRatio?: Ratio
}): number {
  // Zero has to leave first, or a scan with quantity 0 would be turned into one whole pack below.
  if (quantity === 0 || denomination === 'base') return quantity
  // A scan with quantity 5 and a ratio of 12 gives 12 pieces, not 60. When the product isn't in
  // packs, the scanned quantity stands.
  return displayPackQuantityToBase(
    fromBarcode && isPackPrice ? 1 : quantity,
    isPackPrice,
    packRatio,
  )
}

/** The unit that was spoken decides, then what was asked for, then how the product is priced. */
export function resolveIncomingCartPackFields({
  catalog,
  requestedIsPackPrice,
  spokenUnit,
}: {
  readonly catalog: ProductPack
  readonly requestedIsPackPrice?: boolean | undefined
  readonly spokenUnit?: string | undefined
}): Pick<CartPackContext, 'isPackPrice' | 'packUnitName'> & { readonly packRatio: number | null } {
  const { packRatio, packUnitName = null, productIsPackPrice } = catalog
  // Without a valid ratio neither the spoken unit nor the request matters, and the unit name is
  // dropped too.
  if (!isValidPackRatio(packRatio))
    return { isPackPrice: false, packRatio: null, packUnitName: null }
  // A spoken unit that differs from the product's pack unit means pieces, even if packs were
  // requested. Blank speech is skipped, and a requested false still beats the product's own
  // setting.
  const isPackPrice = spokenUnit?.trim()
    ? isSamePackUnitName(spokenUnit, packUnitName)
    : (requestedIsPackPrice ?? productIsPackPrice === true)
  return { isPackPrice, packRatio, packUnitName }
}

/**
 * A recognised state is taken to be in screen units unless marked "base". An explicit state needs
 * the opposite: it is converted only when marked "screen", so leaving the denomination out keeps
 * its numbers.
 */
export function shouldConvertMatrixScreenQuantitiesToBase({
  quantityDenomination,
  ocrIncomingSkuState,
  explicitSkuState,
}: {
  readonly quantityDenomination?: QuantityDenomination | undefined
  readonly ocrIncomingSkuState?: SkuState | undefined
  readonly explicitSkuState?: SkuState | undefined
}): boolean {
  if (quantityDenomination === 'base') return false
  return Boolean(ocrIncomingSkuState || (quantityDenomination === 'screen' && explicitSkuState))
}

/** History and catalogue prices are always per piece. */
export function convertMatrixSkuStateScreenToBase<State extends SkuState | undefined>(
  skuState: State,
  isPackPrice: Flag,
  packRatio: Ratio,
  denomination?: QuantityDenomination,
): State | SkuState {
  // Only a matrix shown in packs and not yet in pieces is rebuilt; otherwise the caller gets the
  // same state back. Converting one matrix twice would multiply its quantities twice, so pass
  // "base" for one that is already in pieces.
  const ratio = readPackDisplayRatio({ isPackPrice, packRatio })
  if (!isMatrixSkuState(skuState) || denomination === 'base' || ratio === undefined) {
    return skuState
  }
  const toPiece = (price: number) => toPiecePrice(price, ratio)
  // The two prices are taken out of the rest so that they return only when defined. At a ratio of
  // 6, quantity 2 becomes 12 and entered 59.4 becomes 9.9, while a null retail price stays null.
  return mapCells(skuState, ({ entered, archiveRetailPrice, ...cell }) => ({
    ...cell,
    quantity: toBaseQty(cell.quantity, ratio),
    ...(entered !== undefined && { entered: toPiece(entered) }),
    ...(archiveRetailPrice !== undefined && {
      archiveRetailPrice: mapExplicitFiniteUnitPrice(archiveRetailPrice, toPiece),
    }),
  }))
}
