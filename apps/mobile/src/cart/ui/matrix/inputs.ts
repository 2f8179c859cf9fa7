/** What is typed into the cells of a matrix, and the stock that stands beside a size. */

import { allCells, formatScreenQty, type SkuState } from '@corvane/shared/catalog'
import { isWritableUnitPrice, readTypedNumber, readTypedWholeNumber } from '@corvane/shared/money'
import { formatSensitiveInventory } from '@corvane/shared/records'

export interface SizeInventoryHint {
  readonly text: string
  readonly isNegative: boolean
}

export type MatrixMoneyWrite =
  { readonly ok: false } | { readonly ok: true; readonly value: number }

const MOST_SHOWN = 999

export function parseMatrixMoneyInput(text: string): number | null {
  const price = readTypedNumber(text)
  return isWritableUnitPrice(price) ? price : null
}

export function parseMatrixMoneyWrite(text: string): MatrixMoneyWrite {
  const value = parseMatrixMoneyInput(text)
  return value === null ? { ok: false } : { ok: true, value }
}

export function parseMatrixQuantityInput(text: string): number | null {
  return readTypedWholeNumber(text) ?? null
}

/** The cells that a fill for the whole colour changes. */
export function allocationKeysForColor(skuState: SkuState, colorId: string): string[] {
  return allCells(skuState)
    .filter((cell) => cell.colorId === colorId)
    .map(({ key }) => key)
}

export function resolveMatrixSizeInventoryHint(
  quantity: number | null | undefined,
  {
    canAccuratelyCalculate,
    canViewQuantity,
  }: { readonly canAccuratelyCalculate: boolean; readonly canViewQuantity: boolean },
): SizeInventoryHint {
  const known = canAccuratelyCalculate && Number.isFinite(quantity) ? quantity : undefined
  const figure = typeof known === 'number' ? formatStock(known) : '-'
  return {
    text: `(${formatSensitiveInventory(figure, canViewQuantity)})`,
    isNegative: canViewQuantity && typeof known === 'number' && known < 0,
  }
}

/** 5 pieces at 3 a pack read 1.6: what more there is fills no pack. */
function formatStock(quantity: number): string {
  return quantity > MOST_SHOWN ? `${MOST_SHOWN}+` : formatScreenQty(Math.trunc(quantity * 10) / 10)
}
