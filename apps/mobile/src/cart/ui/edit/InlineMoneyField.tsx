/*
 * Draws a price as plain text or as a field in the same place. InlineMoneyField holds the editor
 * and chooses between the two; InlinePriceInput also serves a caller that brings an editor of its
 * own. Focus starts the edit, typing goes into its draft, and leaving the field, speaking a price
 * or the enter key finalises it.
 */
import { formatAmountCompact } from '@corvane/shared/money'
import { useRef } from 'react'
import { type DimensionValue, StyleSheet, View } from 'react-native'
import { AppText } from '../../../ui/AppText'
import { thumbSlop } from '../../../ui/containers/thumbSlop'
import { useIsStill } from '../../../ui/containers/useIsStill'
import {
  CART_MONEY_LAYOUT_BASELINES,
  lineHeightOf,
  resolveLayoutHeight,
} from '../../../ui/density/tables'
import { useCartMoneyLayoutTokens } from '../../../ui/density/useDensityTokens'
import { FieldTouchArea } from '../../../ui/inputs/FieldTouchArea'
import type { SmartVoiceInputHandle } from '../../../ui/inputs/SmartVoiceInput'
import { useEnterKey } from '../../../ui/inputs/useEnterKey'
import { useKeyboardAvoidanceTarget } from '../../../ui/lists/keyboardBump/useKeyboardAvoidance'
import { Colors } from '../../../ui/tokens'
import { buildInlinePriceInputWidth } from '../formula/layout'
import { unifiedStyles } from '../line/styles'
import type { InlineEdit } from './inlineEdits'
import { PriceTextInput, type PriceTextInputProps } from './PriceTextInput'
import { StillText } from './StillText'
import { useInlineDraft } from './useInlineEdit'
import { type InlineMoneyEdit, useInlineMoneyEdit } from './useInlineMoneyEdit'

export interface InlineMoneyFieldProps {
  readonly editorKey: string
  readonly inputId: string
  readonly committedValue: number | undefined
  readonly fontSize: number
  readonly canEdit: boolean
  /** Without it the price is masked. */
  readonly canDisplay: boolean
  readonly voiceFeedbackLabel: string
  readonly onCommit: (price: number) => void
  readonly onInteractionStart?: (() => void) | undefined
  readonly testIDPrefix: string
}

const HIDDEN = '**'
/**
 * Stands in an empty field, both in the input and in the still text. It is drawn and never becomes
 * the draft.
 */
const PLACEHOLDER = '0'

/** A price that is typed where it stands. */
export function InlineMoneyField({
  editorKey,
  inputId,
  committedValue,
  fontSize,
  canEdit,
  canDisplay,
  voiceFeedbackLabel,
  onCommit,
  onInteractionStart,
  testIDPrefix,
}: InlineMoneyFieldProps) {
  // Stays above the early return: React needs the same hooks at each draw, also when canEdit
  // changes.
  const edit = useInlineMoneyEdit({ editorKey, committedValue, onCommit })
  // Typing needs both rights. With canEdit alone the input would show the very price that has to
  // be masked.
  if (!canEdit || !canDisplay) {
    // A missing price gives an empty text, not 0. Without canDisplay both cases end in the same
    // mask, which doesn't tell whether there is a price.
    const price = committedValue === undefined ? '' : formatAmountCompact(committedValue)
    return (
      <AppText
        role="numeric"
        testID={`${testIDPrefix}-text`}
        style={[unifiedStyles.priceText, { fontSize }]}
      >
        {canDisplay ? price : HIDDEN}
      </AppText>
    )
  }
  return (
    <InlinePriceInput
      edit={edit}
      inputId={inputId}
      fontSize={fontSize}
      width={buildInlinePriceInputWidth(edit.draftText, fontSize)}
      voiceFeedbackLabel={voiceFeedbackLabel}
      onInteractionStart={onInteractionStart}
      testID={`${testIDPrefix}-input`}
    />
  )
}

export interface InlinePriceInputProps
  extends Pick<
    InlineMoneyFieldProps,
    'inputId' | 'fontSize' | 'voiceFeedbackLabel' | 'onInteractionStart'
  > {
  /**
   * Any object with these members will do, not just the answer of useInlineMoneyEdit. Its source
   * has to be the edit that setDraftText types into, because DraftInput takes the typed text from
   * there.
   */
  readonly edit: Pick<
    InlineMoneyEdit,
    'source' | 'draftText' | 'setDraftText' | 'startEditing' | 'finalizeEditing' | 'isEditing'
  >
  /**
   * A number or a share such as '100%'. InlineMoneyField derives it from the draft text and the
   * font size.
   */
  readonly width: DimensionValue
  /** Without it, as high as in a line's formula. */
  readonly height?: number | undefined
  /** It stands for several prices. */
  readonly hasWarning?: boolean | undefined
  readonly testID?: string | undefined
}

/** The field alone, for an editor that the caller holds. */
export function InlinePriceInput({
  edit,
  inputId,
  fontSize,
  width,
  height: givenHeight,
  hasWarning = false,
  voiceFeedbackLabel,
  onInteractionStart,
  testID,
}: InlinePriceInputProps) {
  // Lets a touch beside the text, caught by FieldTouchArea, put the focus into the input.
  const field = useRef<SmartVoiceInputHandle>(null)
  const keyboard = useKeyboardAvoidanceTarget(inputId)
  const { priceBoxHeight } = useCartMoneyLayoutTokens()
  const height =
    givenHeight ?? resolveLayoutHeight(priceBoxHeight, CART_MONEY_LAYOUT_BASELINES.priceBoxHeight)
  const isStill = useIsStill()
  const enterKey = useEnterKey(edit.finalizeEditing)
  // Shared by the still text and the input, so the figure keeps its look when one takes the place
  // of the other. Later entries win, so the warning colour covers the usual one.
  const textStyle = [
    unifiedStyles.priceInput,
    { fontSize, lineHeight: lineHeightOf(fontSize) },
    hasWarning && styles.warningText,
  ]
  // With collapsable off the view stays in the native tree, where Android could otherwise drop it,
  // and targetRef keeps something to point to.
  return (
    <View
      ref={keyboard.targetRef}
      collapsable={false}
      style={[
        unifiedStyles.priceBox,
        { width, height },
        hasWarning && styles.warningBox,
        edit.isEditing && unifiedStyles.priceBoxFocused,
      ]}
    >
      {isStill ? (
        <StillText style={textStyle}>{edit.draftText || PLACEHOLDER}</StillText>
      ) : (
        <>
          <FieldTouchArea
            onPress={() => field.current?.focus()}
            reach={thumbSlop(height).top + 2}
          />
          <DraftInput
            source={edit.source}
            ref={field}
            mode="unstyled"
            fillContainer
            showIcon={false}
            selectTextOnFocus
            inputId={inputId}
            voiceFeedbackLabel={voiceFeedbackLabel}
            placeholder={PLACEHOLDER}
            placeholderTextColor={Colors.text.disabled}
            value={edit.draftText}
            onChangeText={edit.setDraftText}
            onInputSourceChange={(source) => {
              // A spoken price is complete and counts without leaving the field. finalize takes
              // what the draft holds at that moment, so the text has to have come through
              // onChangeText before.
              if (source === 'voice') edit.finalizeEditing()
            }}
            onPressBeforeFocus={keyboard.registerPress}
            onFocus={() => {
              // The caller hears of it first, so whatever it does here happens before the draft is
              // opened.
              onInteractionStart?.()
              edit.startEditing()
              keyboard.registerFocus()
            }}
            onBlur={() => {
              // Enter or a spoken price may have ended the edit already. An InlineEdit without a
              // draft returns from finalize at once, so the same text isn't committed twice.
              edit.finalizeEditing()
              keyboard.registerBlur()
            }}
            {...enterKey}
            testID={testID}
            containerStyle={styles.field}
            inputStyle={textStyle}
          />
        </>
      )}
    </View>
  )
}

/** Drawn alone for each key: the line around it takes several times as long. */
function DraftInput({
  source,
  value,
  ...field
}: PriceTextInputProps & { readonly source: InlineEdit }) {
  // Typed text wins even when it is empty: if 80 is cleared, the draft is '' with isTyped true,
  // and the field shows '' instead of 80. Before the first key, and after finalize has dropped the
  // draft, the value from the parent stands.
  const draft = useInlineDraft(source)
  return <PriceTextInput {...field} value={draft?.isTyped ? draft.text : value} />
}

const styles = StyleSheet.create({
  field: { alignSelf: 'stretch' },
  warningBox: { borderColor: Colors.warning.main },
  warningText: { color: Colors.warning.main },
})
