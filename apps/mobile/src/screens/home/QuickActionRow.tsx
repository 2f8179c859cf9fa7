import { StyleSheet, View } from 'react-native'
import { AppText } from '../../ui/AppText'
import { PlatformPressable } from '../../ui/containers/PlatformPressable'
import { AppIcon } from '../../ui/icons/AppIcon'
import { Colors, Radius, Spacing } from '../../ui/tokens'

export interface QuickActionItem {
  readonly id: string
  readonly title: string
  readonly icon: string
  /** "#RRGGBB": its tints are made by adding an alpha. */
  readonly color: string
  readonly onPress: () => void
}

export function QuickActionRow({ items }: { readonly items: readonly QuickActionItem[] }) {
  return (
    <View style={styles.row}>
      {items.map((item) => (
        <QuickActionButton key={item.id} {...item} />
      ))}
    </View>
  )
}

function QuickActionButton({ title, icon, color, onPress }: QuickActionItem) {
  return (
    <PlatformPressable
      accessibilityRole="button"
      accessibilityLabel={title}
      rippleColor={`${color}20`}
      onPress={onPress}
      style={styles.button}
    >
      <View style={[styles.tile, { backgroundColor: `${color}18` }]}>
        <AppIcon name={icon} size={20} color={color} />
      </View>
      <AppText role="label" numberOfLines={1} style={styles.title}>
        {title}
      </AppText>
    </PlatformPressable>
  )
}

const styles = StyleSheet.create({
  row: { flexDirection: 'row', justifyContent: 'space-evenly' },
  button: { flex: 1, alignItems: 'center', gap: Spacing.xs, paddingVertical: Spacing.xs },
  tile: {
    width: 40,
    height: 40,
    alignItems: 'center',
    justifyContent: 'center',
    borderRadius: Radius.card,
  },
  title: { color: Colors.text.secondary, fontWeight: '500', textAlign: 'center' },
})
