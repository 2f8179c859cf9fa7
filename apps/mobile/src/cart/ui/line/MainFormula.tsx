/*
 * Draws the formula of a line by handing LineFormula its figures and two callbacks, one that draws
 * the quantity field and one that draws the price field. The editors carry the state of the edits,
 * while the context of the line supplies the config and the interaction callback. Each callback
 * receives its size from LineFormula, so the fields fit the formula around them.
 */
import { InlinePriceInput } from '../edit/InlineMoneyField'
import { LineFormula } from './LineFormula'
import { useProductItemContext } from './LineProvider'
import { isQuantityReadOnly, LineQuantity, useLineQuantityUnitWidth } from './LineQuantity'
import type { LineEditors } from './useLineEditors'

/** The formula of a line, with the fields in which it is typed. */
export function MainFormula({ editors }: { readonly editors: LineEditors }) {
  const item = useProductItemContext()
  const { config, onInteractionStart } = item
  // The price field takes its draft from pricing.displayedTopPriceText, which is spread after
  // price and so replaces any draftText in it.
  const { price, pricing, quantity, pack, fields } = editors
  return (
    <LineFormula
      quantityText={quantity.quantityText}
      pricing={pricing}
      showSubtotal={config.showSubtotal}
      hasQuantityStepper={!isQuantityReadOnly(item)}
      quantityUnitWidth={useLineQuantityUnitWidth(pack)}
      drawQuantity={({ width, fontSize }) => (
        <LineQuantity editors={editors} inputWidth={width} fontSize={fontSize} />
      )}
      drawPriceField={(size) => (
        <InlinePriceInput
          {...size}
          edit={{ ...price, draftText: pricing.displayedTopPriceText }}
          hasWarning={pricing.warnMixedDealPrice}
          inputId={fields.priceInputId}
          voiceFeedbackLabel={config.priceLabel}
          onInteractionStart={onInteractionStart}
        />
      )}
    />
  )
}
