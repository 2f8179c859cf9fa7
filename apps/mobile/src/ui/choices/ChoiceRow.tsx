import { Pressable, StyleSheet, View } from 'react-native'
import { AppText } from '../AppText'
import { useChromeSize } from '../density/useDensityTokens'
import { AppIcon } from '../icons/AppIcon'
import { FieldNote } from '../inputs/FieldNote'
import { Colors, Spacing } from '../tokens'

export interface ChoiceRowProps {
  readonly label: string
  /** Empty: the placeholder stands in its place. */
  readonly value: string
  readonly placeholder?: string | undefined
  readonly detail?: string | undefined
  readonly error?: string | undefined
  readonly disabled?: boolean | undefined
  readonly onPress: () => void
}

/** One thing of a form that is chosen elsewhere: on a screen of its own, or in a dialog. */
export function ChoiceRow({
  label,
  value,
  placeholder = '',
  detail,
  error,
  disabled = false,
  onPress,
}: ChoiceRowProps) {
  const minHeight = useChromeSize(48)
  return (
    <Pressable
      role="button"
      aria-label={`${label} ${value || placeholder}`}
      disabled={disabled}
      onPress={onPress}
      style={({ pressed }) => [
        styles.row,
        { minHeight },
        pressed && styles.pressed,
        disabled && styles.disabled,
      ]}
    >
      <AppText role="body" style={styles.label}>
        {label}
      </AppText>
      <View style={styles.words}>
        <AppText role="body" numberOfLines={1} style={value ? styles.value : styles.placeholder}>
          {value || placeholder}
        </AppText>
        {detail && (
          <AppText role="label" numberOfLines={1} style={styles.detail}>
            {detail}
          </AppText>
        )}
        <FieldNote isError>{error}</FieldNote>
      </View>
      <AppIcon name="ChevronRight" size={18} color={Colors.text.tertiary} />
    </Pressable>
  )
}

const styles = StyleSheet.create({
  row: { flexDirection: 'row', alignItems: 'center', gap: Spacing.md },
  pressed: { opacity: 0.7 },
  disabled: { opacity: 0.5 },
  label: { color: Colors.text.secondary },
  words: { flex: 1, minWidth: 0, alignItems: 'flex-end' },
  value: { fontWeight: '600' },
  placeholder: { color: Colors.text.tertiary },
  detail: { color: Colors.text.secondary },
})
