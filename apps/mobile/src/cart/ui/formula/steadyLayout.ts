import { type FormulaLayout, type FormulaRow, resolveCartFormulaLayout } from './layout'

type Row = Omit<FormulaRow, 'currentlyStacked'>

/**
 * The layout of one row over time. While it is stacked, its fields keep their widths: the amount changes with each
 * digit that is typed, and the field under the finger must not.
 */
export function createSteadyLayout(): (row: Row) => FormulaLayout {
  let frozenKey = ''
  let last: FormulaLayout | undefined
  return (row) => {
    const next = resolveCartFormulaLayout({ ...row, currentlyStacked: last?.stacked })
    const key = next.stacked ? freezeKey(row) : ''
    if (key === '' || key !== frozenKey) last = next
    frozenKey = key
    return last ?? next
  }
}

function freezeKey({ rowWidth, priceText, quantityText, fontSize, hasQuantityStepper }: Row) {
  return [rowWidth, priceText, quantityText.length, fontSize, hasQuantityStepper].join('|')
}
