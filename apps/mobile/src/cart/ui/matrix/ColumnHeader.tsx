/*
 * Draws the headings of table columns, either as plain text or as a chip that turns into an input
 * when tapped. The chip keeps no text of its own: the draft comes from useInlineEdit, and whether
 * there is one decides between label and input. Typed text goes to the draft, finalizing puts it
 * through the parser of the column, and a parsed number is handed to onCommit with the column key.
 * Labels are split into name and unit both for drawing and for the height of the chip.
 */
import { parseFormViewUnitColumnLabel, specAxisBatchFillHint } from '@corvane/shared/catalog'
import { PRICE_DECIMAL, QUANTITY_INTEGER } from '@corvane/shared/recognition'
import { type ReactNode, useRef } from 'react'
import { type StyleProp, StyleSheet, type TextStyle, View } from 'react-native'
import { useSpecAxisLabels } from '../../../services/settings/specAxisLabels'
import { AppText } from '../../../ui/AppText'
import { spokenHint } from '../../../ui/containers/spokenHint'
import { TouchArea } from '../../../ui/containers/TouchArea'
import { SIZE_PANEL_LAYOUT_BASELINES } from '../../../ui/density/tables'
import {
  useSizePanelFormulaFontCaps,
  useSizePanelLayoutTokens,
} from '../../../ui/density/useDensityTokens'
import { SmartVoiceInput } from '../../../ui/inputs/SmartVoiceInput'
import { useKeyboardAvoidanceTarget } from '../../../ui/lists/keyboardBump/useKeyboardAvoidance'
import { Colors, Spacing } from '../../../ui/tokens'
import { useInlineEdit } from '../edit/useInlineEdit'
import type { MatrixColumn } from './columns'
import { parseMatrixMoneyInput, parseMatrixQuantityInput } from './inputs'
import {
  productInitialInventory,
  productQuickFillCostPrice,
  productQuickFillRetailPrice,
} from './voiceLabels'

export interface EditableColumnHeaderProps {
  readonly label: string
  readonly columnKey: MatrixColumn['key']
  /**
   * Names the draft, the keyboard target and the input alike, so another id means another edit.
   */
  readonly inputId: string
  /**
   * Gets parsed numbers, 0 included; text that can't be read doesn't reach it.
   */
  readonly onCommit: (columnKey: MatrixColumn['key'], value: number) => void
  readonly leadingAction?: ReactNode
  readonly trailingAction?: ReactNode
}

/** A keyboard that opens moves the screen, which takes the focus from a field that has just got it. */
const SETTLING_MS = 100

/** The heading of a column. Tapped, it takes one number for all sizes below it. */
export function EditableColumnHeader({
  label,
  columnKey,
  inputId,
  onCommit,
  leadingAction,
  trailingAction,
}: EditableColumnHeaderProps) {
  // Parser, keyboard and voice purpose all follow this one test, so every other key is treated as
  // money.
  const isQuantity = columnKey === 'quantity'
  const parse = isQuantity ? parseMatrixQuantityInput : parseMatrixMoneyInput
  const [edit, draft] = useInlineEdit(inputId, (text) => {
    // The returned flag tells whether the text is acceptable. Blank text passes without a commit,
    // so opening a heading and leaving it fills nothing; other text that parses to null gives
    // false.
    const value = parse(text)
    if (value !== null) onCommit(columnKey, value)
    return value !== null || text.trim() === ''
  })
  // The draft is there from the tap on, though its text is still empty, so the test is for
  // undefined and not for emptiness.
  const isEditing = draft !== undefined
  const focusedAt = useRef(0)
  const keyboard = useKeyboardAvoidanceTarget(inputId)
  const labels = useSpecAxisLabels()
  const { formula: fontSize } = useSizePanelFormulaFontCaps()
  return (
    <View
      ref={keyboard.targetRef}
      collapsable={false}
      style={[styles.chip, useChipHeight(label), isEditing && styles.editedChip]}
    >
      {leadingAction}
      {isEditing ? (
        <SmartVoiceInput
          autoFocus
          mode="unstyled"
          fillContainer
          showIcon={false}
          selectTextOnFocus
          inputId={inputId}
          voicePurposeId={isQuantity ? QUANTITY_INTEGER : PRICE_DECIMAL}
          voiceFeedbackLabel={voiceLabelOf(columnKey)}
          keyboardType={isQuantity ? 'number-pad' : 'decimal-pad'}
          placeholder="0"
          value={draft.text}
          onChangeText={edit.type}
          onInputSourceChange={(source) => {
            // Speech closes the edit right away; typed text waits for submit or blur.
            if (source === 'voice') edit.finalize()
          }}
          onFocus={() => {
            focusedAt.current = Date.now()
            keyboard.registerFocus()
          }}
          onBlur={() => {
            // With the focus at 1000, a blur at 1060 is ignored and the edit stays open, while one
            // at 1100 finalizes it. The early return skips registerBlur as well.
            if (Date.now() - focusedAt.current < SETTLING_MS) return
            edit.finalize()
            keyboard.registerBlur()
          }}
          onSubmitEditing={edit.finalize}
          inputStyle={[styles.input, { fontSize }]}
        />
      ) : (
        <TouchArea
          accessibilityLabel={`批量填写${label}`}
          {...spokenHint(specAxisBatchFillHint(labels))}
          hitSlop={leadingAction || trailingAction ? VERTICAL_SLOP : SLOP}
          onPress={() => edit.begin('')}
          style={styles.label}
        >
          <MatrixColumnHeaderLabel label={label} textStyle={styles.fillable} />
        </TouchArea>
      )}
      {trailingAction}
    </View>
  )
}

/** 进价 over (/盒) */
export function MatrixColumnHeaderLabel({
  label,
  textStyle,
}: {
  readonly label: string
  readonly textStyle?: StyleProp<TextStyle>
}) {
  // The parentheses are put around the unit here. A label without a unit gives a single line.
  const { baseLabel, unitPart } = parseFormViewUnitColumnLabel(label)
  return (
    <View style={styles.lines}>
      {[baseLabel, ...(unitPart === undefined ? [] : [`(${unitPart})`])].map((line) => (
        <AppText key={line} role="meta" numberOfLines={1} style={[styles.text, textStyle]}>
          {line}
        </AppText>
      ))}
    </View>
  )
}

/**
 * Two lines need more room: with a unit the height turns into a minimum, so 28 becomes at least
 * 38, and without one it is fixed at 28. This is a hook, though called within the JSX, so it must
 * stay outside the branches on isEditing.
 */
function useChipHeight(label: string) {
  const { columnHeaderChipHeight } = useSizePanelLayoutTokens()
  const height = columnHeaderChipHeight ?? SIZE_PANEL_LAYOUT_BASELINES.columnHeaderChipHeight
  const hasUnit = parseFormViewUnitColumnLabel(label).unitPart !== undefined
  return hasUnit ? { minHeight: height + 10, paddingVertical: Spacing.xxs } : { height }
}

/** Whatever a quantity counts, speech knows it by this name. */
function voiceLabelOf(columnKey: MatrixColumn['key']): string {
  if (columnKey === 'cost') return productQuickFillCostPrice()
  return columnKey === 'retail' ? productQuickFillRetailPrice() : productInitialInventory()
}

/**
 * Used alone when a button stands beside the label, so that the label doesn't reach sideways for
 * touches meant for the button.
 */
const VERTICAL_SLOP = { top: 9, bottom: 9 }
const SLOP = { ...VERTICAL_SLOP, left: 8, right: 8 }

const styles = StyleSheet.create({
  chip: {
    flexDirection: 'row',
    alignItems: 'center',
    justifyContent: 'center',
    borderWidth: 1,
    borderColor: Colors.border.light,
    borderRadius: 6,
    backgroundColor: Colors.background.secondary,
  },
  editedChip: { borderColor: Colors.primary.main },
  label: { flex: 1, minWidth: 0, alignSelf: 'stretch', justifyContent: 'center' },
  lines: { alignItems: 'center', gap: 1 },
  text: { color: Colors.text.tertiary, textAlign: 'center' },
  fillable: { color: Colors.primary.main },
  input: { textAlign: 'center' },
})
