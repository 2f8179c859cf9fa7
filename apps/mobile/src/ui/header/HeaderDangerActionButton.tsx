import { type StyleProp, StyleSheet, type ViewStyle } from 'react-native'
import { AppText } from '../AppText'
import { TouchArea } from '../containers/TouchArea'
import { AppIcon } from '../icons/AppIcon'
import { Colors, Radius, Spacing } from '../tokens'

export interface HeaderDangerActionButtonProps {
  readonly onPress: () => void
  readonly icon?: string | undefined
  readonly label?: string | undefined
  readonly style?: StyleProp<ViewStyle>
  readonly testID?: string | undefined
  readonly accessibilityLabel?: string | undefined
}

/** Voids or deletes the record that the screen shows. */
export function HeaderDangerActionButton({
  icon = 'Ban',
  label = isDeletion(icon) ? '删除' : '作废',
  accessibilityLabel = label,
  style,
  ...button
}: HeaderDangerActionButtonProps) {
  return (
    <TouchArea
      {...button}
      accessibilityLabel={accessibilityLabel}
      hitSlop={HIT_SLOP}
      style={[styles.pill, style]}
    >
      <AppIcon name={icon} size={16} color={Colors.danger} />
      <AppText role="label" numberOfLines={1} style={styles.label}>
        {label}
      </AppText>
    </TouchArea>
  )
}

function isDeletion(icon: string): boolean {
  return ['trash', 'delete'].includes(icon.toLowerCase())
}

const HIT_SLOP = { top: 8, bottom: 8, left: 8, right: 8 } as const

const styles = StyleSheet.create({
  pill: {
    flexDirection: 'row',
    alignItems: 'center',
    gap: Spacing.xs,
    marginRight: Spacing.sm,
    paddingVertical: 6,
    paddingHorizontal: Spacing.md,
    borderRadius: Radius.round,
    backgroundColor: `${Colors.danger}10`,
  },
  label: { color: Colors.danger, fontWeight: '600' },
})
