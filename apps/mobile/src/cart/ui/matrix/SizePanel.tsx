/*
 * Lists the sizes of one colour with a single quantity each, for a source that has no columns. It
 * uses the rows and quantity cells of MatrixTable, so typed and stepped quantities go to the
 * source in the same way. The heading steps the whole colour where the source offers that.
 */
import { StyleSheet, View } from 'react-native'
import { useCartFormulaQtyStepperChromeWidth } from '../../../ui/density/useDensityTokens'
import { ColorTotalStep } from './ColorTotalStep'
import { MatrixColumnHeaderLabel } from './ColumnHeader'
import { SizeQuantityCell } from './MatrixCells'
import type { SizeListProps } from './MatrixTable'
import { SizeNameHeader, SizeRow, tableStyles } from './SizeRow'
import { buildSizePanelHeaderModel } from './sizePanelModel'
import { refinementSizeQuantityWithColor } from './voiceLabels'

/**
 * Depends on no props, so it is built once for the module.
 */
const HEADER = buildSizePanelHeaderModel({ quantityMode: 'editable' })

const FIELD_WIDTH = 72

/** The sizes of one colour of goods that the catalogue doesn't split: how many of each. */
export function SizePanel({
  source,
  color: { colorId, colorName, sizes },
  idPrefix,
  selectedSizeId,
  onSelectSize,
}: SizeListProps) {
  const buttonsWidth = useCartFormulaQtyStepperChromeWidth()
  // Heading and rows share this width, so the quantities stand under their label. With buttons of
  // 64, 64 + 72 = 136 wins over a column width of 120.
  const quantity = { width: Math.max(HEADER.qtyColumnWidth, buttonsWidth + FIELD_WIDTH) }
  const { onColorTotalChange } = source
  // The same order as in MatrixTable: the cost, or the retail price where the cost is null. It
  // serves to work out the change of the amount.
  const unitPriceOf = (sizeId: string) => {
    const { costPrice, retailPrice } = source.rowPrices(colorId, sizeId)
    return costPrice ?? retailPrice
  }
  // Gives undefined where the source can't step a whole colour, and the label then stands alone.
  const stepBy = (change: 1 | -1) =>
    onColorTotalChange && (
      <ColorTotalStep change={change} onStep={() => onColorTotalChange(colorId, change)} />
    )
  return (
    <View>
      <View style={[tableStyles.row, tableStyles.headings]}>
        <SizeNameHeader showsStock={source.showsStock} />
        <View style={[styles.heading, quantity]}>
          {stepBy(-1)}
          <MatrixColumnHeaderLabel label={HEADER.rightLabel ?? ''} />
          {stepBy(1)}
        </View>
      </View>
      {sizes.map((size) => (
        <SizeRow
          key={size.sizeId}
          source={source}
          size={size}
          isSelected={size.sizeId === selectedSizeId}
          onSelect={() => onSelectSize(size.sizeId)}
        >
          <View style={quantity}>
            <SizeQuantityCell
              hasButtons
              inputId={`${idPrefix}-quantity-${colorId}-${size.sizeId}`}
              voiceFeedbackLabel={refinementSizeQuantityWithColor(colorName, size.sizeName)}
              quantity={size.quantity}
              unitPrice={unitPriceOf(size.sizeId)}
              onChangeQuantity={(typed) => source.onSizeQuantityChange(colorId, size.sizeId, typed)}
            />
          </View>
        </SizeRow>
      ))}
    </View>
  )
}

const styles = StyleSheet.create({
  heading: {
    height: 28,
    flexDirection: 'row',
    alignItems: 'center',
    justifyContent: 'space-between',
  },
})
