/** What is typed into the cells of a matrix, and the stock that stands beside a size. */

import { allCells, formatScreenQty, type SkuState } from '@corvane/shared/catalog'
import { isWritableUnitPrice } from '@corvane/shared/money'
import { formatSensitiveInventory } from '@corvane/shared/records'

export interface SizeInventoryHint {
  readonly text: string
  readonly isNegative: boolean
}

export type MatrixMoneyWrite =
  { readonly ok: false } | { readonly ok: true; readonly value: number }

const MOST_SHOWN = 999

/** A heading takes "5." for 5, and "5.." too. */
export function parseMatrixMoneyInput(text: string): number | null {
  const typed = text.trim().replace(/\.$/, '')
  if (!/^\d*\.?\d*$/.test(typed) || typed === '') return null
  const price = Number.parseFloat(typed)
  return isWritableUnitPrice(price) ? price : null
}

export function parseMatrixMoneyWrite(text: string): MatrixMoneyWrite {
  const value = parseMatrixMoneyInput(text)
  return value === null ? { ok: false } : { ok: true, value }
}

/** Takes the number that the text begins with: "12件" is 12. */
export function parseMatrixQuantityInput(text: string): number | null {
  const quantity = Number.parseInt(text.trim(), 10)
  return quantity >= 0 ? quantity : null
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

function formatStock(quantity: number): string {
  return quantity > MOST_SHOWN ? `${MOST_SHOWN}+` : formatScreenQty(quantity)
}
