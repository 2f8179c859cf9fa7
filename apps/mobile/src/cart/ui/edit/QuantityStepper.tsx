/*
 * Puts a quantity between a minus and a plus button, or shows it as plain text when it is
 * read-only. The stepper does no arithmetic: the buttons call onDecrement and onIncrement, and the
 * new figure comes back from the caller as quantityText. A touch on a button first closes the
 * keyboard and calls onPrepareStep; the step follows with the press.
 */
import { memo } from 'react'
import { Keyboard, StyleSheet, View } from 'react-native'
import { AppText } from '../../../ui/AppText'
import { TouchArea } from '../../../ui/containers/TouchArea'
import { thumbSlop } from '../../../ui/containers/thumbSlop'
import { qtyStepButtonBoxStyle } from '../../../ui/density/tables'
import { useQtyStepButtonChrome, useTypeRoleStyle } from '../../../ui/density/useDensityTokens'
import { AppIcon } from '../../../ui/icons/AppIcon'
import { Colors } from '../../../ui/tokens'
import { unifiedStyles } from '../line/styles'
import { SIZE_PANEL_QTY_STEPPER_GAP } from '../matrix/sizePanelModel'
import { QuantityField, type QuantityFieldProps } from './QuantityField'

export interface CartQuantityStepperProps extends QuantityFieldProps {
  readonly readOnly?: boolean | undefined
  /**
   * Bars the minus button alone; the plus has no such limit here.
   */
  readonly canDecrement: boolean
  readonly decrementAccessibilityLabel?: string | undefined
  readonly incrementAccessibilityLabel?: string | undefined
  readonly onDecrement: () => void
  readonly onIncrement: () => void
  /** When a button is touched, before it steps. */
  readonly onPrepareStep?: (() => void) | undefined
}

/** − quantity + */
export function CartQuantityStepper(props: CartQuantityStepperProps) {
  const { quantityText, readOnly = false, flexible = false, onPrepareStep, testID } = props
  const numericSize = useTypeRoleStyle('numeric').fontSize
  // No hook may be called below this return, so the numeric size is read above it.
  if (readOnly) {
    return (
      <AppText
        role="numeric"
        numberOfLines={1}
        testID={testID}
        style={[unifiedStyles.priceText, { fontSize: props.fontSize ?? numericSize }]}
      >
        {quantityText + (props.quantityUnitSuffix?.trim() ?? '')}
      </AppText>
    )
  }
  // In a table its neighbours are close, and the thumb finds the buttons between them and the field.
  const step = { onPrepareStep, reachesLeft: false, room: flexible ? ROOM_IN_TABLE : FIELD_EDGE }
  // In a table the row has no gap; two spacers of 12, which can shrink to 4, take its place. The
  // minus button sets reachesLeft after the spread, which overrides the false in step.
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
      {flexible && <View style={styles.room} />}
      <QuantityField {...props} />
      {flexible && <View style={styles.room} />}
      <StepButton
        {...step}
        icon="Add"
        label={props.incrementAccessibilityLabel ?? '增加数量'}
        onPress={props.onIncrement}
      />
    </View>
  )
}

/**
 * A button's reach towards the field ends 3 short of the gap's far side, so the touches next to
 * the field stay with it.
 */
const FIELD_EDGE = SIZE_PANEL_QTY_STEPPER_GAP - 3
/**
 * Sets both the width the spacers start from and the reach of the buttons towards the field.
 */
const ROOM_IN_TABLE = 12

/**
 * memo skips a draw only while each prop is the same, so it helps callers whose handlers keep
 * their identity. The step object is new each time, but it is spread, and its values are what is
 * compared.
 */
const StepButton = memo(function StepButton(props: {
  readonly icon: 'Add' | 'Remove'
  readonly label: string
  readonly disabled?: boolean
  readonly reachesLeft: boolean
  /** Between it and the field, whose touches are its own. */
  readonly room: number
  readonly onPrepareStep: (() => void) | undefined
  readonly onPress: () => void
}) {
  const { icon, label, disabled = false, reachesLeft, room, onPrepareStep, onPress } = props
  const { size, iconSize } = useQtyStepButtonChrome()
  const { top, bottom, left: half } = thumbSlop(size, size)
  // The reach across stays 2 * half in all, and what the inner side has no room for goes to the
  // outer. With a half of 10 and a room of 12, inner is min(20, 12) = 12 and outer is 8; with a
  // room of 5 they are 5 and 15. Outer is left for the minus and right for the plus.
  const inner = Math.min(2 * half, room)
  const outer = 2 * half - inner
  const [left, right] = reachesLeft ? [outer, inner] : [inner, outer]
  return (
    <TouchArea
      accessibilityLabel={label}
      disabled={disabled}
      hitSlop={{ top, bottom, left, right }}
      onPressIn={() => {
        // Runs on touch, ahead of onPress, so the caller can settle a half typed quantity before
        // the step is taken from it.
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
})

const styles = StyleSheet.create({
  row: { flexDirection: 'row', alignItems: 'center', gap: SIZE_PANEL_QTY_STEPPER_GAP },
  flexible: { flex: 1, minWidth: 0, gap: 0 },
  room: { flexShrink: 1, flexBasis: ROOM_IN_TABLE, minWidth: 4 },
  button: { flexShrink: 0, alignItems: 'center', justifyContent: 'center' },
  enabledButton: { backgroundColor: Colors.primary.main },
  disabledButton: { backgroundColor: Colors.background.secondary },
})
