/** How quantities and prices of packed goods read on screens, receipts and forms. */

import { formatAmountCompact, formatCurrencyCompact } from '../../money/amountText'
import { roundQuantity } from '../../money/cents'
import {
  DEFAULT_PACK_UNIT_NAME,
  displayReadPrice,
  displayUnitPrice,
  isValidPackRatio,
  type PackFields,
  packQuantityFromBase,
  readPackDisplayRatio,
} from './pack'

/**
 * The gloss is undefined, not an empty text, when there are no packs to tell; formatCountedText
 * relies on that to leave out the space.
 */
export interface CountedText {
  readonly primary: string
  /** The pieces told in packs: "(=2盒+1个)". */
  readonly gloss: string | undefined
}

/**
 * NaN and infinities read as "0", so a broken quantity does not reach the screen as "NaN"; 1/3
 * reads as "0.3333".
 */
export function formatScreenQty(quantity: number): string {
  return Number.isFinite(quantity) ? String(roundQuantity(quantity)) : '0'
}

export function formatPackUnitSuffix(unitName: string | null | undefined): string {
  // The test is || and not ??, so a name that is blank after trimming also gets the default.
  return unitName?.trim() || DEFAULT_PACK_UNIT_NAME
}

/**
 * Nothing is converted here: the text must already be the price of the unit that the suffix names,
 * which is why formatReadPriceText runs displayReadPrice with the same pack first.
 */
export function formatPricedText(priceText: string, pack: PackFields): string {
  if (readPackDisplayRatio(pack) === undefined) return priceText
  return `${priceText}/${formatPackUnitSuffix(pack.packUnitName)}`
}

export function formatReadPriceText(piecePrice: number, pack: PackFields): string {
  return formatPricedText(formatCurrencyCompact(displayReadPrice(piecePrice, pack)), pack)
}

/** The gloss follows the ratio alone: boxes are worth knowing for goods priced by the piece, too. */
export function formatCountedTextParts(quantity: number, pack: PackFields = {}): CountedText {
  const primary = formatAmountCompact(quantity)
  // The sign stays in the primary text alone, so -13 in packs of 6 is told as 2 packs and 1 piece.
  // Rounding comes before the division: 11.999999999999998 becomes 12 and gives 2 packs, where
  // flooring the raw value would give 1 pack and a rest of 6.
  const size = roundQuantity(Math.abs(quantity))
  const ratio = pack.packRatio
  // Less than one full pack has no gloss: 5 in packs of 6 stays plain "5". The checks also keep a
  // missing or invalid ratio out of the division below.
  if (!Number.isFinite(size) || !isValidPackRatio(ratio) || size < ratio) {
    return { primary, gloss: undefined }
  }
  const packs = `${Math.floor(size / ratio)}${formatPackUnitSuffix(pack.packUnitName)}`
  // The remainder needs its own rounding, since 13.1 % 6 leaves slightly less than 1.1. It also
  // lets the comparison with 0 work for rests that are mere floating-point noise.
  const rest = roundQuantity(size % ratio)
  return { primary, gloss: rest === 0 ? `(=${packs})` : `(=${packs}+${rest}个)` }
}

export function formatCountedText(quantity: number, pack: PackFields = {}): string {
  const { primary, gloss } = formatCountedTextParts(quantity, pack)
  return gloss === undefined ? primary : `${primary} ${gloss}`
}

interface PrintedPack {
  readonly isPackPrice?: boolean | null | undefined
  readonly ratio?: number | null | undefined
  readonly packUnitName?: string | null | undefined
}

export function formatPrintQuantityColumn(
  line: PrintedPack & { readonly baseQty: number; readonly showUnit?: boolean | undefined },
): string {
  // Undefined stands for both "not priced by the pack" and "does not fill whole packs", and either
  // prints the pieces. With a ratio of 6, 12 gives "2/箱" while 13 stays "13".
  const packs = line.isPackPrice ? packQuantityFromBase(line.baseQty, line.ratio) : undefined
  if (packs === undefined) return String(line.baseQty)
  return line.showUnit === false
    ? String(packs)
    : `${packs}/${formatPackUnitSuffix(line.packUnitName)}`
}

/** Figures that stand side by side are told in packs only if all of them are whole ones. */
export function isPrintedInPacks(
  { isPackPrice, packRatio }: PackFields,
  quantities: readonly number[],
): boolean {
  // One figure with a rest sends them all back to pieces: 12 and 13 in packs of 6 give false. An
  // empty list passes, so pack-priced goods without figures give true.
  const isWhole = (quantity: number) => packQuantityFromBase(quantity, packRatio) !== undefined
  return isPackPrice === true && quantities.every(isWhole)
}

/** A sum in pieces, which says so below goods that are told in packs. */
export function formatPrintQuantityTotal(pieces: number, isBelowPacks: boolean): string {
  return isBelowPacks ? `${pieces}个` : String(pieces)
}

/** Per pack only where the quantity beside it is in packs: price times quantity must give the amount. */
export function formatPrintUnitPriceColumn(
  line: PrintedPack & { readonly piecePrice: number; readonly baseQty?: number | undefined },
): string {
  const { baseQty, piecePrice, ratio } = line
  // A line without a quantity counts as fitting, as there is nothing to disagree with. At ¥5 a
  // piece and 6 to a pack, no quantity or 12 pieces print 30 per pack, while 13 pieces print 5.
  const perPack =
    line.isPackPrice &&
    isValidPackRatio(ratio) &&
    (baseQty === undefined || packQuantityFromBase(baseQty, ratio) !== undefined)
  return perPack
    ? `${displayUnitPrice(piecePrice, ratio)}/${formatPackUnitSuffix(line.packUnitName)}`
    : String(displayUnitPrice(piecePrice, null))
}

/**
 * Quantity and price switch to packs together, so they stay in one unit: 12 pieces at ¥5 with a
 * ratio of 6 read "2 箱 × ¥30 = ¥60". The amount is formatted as given and not recomputed from the
 * two.
 */
export function resolveDetailBillingDisplay(
  line: PackFields & {
    readonly quantity: number
    readonly unitPrice: number
    readonly amount: number
  },
): {
  readonly quantityText: string
  readonly unitPriceText: string
  readonly amountText: string
  readonly lineText: string
} {
  const ratio = readPackDisplayRatio(line)
  // For a line priced by the piece the ratio is undefined, so there are no packs even when the
  // quantity would fill them.
  const packs = packQuantityFromBase(line.quantity, ratio)
  const quantityText =
    packs === undefined
      ? formatScreenQty(line.quantity)
      : `${formatScreenQty(packs)} ${formatPackUnitSuffix(line.packUnitName)}`
  const shownPrice = displayUnitPrice(line.unitPrice, packs === undefined ? null : ratio)
  const unitPriceText = formatCurrencyCompact(shownPrice)
  const amountText = formatCurrencyCompact(displayUnitPrice(line.amount, null))
  const lineText = `${quantityText} × ${unitPriceText} = ${amountText}`
  return { quantityText, unitPriceText, amountText, lineText }
}

/**
 * The slash inside the brackets marks a unit that a price is for; the quantity label leaves it
 * out, and the parser tells the two apart by it. A missing or blank unit returns the label
 * untouched.
 */
export function formatFormPriceColumnLabel(label: string, unitName?: string | null): string {
  const unit = unitName?.trim()
  return unit ? `${label}（/${unit}）` : label
}

export function formatFormQuantityColumnLabel(label: string, unitName?: string | null): string {
  const unit = unitName?.trim()
  return unit ? `${label}（${unit}）` : label
}

/** Takes apart what the two label builders above put together. */
export function parseFormViewUnitColumnLabel(label: string): {
  readonly baseLabel: string
  readonly unitPart: string | undefined
} {
  // The slash form is tried first and keeps its slash in unitPart: "单价（/箱）" gives "/箱", "数量（箱）"
  // gives "箱". The brackets are the full-width ones that the builders write. When neither form
  // matches, the empty array leaves both parts undefined, and the whole label is returned as the
  // base.
  const [, baseLabel, unitPart] =
    /^(.+?)（(\/.+)）$/.exec(label) ?? /^(.+?)（([^/）]+)）$/.exec(label) ?? []
  return { baseLabel: baseLabel ?? label, unitPart }
}
