import { memo, type ReactNode } from 'react'
import { type StyleProp, StyleSheet, View, type ViewStyle } from 'react-native'
import { AppText } from '../../../ui/AppText'
import { CART_MONEY_LAYOUT_BASELINES } from '../../../ui/density/tables'
import { useCartMoneyLayoutTokens } from '../../../ui/density/useDensityTokens'
import { Colors } from '../../../ui/tokens'
import { CART_FORMULA_OPERATOR_MIN_WIDTH, CART_FORMULA_SLOT_GAP } from './layout'

export interface CartFormulaRowProps {
  readonly quantity?: ReactNode
  readonly price: ReactNode
  readonly subtotal?: ReactNode
  readonly showSubtotal?: boolean | undefined
  readonly operatorFontSize?: number | undefined
  /** As wide as its content, at the end of its parent. */
  readonly fitContent?: boolean | undefined
  /** The amount stands below the price. */
  readonly stacked?: boolean | undefined
  /** While stacked. */
  readonly quantitySlotWidth?: number | undefined
  readonly onRowLayout?: ((width: number) => void) | undefined
  readonly style?: StyleProp<ViewStyle>
  readonly testID?: string | undefined
}

/** quantity × price = amount */
export function CartFormulaRow({
  quantity,
  price,
  subtotal,
  showSubtotal = true,
  operatorFontSize = 13,
  fitContent = false,
  stacked = false,
  quantitySlotWidth,
  onRowLayout,
  style,
  testID,
}: CartFormulaRowProps) {
  const isStacked = stacked && showSubtotal
  const { priceBoxHeight } = useCartMoneyLayoutTokens()
  // Above the amount, all stand as high as the price.
  const height = priceBoxHeight ?? CART_MONEY_LAYOUT_BASELINES.priceBoxHeight
  const firstLine = isStacked && { minHeight: height, ...CENTERED }
  const room = fitContent ? 'tight' : 'loose'
  return (
    <View
      testID={testID}
      onLayout={onRowLayout && ((event) => onRowLayout(Math.round(event.nativeEvent.layout.width)))}
      style={[styles.row, fitContent ? styles.fitting : styles.full, style]}
    >
      <View style={[styles.line, isStacked && styles.top]}>
        {quantity !== undefined && (
          <>
            <View
              style={[
                styles.quantity,
                styles.touched,
                firstLine,
                isStacked && { width: quantitySlotWidth },
              ]}
            >
              {quantity}
            </View>
            <Operator
              symbol="×"
              fontSize={operatorFontSize}
              room={isStacked ? 'stacked' : room}
              height={isStacked ? height : undefined}
            />
          </>
        )}
        <View style={[styles.price, isStacked && styles.stackedPrice]}>
          {/* The same views either way: a field that is typed in must not start anew. */}
          <View style={[styles.touched, firstLine]}>{price}</View>
          {isStacked && subtotal !== undefined && (
            <View style={styles.subtotalLine}>
              <Operator symbol="=" fontSize={operatorFontSize} room="tight" />
              <View style={styles.stackedSubtotal}>{subtotal}</View>
            </View>
          )}
        </View>
        {!isStacked && showSubtotal && (
          <>
            <Operator symbol="=" fontSize={operatorFontSize} room={room} />
            {subtotal !== undefined && (
              <View style={[styles.subtotal, !fitContent && styles.limitedSubtotal]}>
                {subtotal}
              </View>
            )}
          </>
        )}
      </View>
    </View>
  )
}

/** The same in most lines, so that a list that scrolls need not draw it again. */
const Operator = memo(function Operator({ symbol, fontSize, room, height }: OperatorProps) {
  return (
    <View style={[ROOMS[room], height !== undefined && { minHeight: height, ...CENTERED }]}>
      <AppText role="numeric" maxFontSizeMultiplier={1} style={[styles.symbol, { fontSize }]}>
        {symbol}
      </AppText>
    </View>
  )
})

interface OperatorProps {
  readonly symbol: string
  readonly fontSize: number
  readonly room: keyof typeof ROOMS
  /** Of the first line, in whose middle it stands. */
  readonly height?: number | undefined
}

const styles = StyleSheet.create({
  row: { minWidth: 0 },
  full: { width: '100%' },
  fitting: { alignSelf: 'flex-end', flexShrink: 0 },
  line: { flexDirection: 'row', alignItems: 'center', gap: CART_FORMULA_SLOT_GAP },
  top: { alignItems: 'flex-start' },
  quantity: { flexShrink: 0, alignItems: 'flex-start' },
  // Buttons and fields take touches beyond their edges, over signs and amounts.
  touched: { zIndex: 1 },
  price: { flexShrink: 1, minWidth: 0, maxWidth: '100%' },
  stackedPrice: { flex: 1, gap: CART_FORMULA_SLOT_GAP },
  subtotalLine: { flexDirection: 'row', alignItems: 'center', gap: CART_FORMULA_SLOT_GAP },
  stackedSubtotal: { flex: 1, minWidth: 0 },
  subtotal: { flexShrink: 0, alignItems: 'flex-end' },
  limitedSubtotal: { maxWidth: '42%' },
  operator: { flex: 1, minWidth: CART_FORMULA_OPERATOR_MIN_WIDTH, alignItems: 'center' },
  tightOperator: { flexShrink: 0 },
  stackedOperator: { width: 20, alignItems: 'center' },
  symbol: { color: Colors.text.tertiary, fontWeight: '500' },
})
const CENTERED = { justifyContent: 'center' } as const
const ROOMS = {
  loose: styles.operator,
  tight: styles.tightOperator,
  stacked: styles.stackedOperator,
}
