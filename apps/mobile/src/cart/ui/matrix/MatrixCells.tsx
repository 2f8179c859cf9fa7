/** What stands in a column of the table of sizes. */

import { formatAmountCompact, lineAmount, safeSubtract } from '@corvane/shared/money'
import { StyleSheet, View } from 'react-native'
import { AppText } from '../../../ui/AppText'
import { resolveLayoutHeight, SIZE_PANEL_LAYOUT_BASELINES } from '../../../ui/density/tables'
import {
  useSizePanelFormulaFontCaps,
  useSizePanelLayoutTokens,
} from '../../../ui/density/useDensityTokens'
import { Colors, Spacing } from '../../../ui/tokens'
import { resolveTypedPrice } from '../edit/drafts'
import { InlinePriceInput } from '../edit/InlineMoneyField'
import { QuantityField } from '../edit/QuantityField'
import { CartQuantityStepper } from '../edit/QuantityStepper'
import { useInlineMoneyEdit } from '../edit/useInlineMoneyEdit'
import { useQuantityStepperEdit } from '../edit/useQuantityStepperEdit'
import { useTypedChange } from '../edit/useTypedChanges'

interface CellField {
  /**
   * Key of the draft and of the typed change, so two cells must not share it.
   */
  readonly inputId: string
  readonly voiceFeedbackLabel: string
}

export interface MatrixMoneyCellProps extends CellField {
  /** How many are traded at this price. */
  readonly quantity: number
  /**
   * Null is drawn as an empty box when locked, and counts as 0 when the change of the amount is
   * worked out.
   */
  readonly value: number | null
  readonly onChangeValue: (price: number) => void
  readonly canEdit: boolean
}

/**
 * A price that is edited in place, or the same price in a locked box. While a draft is pending,
 * the change it would bring to the amount is already passed to useTypedChange, before any commit.
 */
export function MatrixMoneyCell({
  value,
  quantity,
  onChangeValue,
  canEdit,
  ...field
}: MatrixMoneyCellProps) {
  const { compactMoneyMinHeight } = useSizePanelLayoutTokens()
  const height = resolveLayoutHeight(
    compactMoneyMinHeight,
    SIZE_PANEL_LAYOUT_BASELINES.compactMoneyMinHeight,
  )
  const { formula: fontSize } = useSizePanelFormulaFontCaps()
  const edit = useInlineMoneyEdit({
    editorKey: field.inputId,
    committedValue: value ?? undefined,
    notifyCommitEvenIfUnchanged: true,
    onCommit: onChangeValue,
  })
  // Without a pending draft, or with one that yields no price, the committed price is used on both
  // sides and the change is 0. For 3 pieces and 12 typed over 10 it is 36 − 30 = 6.
  const typed = edit.hasPendingDraft ? resolveTypedPrice(edit.draftText) : undefined
  // Stands before the branch on canEdit, because hooks must run in the same order on every draw.
  useTypedChange(field.inputId, changeOf(quantity, value ?? 0, typed ?? value ?? 0))
  if (canEdit) {
    return (
      <InlinePriceInput {...field} edit={edit} fontSize={fontSize} width="100%" height={height} />
    )
  }
  return (
    <View style={[styles.lockedPrice, { height }]}>
      <AppText role="numeric" numberOfLines={1} style={[styles.figure, { fontSize }]}>
        {value === null ? '' : formatAmountCompact(value)}
      </AppText>
    </View>
  )
}

export interface SizeQuantityCellProps extends CellField {
  readonly quantity: number
  /** Null where nobody pays for them, or may see what. */
  readonly unitPrice: number | null
  readonly onChangeQuantity: (quantity: number) => void
  /** Without them it is typed only. */
  readonly hasButtons: boolean
}

/**
 * One edit feeds either a bare field or a field with buttons. Typed quantities arrive through
 * onCommit and stepped ones through step, and both end in onChangeQuantity.
 */
export function SizeQuantityCell({
  quantity,
  unitPrice,
  onChangeQuantity,
  hasButtons,
  ...field
}: SizeQuantityCellProps) {
  const { qtyInputOnlyHeight } = useSizePanelLayoutTokens()
  const { formula: fontSize } = useSizePanelFormulaFontCaps()
  const edit = useQuantityStepperEdit({
    editorKey: field.inputId,
    inputId: field.inputId,
    committedQuantity: quantity,
    minQuantity: 0,
    emptyQuantity: 0,
    hidesZero: true,
    onCommit: onChangeQuantity,
  })
  // What the field stands for at this draw, which may be ahead of the committed quantity.
  const { effectiveQuantity } = edit
  // Here the price is the fixed factor. At a price of 20, 5 typed over 2 changes the amount by 60
  // and the count by 3; without a price the amount doesn't change, but the count is still passed
  // on.
  useTypedChange(
    field.inputId,
    changeOf(unitPrice ?? 0, quantity, effectiveQuantity),
    effectiveQuantity - quantity,
  )
  // Counts from what is in the field: with 4 committed and 7 typed, one more gives 8. The quantity
  // is the one of this draw, so nothing onPrepareStep does to the draft can alter the sum. Less
  // than 0 is held at 0.
  const step = (change: number) => {
    edit.onPrepareStep()
    edit.bumpStepRevision()
    onChangeQuantity(Math.max(0, effectiveQuantity + change))
  }
  // Shared by both forms, so that typing works the same with and without buttons.
  const editor = {
    ...field,
    quantityText: edit.quantityText,
    isFocused: edit.isFocused,
    stepRevision: edit.stepRevision,
    boxRef: edit.keyboardTargetRef,
    onChangeText: edit.onChangeText,
    onFocus: edit.onFocus,
    onBlur: edit.onBlur,
    onSubmitEditing: edit.onSubmitEditing,
    onPressBeforeFocus: edit.onPressBeforeFocus,
    flexible: true,
    fontSize,
  }
  if (!hasButtons) {
    const height = qtyInputOnlyHeight ?? SIZE_PANEL_LAYOUT_BASELINES.qtyInputOnlyHeight
    return (
      <View style={styles.typed}>
        <QuantityField {...editor} controlHeight={height} />
      </View>
    )
  }
  return (
    <CartQuantityStepper
      {...editor}
      canDecrement={effectiveQuantity > 0}
      decrementAccessibilityLabel={`减少${field.voiceFeedbackLabel}`}
      incrementAccessibilityLabel={`增加${field.voiceFeedbackLabel}`}
      onPrepareStep={edit.onPrepareStep}
      onDecrement={() => step(-1)}
      onIncrement={() => step(1)}
    />
  )
}

/** Of the amount, when one of its two factors changes. */
function changeOf(factor: number, from: number, to: number): number {
  // Both amounts are worked out whole before they are subtracted, so whatever lineAmount does to
  // an amount counts in the change, too. A fall is negative: factor 3, from 12 to 10, gives −6.
  return safeSubtract(lineAmount(to, factor), lineAmount(from, factor))
}

/**
 * A figure that can't be edited, in the font size of the fields beside it. A given colour comes
 * last in the styles and so replaces the usual one.
 */
export function FigureCell({
  text,
  color,
}: {
  readonly text: string
  readonly color?: string | undefined
}) {
  const { formula: fontSize } = useSizePanelFormulaFontCaps()
  return (
    <AppText
      role="numeric"
      numberOfLines={1}
      style={[styles.figure, { fontSize }, color !== undefined && { color }]}
    >
      {text}
    </AppText>
  )
}

const styles = StyleSheet.create({
  typed: { flexDirection: 'row' },
  lockedPrice: {
    justifyContent: 'center',
    paddingHorizontal: Spacing.xs,
    borderWidth: 1,
    borderColor: Colors.border.light,
    borderRadius: 6,
  },
  figure: { color: Colors.text.secondary, textAlign: 'center' },
})
