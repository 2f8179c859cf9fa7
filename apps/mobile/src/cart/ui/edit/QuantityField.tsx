/*
 * Draws a quantity as a number input that also takes speech, with its unit behind it. It holds no
 * text of its own: quantityText comes in, and typing, focus and blur go out to the caller's
 * handlers. QuantityField adds the key that lets React replace the whole inner Field, which does
 * the drawing.
 */
import { QUANTITY_INTEGER } from '@corvane/shared/recognition'
import { type Ref, useRef } from 'react'
import { StyleSheet, View } from 'react-native'
import { AppText } from '../../../ui/AppText'
import { thumbSlop } from '../../../ui/containers/thumbSlop'
import { useIsStill } from '../../../ui/containers/useIsStill'
import {
  lineHeightOf,
  resolveLayoutHeight,
  SIZE_PANEL_LAYOUT_BASELINES,
} from '../../../ui/density/tables'
import { useSizePanelLayoutTokens, useTypeRoleStyle } from '../../../ui/density/useDensityTokens'
import { FieldTouchArea } from '../../../ui/inputs/FieldTouchArea'
import {
  SmartVoiceInput,
  type SmartVoiceInputHandle,
  type SmartVoiceInputProps,
} from '../../../ui/inputs/SmartVoiceInput'
import { useEnterKey } from '../../../ui/inputs/useEnterKey'
import { Colors } from '../../../ui/tokens'
import { QTY_INPUT_MIN_WIDTH } from '../formula/layout'
import { unifiedStyles } from '../line/styles'
import { StillText } from './StillText'

type FieldHandlers = Pick<
  SmartVoiceInputProps,
  'onChangeText' | 'onFocus' | 'onBlur' | 'onPressBeforeFocus'
>

export interface QuantityFieldProps extends FieldHandlers {
  /** When a quantity was spoken, or the key that ends the field is pressed: that may leave no field. */
  readonly onSubmitEditing?: (() => void) | undefined
  /**
   * Shown just as it is, so the caller has to give half typed text back here. When it is empty the
   * placeholder shows.
   */
  readonly quantityText: string
  /**
   * Draws the frame of a focused field; it doesn't move the focus.
   */
  readonly isFocused: boolean
  readonly inputId: string
  /** Another number starts the field anew: what was half typed in it goes. */
  readonly stepRevision: number
  readonly voiceFeedbackLabel: string
  /**
   * Has an effect only above QTY_INPUT_MIN_WIDTH, and none when flexible is set.
   */
  readonly qtyInputWidth?: number | undefined
  /** Fills the room that its place has. */
  readonly flexible?: boolean | undefined
  readonly controlHeight?: number | undefined
  readonly fontSize?: number | undefined
  readonly placeholder?: string | undefined
  readonly quantityUnitSuffix?: string | undefined
  /** The box that has to stay above the keyboard. */
  readonly boxRef?: Ref<View> | undefined
  readonly testID?: string | undefined
}

/** A quantity that is typed where it stands, for an editor that the caller holds. */
export function QuantityField(props: QuantityFieldProps) {
  // For the inputId 'a' and revision 3 the key is 'a:3'. A step to revision 4 makes it 'a:4', so
  // React drops the old input with its inner state and mounts one that starts from quantityText.
  return <Field {...props} key={`${props.inputId}:${props.stepRevision}`} />
}

function Field({
  quantityText,
  isFocused,
  inputId,
  voiceFeedbackLabel,
  qtyInputWidth = QTY_INPUT_MIN_WIDTH,
  flexible = false,
  controlHeight,
  fontSize: givenSize,
  placeholder = '0',
  quantityUnitSuffix = '',
  boxRef,
  testID,
  onChangeText,
  onFocus,
  onBlur,
  onSubmitEditing,
  onPressBeforeFocus,
}: QuantityFieldProps) {
  const field = useRef<SmartVoiceInputHandle>(null)
  // Read even when a size is given, since a hook can't be called on a condition.
  const numericSize = useTypeRoleStyle('numeric').fontSize
  const fontSize = givenSize ?? numericSize
  // A unit of nothing but spaces counts as none; otherwise an empty text would still take up its
  // margin.
  const unit = quantityUnitSuffix.trim()
  const { qtyControlHeight } = useSizePanelLayoutTokens()
  const height =
    controlHeight ??
    resolveLayoutHeight(qtyControlHeight, SIZE_PANEL_LAYOUT_BASELINES.qtyControlHeight)
  const width = Math.max(QTY_INPUT_MIN_WIDTH, qtyInputWidth)
  const isStill = useIsStill()
  const enterKey = useEnterKey(onSubmitEditing)
  // The still text and the input share it, so the figure doesn't jump when one replaces the other.
  const textStyle = [unifiedStyles.qtyInput, { fontSize, lineHeight: lineHeightOf(fontSize) }]
  // collapsable is off so that Android keeps a native view for boxRef. The unit stands outside the
  // choice between still text and input and is drawn with either.
  return (
    <View
      ref={boxRef}
      collapsable={false}
      style={[
        unifiedStyles.qtyValueBox,
        { height },
        flexible ? styles.flexibleBox : { width },
        isFocused && unifiedStyles.qtyControlFocused,
      ]}
    >
      {isStill ? (
        <StillText style={textStyle}>{quantityText || placeholder}</StillText>
      ) : (
        <>
          <FieldTouchArea
            onPress={() => field.current?.focus()}
            reach={thumbSlop(height).top + 2}
          />
          <SmartVoiceInput
            ref={field}
            mode="unstyled"
            fillContainer
            showIcon={false}
            inputId={inputId}
            voicePurposeId={QUANTITY_INTEGER}
            voiceFeedbackLabel={voiceFeedbackLabel}
            keyboardType="numeric"
            selectTextOnFocus
            placeholder={placeholder}
            placeholderTextColor={Colors.text.disabled}
            value={quantityText}
            onChangeText={onChangeText}
            onInputSourceChange={(source) => {
              // A spoken quantity ends the field as the enter key does. onSubmitEditing carries no
              // text, so the caller must already have it from onChangeText.
              if (source === 'voice') onSubmitEditing?.()
            }}
            onFocus={onFocus}
            onBlur={onBlur}
            {...enterKey}
            onPressBeforeFocus={onPressBeforeFocus}
            testID={testID}
            containerStyle={styles.field}
            inputStyle={textStyle}
          />
        </>
      )}
      {unit !== '' && (
        <AppText role="numeric" style={[styles.unit, { fontSize }]}>
          {unit}
        </AppText>
      )}
    </View>
  )
}

/**
 * flexibleBox is used in place of the computed width. It takes the room left in the row and stops
 * shrinking at 36.
 */
const styles = StyleSheet.create({
  flexibleBox: { flex: 1, minWidth: 36 },
  field: { alignSelf: 'stretch' },
  unit: { marginRight: 4, color: Colors.text.tertiary, fontWeight: '600' },
})
