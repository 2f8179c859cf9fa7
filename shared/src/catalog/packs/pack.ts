/**
 * Goods priced and shown by the pack. Stock and stored prices are always per piece; what the user
 * reads and types on a pack-priced line is per pack.
 */

import { asBaseQty, asPiecePrice, type BaseQty, type PiecePrice } from '../../money/cents'
import type { PriceSummary } from '../../money/unitPrice'

/** Carried under these names by products, SKU snapshots, cart lines and document lines. */
export interface PackFields {
  readonly isPackPrice?: boolean | null | undefined
  /** Pieces in one pack. */
  readonly packRatio?: number | null | undefined
  readonly packUnitName?: string | null | undefined
}

export interface PackConversion {
  readonly packUnitName: string
  readonly packRatio: number
}

export const PIECE_PRICE_SCALE = 8
/** The most decimals that a stored quantity has. */
const QUANTITY_SCALE = 4
export const DEFAULT_PACK_UNIT_NAME = '盒'
export const PACK_PRICE_REQUIRES_CONVERSION_MESSAGE = '按盒展示必须填写有效换算（每盒至少 2 个）'

type Ratio = number | null | undefined

export function isValidPackRatio(ratio: unknown): ratio is number {
  return typeof ratio === 'number' && Number.isInteger(ratio) && ratio >= 2
}

/** One pack of 3 on top of 4 pieces makes 7: the dust of 4 ÷ 3 would be refused as no whole piece. */
export function toBaseQty(screenQuantity: number, ratio: Ratio): BaseQty {
  const converts = Number.isFinite(screenQuantity) && isValidPackRatio(ratio)
  return asBaseQty(
    converts ? roundHalfAway(screenQuantity * ratio, QUANTITY_SCALE) : screenQuantity,
  )
}

export function screenQtyFromBase(baseQuantity: number, ratio: Ratio): number {
  const converts = Number.isFinite(baseQuantity) && isValidPackRatio(ratio)
  return converts ? baseQuantity / ratio : baseQuantity
}

/** Only whole packs: 13 pieces at 6 a box are no number of boxes. */
export function packQuantityFromBase(baseQuantity: number, ratio: Ratio): number | undefined {
  if (!isValidPackRatio(ratio) || Math.abs(baseQuantity) % ratio !== 0) return undefined
  return baseQuantity / ratio
}

export function toPiecePrice(packPrice: number, ratio: Ratio): PiecePrice {
  const converts = Number.isFinite(packPrice) && isValidPackRatio(ratio)
  return asPiecePrice(converts ? roundHalfAway(packPrice / ratio, PIECE_PRICE_SCALE) : packPrice)
}

export function displayUnitPrice(piecePrice: number, ratio: Ratio): number {
  return roundHalfAway(isValidPackRatio(ratio) ? piecePrice * ratio : piecePrice, 2)
}

/** Makes an edit on the price that the user sees and hands it back per piece. */
export function mapPriceInDisplayDenomination(
  piecePrice: number,
  ratio: Ratio,
  edit: (shownPrice: number) => number,
): number {
  if (!Number.isFinite(piecePrice)) return piecePrice
  if (!isValidPackRatio(ratio)) return edit(piecePrice)
  return toPiecePrice(edit(displayUnitPrice(piecePrice, ratio)), ratio)
}

export function readPackDisplayRatio(pack: PackFields): number | undefined {
  return pack.isPackPrice && isValidPackRatio(pack.packRatio) ? pack.packRatio : undefined
}

export function displayReadPrice(piecePrice: number, pack: PackFields): number {
  return displayUnitPrice(piecePrice, readPackDisplayRatio(pack))
}

export function displayReadPriceSummary(summary: PriceSummary, pack: PackFields): PriceSummary
export function displayReadPriceSummary(
  summary: PriceSummary | undefined,
  pack: PackFields,
): PriceSummary | undefined
export function displayReadPriceSummary(
  summary: PriceSummary | undefined,
  pack: PackFields,
): PriceSummary | undefined {
  const ratio = readPackDisplayRatio(pack)
  if (!summary || ratio === undefined) return summary
  const { uniformPrice, minPrice, maxPrice } = summary
  return {
    ...summary,
    ...(uniformPrice !== undefined && { uniformPrice: displayUnitPrice(uniformPrice, ratio) }),
    ...(minPrice !== undefined && { minPrice: displayUnitPrice(minPrice, ratio) }),
    ...(maxPrice !== undefined && { maxPrice: displayUnitPrice(maxPrice, ratio) }),
  }
}

/** The ratio that will hold after a write: null clears the conversion, undefined leaves the old one. */
export function resolvePackRatioForPackPriceGuard(
  conversion: Pick<PackFields, 'packRatio'> | null | undefined,
  fallbackRatio: Ratio,
): number | null {
  const ratio = conversion === undefined ? fallbackRatio : conversion?.packRatio
  return isValidPackRatio(ratio) ? ratio : null
}

export function assertPackPriceRequiresValidConversion(
  isPackPrice: boolean | null | undefined,
  ratio: Ratio,
): void {
  if (isPackPrice && !isValidPackRatio(ratio)) {
    throw new Error(PACK_PRICE_REQUIRES_CONVERSION_MESSAGE)
  }
}

/** The conversion to store with a pack-priced record; nothing for one priced by the piece. */
export function resolvePersistConversionInput(pack: PackFields): PackConversion | undefined {
  assertPackPriceRequiresValidConversion(pack.isPackPrice, pack.packRatio)
  const packRatio = readPackDisplayRatio(pack)
  if (packRatio === undefined) return undefined
  return { packUnitName: pack.packUnitName ?? DEFAULT_PACK_UNIT_NAME, packRatio }
}

/** A product joins the cart with one piece, a colour × size matrix with its cells still empty. */
export function resolveCartAddQuantity(
  quantity: number | null | undefined,
  isEmptyMatrixAdd: boolean,
): number {
  return quantity ?? (isEmptyMatrixAdd ? 0 : 1)
}

function roundHalfAway(value: number, decimals: number): number {
  if (!Number.isFinite(value)) return value
  const scale = 10 ** decimals
  const size = Math.round(Math.abs(value) * scale) / scale
  return value < 0 ? 0 - size : size
}
