import { Pressable, ScrollView, StyleSheet } from 'react-native'
import { AppText } from '../AppText'
import { useChromeSize } from '../density/useDensityTokens'
import { Colors, Radius, Spacing } from '../tokens'
import { type CategoryChoice, categoriesWithAll } from './categories'

export interface CategoryFilterBarProps extends CategoryChoice {
  readonly testID?: string | undefined
}

/** Categories in one row, on wide screens. A mouse reaches the last ones by the scroll bar. */
export function CategoryFilterBar({
  selectedId,
  onSelect,
  testID,
  ...choice
}: CategoryFilterBarProps) {
  const minHeight = useChromeSize(44)
  return (
    <ScrollView
      horizontal
      role="tablist"
      testID={testID}
      style={styles.bar}
      contentContainerStyle={styles.content}
    >
      {categoriesWithAll(choice).map(({ id, label, count }) => (
        <Pressable
          key={id}
          accessibilityRole="tab"
          aria-selected={id === selectedId}
          onPress={() => onSelect(id)}
          style={({ pressed }) => [
            styles.category,
            { minHeight },
            id === selectedId && styles.selected,
            pressed && styles.pressed,
          ]}
        >
          <AppText
            role="body"
            numberOfLines={1}
            style={[styles.label, id === selectedId && styles.selectedLabel]}
          >
            {label}
            {count !== undefined && (
              <AppText
                role="meta"
                style={[styles.count, id === selectedId && styles.selectedLabel]}
              >{` ${count}`}</AppText>
            )}
          </AppText>
        </Pressable>
      ))}
    </ScrollView>
  )
}

const styles = StyleSheet.create({
  bar: { flexGrow: 0, backgroundColor: Colors.background.primary },
  content: { gap: Spacing.xs, paddingHorizontal: Spacing.lg, paddingVertical: Spacing.sm },
  category: {
    alignItems: 'center',
    justifyContent: 'center',
    paddingHorizontal: Spacing.lg,
    borderRadius: Radius.item,
  },
  selected: { backgroundColor: Colors.primary.light },
  pressed: { opacity: 0.7 },
  label: { color: Colors.text.secondary },
  count: { color: Colors.text.tertiary },
  selectedLabel: { color: Colors.primary.main, fontWeight: '600' },
})
