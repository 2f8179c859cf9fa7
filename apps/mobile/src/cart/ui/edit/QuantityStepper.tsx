import { QUANTITY_INTEGER } from '@corvane/shared/recognition'
import { type Ref, useRef } from 'react'
import { Keyboard, StyleSheet, View } from 'react-native'
import { AppText } from '../../../ui/AppText'
import { TouchArea } from '../../../ui/containers/TouchArea'
import { thumbSlop } from '../../../ui/containers/thumbSlop'
import {
  lineHeightOf,
  qtyStepButtonBoxStyle,
  resolveLayoutHeight,
  SIZE_PANEL_LAYOUT_BASELINES,
} from '../../../ui/density/tables'
import {
  useQtyStepButtonChrome,
  useSizePanelLayoutTokens,
  useTypeRoleStyle,
} from '../../../ui/density/useDensityTokens'
import { AppIcon } from '../../../ui/icons/AppIcon'
import { FieldTouchArea } from '../../../ui/inputs/FieldTouchArea'
import {
  SmartVoiceInput,
  type SmartVoiceInputHandle,
  type SmartVoiceInputProps,
} from '../../../ui/inputs/SmartVoiceInput'
import { Colors } from '../../../ui/tokens'
import { QTY_INPUT_MIN_WIDTH } from '../formula/layout'
import { unifiedStyles } from '../line/styles'
import { SIZE_PANEL_QTY_STEPPER_GAP } from '../matrix/sizePanelModel'

type FieldHandlers = Pick<
  SmartVoiceInputProps,
  'onChangeText' | 'onFocus' | 'onBlur' | 'onSubmitEditing' | 'onPressBeforeFocus'
>

export interface CartQuantityStepperProps extends FieldHandlers {
  readonly quantityText: string
  readonly isFocused: boolean
  readonly readOnly?: boolean | undefined
  readonly canDecrement: boolean
  readonly inputId: string
  /** Another number starts the field anew: what was half typed in it goes. */
  readonly stepRevision: number
  readonly voiceFeedbackLabel: string
  readonly qtyInputWidth?: number | undefined
  /** Fills its place, and the field the room between the buttons. */
  readonly flexible?: boolean | undefined
  readonly controlHeight?: number | undefined
  readonly fontSize?: number | undefined
  readonly placeholder?: string | undefined
  readonly decrementAccessibilityLabel?: string | undefined
  readonly incrementAccessibilityLabel?: string | undefined
  readonly onDecrement: () => void
  readonly onIncrement: () => void
  /** When a button is touched, before it steps. */
  readonly onPrepareStep?: (() => void) | undefined
  readonly quantityUnitSuffix?: string | undefined
  /** The box that has to stay above the keyboard. */
  readonly boxRef?: Ref<View> | undefined
  readonly testID?: string | undefined
}

/** − quantity + */
export function CartQuantityStepper(props: CartQuantityStepperProps) {
  const { quantityText, readOnly = false, flexible = false, onPrepareStep, testID } = props
  const numericSize = useTypeRoleStyle('numeric').fontSize
  const { fontSize = numericSize } = props
  const unit = props.quantityUnitSuffix?.trim() ?? ''
  if (readOnly) {
    return (
      <AppText
        role="numeric"
        numberOfLines={1}
        testID={testID}
        style={[unifiedStyles.priceText, { fontSize }]}
      >
        {quantityText + unit}
      </AppText>
    )
  }
  const step = { onPrepareStep, reachesLeft: false }
  return (
    <View style={[styles.row, flexible && styles.flexible]}>
      <StepButton
        {...step}
        reachesLeft
        icon="Remove"
        label={props.decrementAccessibilityLabel ?? '减少数量'}
        disabled={!props.canDecrement}
        onPress={props.onDecrement}
      />
      <QuantityField
        {...props}
        key={`${props.inputId}:${props.stepRevision}`}
        fontSize={fontSize}
        unit={unit}
      />
      <StepButton
        {...step}
        icon="Add"
        label={props.incrementAccessibilityLabel ?? '增加数量'}
        onPress={props.onIncrement}
      />
    </View>
  )
}

function QuantityField({
  quantityText,
  isFocused,
  inputId,
  voiceFeedbackLabel,
  qtyInputWidth = QTY_INPUT_MIN_WIDTH,
  flexible = false,
  controlHeight,
  fontSize,
  placeholder = '0',
  unit,
  boxRef,
  testID,
  onChangeText,
  onFocus,
  onBlur,
  onSubmitEditing,
  onPressBeforeFocus,
}: CartQuantityStepperProps & { readonly fontSize: number; readonly unit: string }) {
  const field = useRef<SmartVoiceInputHandle>(null)
  const { qtyControlHeight } = useSizePanelLayoutTokens()
  const height =
    controlHeight ??
    resolveLayoutHeight(qtyControlHeight, SIZE_PANEL_LAYOUT_BASELINES.qtyControlHeight)
  const width = Math.max(QTY_INPUT_MIN_WIDTH, qtyInputWidth)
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
      <FieldTouchArea onPress={() => field.current?.focus()} reach={thumbSlop(height).top + 2} />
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
        onFocus={onFocus}
        onBlur={onBlur}
        onSubmitEditing={onSubmitEditing}
        onPressBeforeFocus={onPressBeforeFocus}
        testID={testID}
        containerStyle={styles.field}
        inputStyle={[unifiedStyles.qtyInput, { fontSize, lineHeight: lineHeightOf(fontSize) }]}
      />
      {unit !== '' && (
        <AppText role="numeric" style={[styles.unit, { fontSize }]}>
          {unit}
        </AppText>
      )}
    </View>
  )
}

function StepButton(props: {
  readonly icon: 'Add' | 'Remove'
  readonly label: string
  readonly disabled?: boolean
  readonly reachesLeft: boolean
  readonly onPrepareStep: (() => void) | undefined
  readonly onPress: () => void
}) {
  const { icon, label, disabled = false, reachesLeft, onPrepareStep, onPress } = props
  const { size, iconSize } = useQtyStepButtonChrome()
  const { top, bottom, left: half } = thumbSlop(size, size)
  // The touches on the field are the field's.
  const inner = Math.min(half, SIZE_PANEL_QTY_STEPPER_GAP - 3)
  const outer = 2 * half - inner
  const [left, right] = reachesLeft ? [outer, inner] : [inner, outer]
  return (
    <TouchArea
      accessibilityLabel={label}
      disabled={disabled}
      hitSlop={{ top, bottom, left, right }}
      onPressIn={() => {
        Keyboard.dismiss()
        onPrepareStep?.()
      }}
      onPress={onPress}
      style={[
        styles.button,
        qtyStepButtonBoxStyle(size),
        disabled ? styles.disabledButton : styles.enabledButton,
      ]}
    >
      <AppIcon
        name={icon}
        size={iconSize}
        color={disabled ? Colors.text.disabled : Colors.text.onPrimary}
      />
    </TouchArea>
  )
}

const styles = StyleSheet.create({
  row: { flexDirection: 'row', alignItems: 'center', gap: SIZE_PANEL_QTY_STEPPER_GAP },
  flexible: { flex: 1, minWidth: 0, gap: 4 },
  flexibleBox: { flex: 1, minWidth: QTY_INPUT_MIN_WIDTH },
  field: { alignSelf: 'stretch' },
  unit: { marginRight: 4, color: Colors.text.tertiary, fontWeight: '600' },
  button: { flexShrink: 0, alignItems: 'center', justifyContent: 'center' },
  enabledButton: { backgroundColor: Colors.primary.main },
  disabledButton: { backgroundColor: Colors.background.secondary },
})
