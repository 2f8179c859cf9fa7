/*
 * Draws one colour as a table whose columns come from the source: a row of headings, then a row
 * for each size with a cell per column. Nothing is stored here; headings and cells call back into
 * the source with the ids of colour and size. A heading that allows it fills its column with one
 * number, and that of the quantity may also step the whole colour. In the rows, the control of a
 * column decides between a read-only figure, a price and a quantity.
 */
import {
  formatScreenQty,
  type SkuBreakdownRow,
  type SkuBreakdownSize,
} from '@corvane/shared/catalog'
import {
  formatSensitiveInventory,
  SENSITIVE_INVENTORY_VIEW_PERMISSION,
} from '@corvane/shared/records'
import { StyleSheet, View } from 'react-native'
import { usePermission } from '../../../services/rights/rights'
import {
  resolveInventoryCheckDiffColor,
  resolveInventoryCheckSizeMetrics,
} from '../inventoryCheck/metrics'
import { ColorTotalStep } from './ColorTotalStep'
import { EditableColumnHeader, MatrixColumnHeaderLabel } from './ColumnHeader'
import type { MatrixColumn } from './columns'
import { FigureCell, MatrixMoneyCell, SizeQuantityCell } from './MatrixCells'
import { SizeNameHeader, SizeRow, tableStyles } from './SizeRow'
import { resolveMatrixColumnFlexGrow } from './sizePanelModel'
import type { SkuRefinementSource } from './source'
import {
  inventoryCheckSizeActualWithColor,
  productSkuCostPrice,
  productSkuInitialInventory,
  productSkuRetailPrice,
  refinementSizeQuantityWithColor,
} from './voiceLabels'

/**
 * SizePanel takes the same props, so that SkuRefinementPanel can put either list in the same
 * place.
 */
export interface SizeListProps {
  readonly source: SkuRefinementSource
  readonly color: SkuBreakdownRow
  /** Tells the fields of this panel from those of others. */
  readonly idPrefix: string
  readonly selectedSizeId: string | undefined
  readonly onSelectSize: (sizeId: string) => void
}

/** The sizes of one colour, each with its prices and quantities. */
export function MatrixTable({
  source,
  color,
  idPrefix,
  selectedSizeId,
  onSelectSize,
}: SizeListProps) {
  return (
    <View>
      <View style={[tableStyles.row, tableStyles.headings]}>
        <SizeNameHeader showsStock={source.showsStock} />
        {source.columns.map((column) => (
          <View key={column.key} style={[columnStyle(column), column.editable && styles.heading]}>
            <Heading source={source} color={color} idPrefix={idPrefix} column={column} />
          </View>
        ))}
      </View>
      {color.sizes.map((size) => (
        <SizeRow
          key={size.sizeId}
          source={source}
          size={size}
          isSelected={size.sizeId === selectedSizeId}
          onSelect={() => onSelectSize(size.sizeId)}
        >
          {source.columns.map((column) => (
            <View key={column.key} style={columnStyle(column)}>
              <Cell source={source} color={color} size={size} idPrefix={idPrefix} column={column} />
            </View>
          ))}
        </SizeRow>
      ))}
    </View>
  )
}

interface ColumnOfColor extends Pick<SizeListProps, 'source' | 'color' | 'idPrefix'> {
  readonly column: MatrixColumn
}

function Heading({ source, color: { colorId }, idPrefix, column }: ColumnOfColor) {
  const { key, label, editable, headerFill, control } = column
  // Both flags are needed: an editable column without headerFill still gets a plain heading,
  // though its cells can be typed in.
  if (!editable || !headerFill) return <MatrixColumnHeaderLabel label={label} />
  const { onColorTotalChange } = source
  // Gives false or undefined outside the quantity column, or where the source can't step a whole
  // colour. React draws neither, and the heading takes either for a missing action.
  const stepBy = (change: 1 | -1) =>
    key === 'quantity' &&
    onColorTotalChange && (
      <ColorTotalStep change={change} onStep={() => onColorTotalChange(colorId, change)} />
    )
  // Phones have no room for the buttons beside 期初库存.
  const isBelow = control === 'qtyInput' && onColorTotalChange !== undefined
  // When the buttons stand below, both actions are false, so the label keeps its touch reach to
  // the sides.
  return (
    <>
      <EditableColumnHeader
        label={label}
        columnKey={key}
        // Another colour is another edit: what is half typed belongs to the one before.
        inputId={`${idPrefix}-header-${key}-${colorId}`}
        onCommit={(_key, value) => fillColumn(source, key, colorId, value)}
        leadingAction={!isBelow && stepBy(-1)}
        trailingAction={!isBelow && stepBy(1)}
      />
      {isBelow && (
        <View style={styles.steps}>
          {stepBy(-1)}
          {stepBy(1)}
        </View>
      )}
    </>
  )
}

/**
 * Gives one number to the whole colour. Any key but cost and retail ends up as a quantity, so
 * another column that can be filled needs a branch of its own here.
 */
function fillColumn(
  source: SkuRefinementSource,
  key: MatrixColumn['key'],
  colorId: string,
  value: number,
): void {
  if (key === 'cost') source.fillCostForColor(colorId, value)
  else if (key === 'retail') source.fillRetailForColor(colorId, value)
  else source.fillQtyForColor(colorId, value)
}

/**
 * Goes by the control: read-only figures leave first, as they need no prices, then come prices,
 * and whatever remains is a quantity, with buttons for qtyStepper alone.
 */
function Cell({
  source,
  color: { colorId, colorName },
  size,
  idPrefix,
  column,
}: ColumnOfColor & { readonly size: SkuBreakdownSize }) {
  const { sizeId, sizeName, quantity } = size
  const { key, control, editable } = column
  // Made of panel, column, colour and size, so that a draft stays with its own cell.
  const inputId = `${idPrefix}-${key}-${colorId}-${sizeId}`
  if (control === 'readonly') return <Figure column={key} size={size} />
  const { costPrice, retailPrice } = source.rowPrices(colorId, sizeId)
  if (control === 'money') {
    // The spoken name, the stored field and the shown value must all follow this one test, or a
    // price would be kept under the wrong field.
    const isCost = key === 'cost'
    const nameField = isCost ? productSkuCostPrice : productSkuRetailPrice
    const field = isCost ? 'costPrice' : 'retailPrice'
    // With a cost of 10, a retail price of 25 and 4 pieces, the retail cell gets quantity 0, so
    // typing there leaves the amount alone. With a null cost it gets 4.
    return (
      <MatrixMoneyCell
        inputId={inputId}
        voiceFeedbackLabel={nameField(colorName, sizeName)}
        value={isCost ? costPrice : retailPrice}
        // Goods that are bought have a retail price, too, which nobody pays now.
        quantity={isCost || costPrice === null ? quantity : 0}
        canEdit={editable}
        onChangeValue={(price) => source.onSkuPriceChange(colorId, sizeId, field, price)}
      />
    )
  }
  // The cost is the price that counts, and the retail price steps in when the cost is null. A cost
  // of 0 is still a cost, as ?? passes it on.
  return (
    <SizeQuantityCell
      inputId={inputId}
      voiceFeedbackLabel={nameOfQuantity(source.columns, column)(colorName, sizeName)}
      quantity={quantity}
      unitPrice={costPrice ?? retailPrice}
      hasButtons={control === 'qtyStepper'}
      onChangeQuantity={(typed) => source.onSizeQuantityChange(colorId, sizeId, typed)}
    />
  )
}

/**
 * Returns the function that makes the name, to be called with colour and size. A typed quantity is
 * named after its neighbours: beside a book column it is what was counted, otherwise the initial
 * stock.
 */
function nameOfQuantity(columns: readonly MatrixColumn[], { control }: MatrixColumn) {
  if (control === 'qtyStepper') return refinementSizeQuantityWithColor
  const isCounted = columns.some(({ key }) => key === 'book')
  return isCounted ? inventoryCheckSizeActualWithColor : productSkuInitialInventory
}

/** What the shop has of a size, and how a count differs from it. */
function Figure(props: { readonly column: MatrixColumn['key']; readonly size: SkuBreakdownSize }) {
  const maySee = usePermission(SENSITIVE_INVENTORY_VIEW_PERMISSION)
  const { book, diffStr, tone } = resolveInventoryCheckSizeMetrics(props.size)
  const isDifference = props.column === 'diff'
  const figure = isDifference ? diffStr : formatScreenQty(book)
  // The colour is withheld together with the number, since it follows the tone of the difference
  // and would tell something of it even with the digits hidden.
  return (
    <FigureCell
      text={formatSensitiveInventory(figure, maySee)}
      color={isDifference && maySee ? resolveInventoryCheckDiffColor(tone) : undefined}
    />
  )
}

/**
 * Headings and cells take their share of the width from here, which keeps them in line.
 */
function columnStyle({ key }: MatrixColumn) {
  return [styles.column, { flex: resolveMatrixColumnFlexGrow(key) }]
}

const styles = StyleSheet.create({
  column: { minWidth: 0, justifyContent: 'center' },
  heading: { alignSelf: 'flex-start' },
  steps: { flexDirection: 'row', justifyContent: 'space-evenly', minHeight: 32 },
})
