import { useState } from 'react'
import { useIsStill } from '../../../ui/containers/useIsStill'
import { useCartFormulaQtyStepperChromeWidth } from '../../../ui/density/useDensityTokens'
import type { FormulaLayout, FormulaTexts } from './layout'
import { createSteadyLayout } from './steadyLayout'

type GivenTexts = 'quantityText' | 'priceText' | 'subtotalText' | 'fontSize'
/** Without more, it is a quantity with its buttons, a price and an amount. */
type FormulaInputs = Pick<FormulaTexts, GivenTexts> & {
  readonly [Name in Exclude<keyof FormulaTexts, GivenTexts>]?: NonNullable<FormulaTexts[Name]>
} & { readonly rowWidth: number }

export interface CartFormulaAdaptiveLayout extends FormulaLayout {
  /** The field with its buttons and its unit. */
  readonly quantitySlotWidth: number
}

/** The rows of a list are equally wide: one that starts as wide as the last need not be drawn twice. */
let lastRowWidth = 0

export function useRowWidth(): readonly [width: number, report: (width: number) => void] {
  const [width, setWidth] = useState(lastRowWidth)
  const report = (measured: number) => {
    lastRowWidth = measured
    setWidth(measured)
  }
  return [width, report]
}

/** Whether a line's formula stands on one line, and how wide its fields are. */
export function useCartFormulaAdaptiveLayout(inputs: FormulaInputs): CartFormulaAdaptiveLayout {
  const qtyStepperChromeWidth = useCartFormulaQtyStepperChromeWidth()
  const [keptLayoutOf] = useState(createSteadyLayout)
  // A picture shows one line after another: what the last one needed says nothing about the next.
  const layoutOf = useIsStill() ? createSteadyLayout() : keptLayoutOf
  const row = {
    qtyStepperChromeWidth,
    quantityUnitWidth: 0,
    showSubtotal: true,
    hasQuantity: true,
    hasQuantityStepper: true,
    ...inputs,
  }
  const layout = layoutOf(row)
  const buttonsWidth = row.hasQuantityStepper ? row.qtyStepperChromeWidth : 0
  const quantitySlotWidth = layout.quantityInputWidth + buttonsWidth + row.quantityUnitWidth
  return { ...layout, quantitySlotWidth }
}
