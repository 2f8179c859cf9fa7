import { Pressable, StyleSheet, View } from 'react-native'
import { AppText } from '../../ui/AppText'
import { AppIcon } from '../../ui/icons/AppIcon'
import { Colors, Spacing } from '../../ui/tokens'

interface FoundPrinterRowProps {
  readonly name: string
  readonly detail?: string | undefined
  /** It is the printer in use. */
  readonly selected: boolean
  readonly disabled?: boolean | undefined
  readonly onPress: () => void
}

export function FoundPrinterRow({
  name,
  detail,
  selected,
  disabled = false,
  onPress,
}: FoundPrinterRowProps) {
  return (
    <Pressable
      role="button"
      aria-label={selected ? `${name}，正在使用` : name}
      disabled={disabled}
      onPress={onPress}
      style={({ pressed }) => [styles.row, (pressed || disabled) && styles.faded]}
    >
      <AppIcon name="Printer" size={20} color={Colors.text.secondary} />
      <View style={styles.words}>
        <AppText role="body" numberOfLines={1}>
          {name}
        </AppText>
        {detail && (
          <AppText role="label" numberOfLines={1} style={styles.detail}>
            {detail}
          </AppText>
        )}
      </View>
      <AppIcon
        name={selected ? 'CheckSingle' : 'ChevronRight'}
        size={18}
        color={selected ? Colors.primary.main : Colors.text.tertiary}
      />
    </Pressable>
  )
}

const styles = StyleSheet.create({
  row: { minHeight: 48, flexDirection: 'row', alignItems: 'center', gap: Spacing.md },
  faded: { opacity: 0.5 },
  words: { flex: 1, minWidth: 0 },
  detail: { color: Colors.text.secondary },
})
