/*
 * Draws a wrapping row of chips from which one value or several can be chosen. The parent holds
 * the choice: a press only calls `onChange`, and a chip looks chosen once the new value comes back
 * as a prop. `multiple` settles three things together: the types of `value` and `onChange`, the
 * roles that the row and its chips announce, and whether a press hands over one value or a new
 * list.
 */
import { Pressable, StyleSheet, View } from 'react-native'
import { AppText } from '../AppText'
import { TouchMargin } from '../containers/TouchMargin'
import { thumbSlop } from '../containers/thumbSlop'
import { useSettingsChromeMetrics } from '../density/useDensityTokens'
import { Colors, Radius, Spacing } from '../tokens'

export interface PillChipOption<Value extends string> {
  /**
   * Also the React key of its chip, so no two options may share a value.
   */
  readonly value: Value
  readonly label: string
  readonly disabled?: boolean | undefined
}

interface PillChipsLook<Value extends string> {
  readonly options: readonly PillChipOption<Value>[]
  /** Smaller, for labels with a number in them. */
  readonly compact?: boolean | undefined
}

export type PillChipsProps<Value extends string> = PillChipsLook<Value> &
  (
    | {
        readonly multiple?: false | undefined
        readonly value: Value | undefined
        /** Also for the chip that is chosen already. */
        readonly onChange: (value: Value) => void
      }
    | {
        readonly multiple: true
        readonly value: readonly Value[]
        /**
         * Gets the whole new list, not just the value that was pressed.
         */
        readonly onChange: (values: readonly Value[]) => void
      }
  )

/** A few values to choose from, all in sight: one of them, or any number. */
export function PillChips<Value extends string>({
  options,
  compact = false,
  ...choice
}: PillChipsProps<Value>) {
  // Both modes become a list, so one `includes` serves them. With nothing chosen it is
  // [undefined], which equals no option, since options are strings.
  const chosen = choice.multiple ? choice.value : [choice.value]
  const press = (value: Value) => {
    if (choice.multiple) choice.onChange(toggle(choice.value, value))
    else choice.onChange(value)
  }
  return (
    <View
      role={choice.multiple ? 'group' : 'radiogroup'}
      style={[styles.row, compact && styles.compactRow]}
    >
      {options.map(({ value, ...option }) => (
        <Chip
          key={value}
          {...option}
          role={choice.multiple ? 'checkbox' : 'radio'}
          isChosen={chosen.includes(value)}
          compact={compact}
          onPress={() => press(value)}
        />
      ))}
    </View>
  )
}

/** An empty value stands for none and goes with the first real one. */
function toggle<Value extends string>(values: readonly Value[], value: Value): readonly Value[] {
  // A second press takes the value out: 'a' pressed in ['a', 'b'] leaves ['b']. The last one can
  // go too, which leaves an empty list.
  if (values.includes(value)) return values.filter((other) => other !== value)
  // A new value goes to the end, so the list follows the order of the presses and not that of the
  // options: 'a' pressed in ['b'] gives ['b', 'a'], and in [''] it gives ['a'].
  return [...values.filter((other) => other !== ''), value]
}

interface ChipProps {
  readonly label: string
  readonly role: 'checkbox' | 'radio'
  readonly isChosen: boolean
  readonly compact: boolean
  readonly disabled?: boolean | undefined
  readonly onPress: () => void
}

function Chip({ label, role, isChosen, compact, disabled = false, onPress }: ChipProps) {
  const { pillChipHeight, pillChipCompactHeight } = useSettingsChromeMetrics()
  const minHeight = compact ? pillChipCompactHeight : pillChipHeight
  // Reckoned from the minimum height: 32 would give (44 - 32) / 2 = 6 points above and below.
  // There is no margin at the sides, where the next chip stands.
  const hitSlop = { ...thumbSlop(minHeight), left: 0, right: 0 }
  return (
    <Pressable
      role={role}
      aria-checked={isChosen}
      disabled={disabled}
      hitSlop={hitSlop}
      onPress={onPress}
      style={({ pressed }) => [
        styles.chip,
        compact ? styles.compactChip : styles.roomyChip,
        { minHeight },
        isChosen && styles.chosen,
        disabled && styles.disabled,
        pressed && styles.pressed,
      ]}
    >
      <TouchMargin hitSlop={hitSlop} />
      <AppText role="label" style={[styles.label, isChosen && styles.chosenLabel]}>
        {label}
      </AppText>
    </Pressable>
  )
}

/**
 * Later styles win: `chosen` replaces border and background of `chip`, and `compactRow` only the
 * gap of `row`. A roomy chip is at least 72 wide however short its label; a compact one has no
 * such limit.
 */
const styles = StyleSheet.create({
  row: { flexDirection: 'row', flexWrap: 'wrap', gap: Spacing.sm },
  compactRow: { gap: 6 },
  chip: {
    alignItems: 'center',
    justifyContent: 'center',
    // Keeps its shape on a grey panel.
    borderWidth: 1,
    borderColor: Colors.border.light,
    borderRadius: Radius.round,
    backgroundColor: Colors.background.tertiary,
  },
  roomyChip: { minWidth: 72, paddingHorizontal: Spacing.md },
  compactChip: { paddingHorizontal: Spacing.sm },
  chosen: { borderColor: Colors.primary.main, backgroundColor: Colors.primary.main },
  disabled: { opacity: 0.5 },
  pressed: { opacity: 0.8 },
  label: { color: Colors.text.secondary, textAlign: 'center' },
  chosenLabel: { color: Colors.text.onPrimary, fontWeight: '700' },
})
