import { formatSensitiveValue } from '@corvane/shared/records'
import { useState } from 'react'
import { View } from 'react-native'
import { AppText } from '../../../ui/AppText'
import { useCartFormulaFontCaps } from '../../../ui/density/useDensityTokens'
import { fitFontSize } from '../../../ui/text/fitting'
import { Colors } from '../../../ui/tokens'
import { InlinePriceInput } from '../edit/InlineMoneyField'
import { CartFormulaRow } from '../formula/CartFormulaRow'
import { useCartFormulaAdaptiveLayout } from '../formula/useFormulaLayout'
import { useProductItemContext } from './LineProvider'
import { isQuantityReadOnly, LineQuantity, useLineQuantityUnitWidth } from './LineQuantity'
import { buildCartFormulaSubtotalTextStyle, unifiedStyles } from './styles'
import type { LineEditors } from './useLineEditors'

/** What the fields, buttons and gaps of the formula take beside its letters. */
const CHROME_WIDTH = 112

/** quantity × price = amount, in letters as large as the line has room for. */
export function MainFormula({ editors }: { readonly editors: LineEditors }) {
  const item = useProductItemContext()
  const { config, onInteractionStart } = item
  const { price, pricing, quantity, pack, fields } = editors
  const { showSubtotal } = config
  const priceText = pricing.displayedTopPriceText
  const subtotal = pricing.canDisplaySensitivePrice
    ? pricing.subtotalStr
    : formatSensitiveValue({ kind: 'currency', allowed: false })
  const [width, setWidth] = useState(0)
  const { max: maxFont, min: minFont } = useCartFormulaFontCaps()
  // An amount that finds no room goes below: it makes no letter smaller.
  const firstLine = `${quantity.quantityText} × ¥${priceText}`
  const fontSize = fitFontSize(
    { maxFont, minFont, fixedOverhead: CHROME_WIDTH },
    { containerWidth: width, textWidth: firstLine.length * maxFont * AVERAGE_LETTER_WIDTH },
  )
  const layout = useCartFormulaAdaptiveLayout({
    quantityText: quantity.quantityText,
    priceText,
    subtotalText: subtotal,
    fontSize,
    showSubtotal,
    hasQuantityStepper: !isQuantityReadOnly(item),
    quantityUnitWidth: useLineQuantityUnitWidth(pack),
  })
  const quantityControl = (
    <LineQuantity editors={editors} inputWidth={layout.quantityInputWidth} fontSize={fontSize} />
  )
  // Goods that nobody trades here may have no price at all.
  if (!pricing.canEditRowUnitPrice && priceText === '') return quantityControl
  return (
    <CartFormulaRow
      stacked={layout.stacked}
      quantitySlotWidth={layout.quantitySlotWidth}
      showSubtotal={showSubtotal}
      operatorFontSize={fontSize}
      onRowLayout={(rowWidth) => {
        setWidth(rowWidth)
        layout.handleRowLayout(rowWidth)
      }}
      quantity={quantityControl}
      price={
        <View style={unifiedStyles.formulaInlineGroup}>
          <AppText role="numeric" style={[unifiedStyles.currencySymbol, { fontSize }]}>
            ¥
          </AppText>
          {pricing.canEditRowUnitPrice ? (
            <InlinePriceInput
              edit={{ ...price, draftText: priceText }}
              hasWarning={pricing.warnMixedDealPrice}
              inputId={fields.priceInputId}
              fontSize={fontSize}
              width={layout.priceInputWidth}
              voiceFeedbackLabel={config.priceLabel}
              onInteractionStart={onInteractionStart}
            />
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
