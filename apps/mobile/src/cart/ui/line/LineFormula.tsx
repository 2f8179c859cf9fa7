import { HIDDEN_AMOUNT } from '@corvane/shared/records'
import type { ReactNode } from 'react'
import { View } from 'react-native'
import { AppText } from '../../../ui/AppText'
import { useCartFormulaFontCaps } from '../../../ui/density/useDensityTokens'
import { fitFontSize } from '../../../ui/text/fitting'
import { Colors } from '../../../ui/tokens'
import { CartFormulaRow } from '../formula/CartFormulaRow'
import { useCartFormulaAdaptiveLayout, useRowWidth } from '../formula/useFormulaLayout'
import type { ProductContentPricing } from './pricingDisplay'
import { buildCartFormulaSubtotalTextStyle, unifiedStyles } from './styles'

export interface FieldSize {
  readonly width: number
  readonly fontSize: number
}

export interface LineFormulaProps {
  readonly quantityText: string
  readonly pricing: ProductContentPricing
  readonly showSubtotal: boolean
  readonly hasQuantityStepper: boolean
  readonly quantityUnitWidth?: number
  readonly drawQuantity: (size: FieldSize) => ReactNode
  /** Where the price can be typed. */
  readonly drawPriceField: (size: FieldSize) => ReactNode
}

/** What the fields, buttons and gaps of the formula take beside its letters. */
const CHROME_WIDTH = 112

/** quantity × price = amount, in letters as large as the line has room for. */
export function LineFormula({
  quantityText,
  pricing,
  showSubtotal,
  hasQuantityStepper,
  quantityUnitWidth = 0,
  drawQuantity,
  drawPriceField,
}: LineFormulaProps) {
  const priceText = pricing.displayedTopPriceText
  const subtotal = pricing.canDisplaySensitivePrice ? pricing.subtotalStr : HIDDEN_AMOUNT
  const [width, reportWidth] = useRowWidth()
  const { max: maxFont, min: minFont } = useCartFormulaFontCaps()
  // An amount that finds no room goes below: it makes no letter smaller.
  const firstLine = `${quantityText} × ¥${priceText}`
  const fontSize = fitFontSize(
    { maxFont, minFont, fixedOverhead: CHROME_WIDTH },
    { containerWidth: width, textWidth: firstLine.length * maxFont * AVERAGE_LETTER_WIDTH },
  )
  const layout = useCartFormulaAdaptiveLayout({
    rowWidth: width,
    quantityText,
    priceText,
    subtotalText: subtotal,
    fontSize,
    showSubtotal,
    hasQuantityStepper,
    quantityUnitWidth,
  })
  const quantity = drawQuantity({ width: layout.quantityInputWidth, fontSize })
  // Goods that nobody trades here may have no price at all.
  if (!pricing.canEditRowUnitPrice && priceText === '') return quantity
  return (
    <CartFormulaRow
      stacked={layout.stacked}
      quantitySlotWidth={layout.quantitySlotWidth}
      showSubtotal={showSubtotal}
      operatorFontSize={fontSize}
      onRowLayout={reportWidth}
      quantity={quantity}
      price={
        <View style={unifiedStyles.formulaInlineGroup}>
          <AppText role="numeric" style={[unifiedStyles.currencySymbol, { fontSize }]}>
            ¥
          </AppText>
          {pricing.canEditRowUnitPrice ? (
            drawPriceField({ width: layout.priceInputWidth, fontSize })
          ) : (
            <AppText
              role="numeric"
              numberOfLines={1}
              style={[
                unifiedStyles.priceText,
                { fontSize },
                pricing.warnMixedDealPrice && { color: Colors.warning.main },
              ]}
            >
              {priceText}
            </AppText>
          )}
        </View>
      }
      subtotal={
        <AppText
          role="numeric"
          numberOfLines={1}
          maxFontSizeMultiplier={1}
          style={buildCartFormulaSubtotalTextStyle(fontSize + 2, layout.stacked)}
        >
          {subtotal}
        </AppText>
      }
    />
  )
}

/** Of digits and signs, to their size. Measuring them on screen would draw every line twice. */
const AVERAGE_LETTER_WIDTH = 0.56
