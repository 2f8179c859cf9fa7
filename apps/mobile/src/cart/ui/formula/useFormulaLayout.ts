import { useState } from 'react'
import { useCartFormulaQtyStepperChromeWidth } from '../../../ui/density/useDensityTokens'
import type { FormulaLayout, FormulaTexts } from './layout'
import { createSteadyLayout } from './steadyLayout'

type GivenTexts = 'quantityText' | 'priceText' | 'subtotalText' | 'fontSize'
/** Without more, it is a quantity with its buttons, a price and an amount. */
type FormulaInputs = Pick<FormulaTexts, GivenTexts> & {
  readonly [Name in Exclude<keyof FormulaTexts, GivenTexts>]?: NonNullable<FormulaTexts[Name]>
}

export interface CartFormulaAdaptiveLayout extends FormulaLayout {
  /** The field with its buttons and its unit. */
  readonly quantitySlotWidth: number
  readonly handleRowLayout: (width: number) => void
}

/** Whether a line's formula stands on one line, and how wide its fields are, in the row that it reports. */
export function useCartFormulaAdaptiveLayout(inputs: FormulaInputs): CartFormulaAdaptiveLayout {
  const qtyStepperChromeWidth = useCartFormulaQtyStepperChromeWidth()
  const [rowWidth, handleRowLayout] = useState(0)
  const [layoutOf] = useState(createSteadyLayout)
  const row = {
    qtyStepperChromeWidth,
    quantityUnitWidth: 0,
    showSubtotal: true,
    hasQuantity: true,
    hasQuantityStepper: true,
    ...inputs,
    rowWidth,
  }
  const layout = layoutOf(row)
  const buttonsWidth = row.hasQuantityStepper ? row.qtyStepperChromeWidth : 0
  const quantitySlotWidth = layout.quantityInputWidth + buttonsWidth + row.quantityUnitWidth
  return { ...layout, quantitySlotWidth, handleRowLayout }
}
