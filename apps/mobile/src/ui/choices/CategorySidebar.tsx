import { Pressable, ScrollView, StyleSheet, View } from 'react-native'
import { AppText } from '../AppText'
import type { TypeRole } from '../density/tables'
import { useChromeSize } from '../density/useDensityTokens'
import { Colors, Spacing } from '../tokens'
import { type CategoryChoice, categoriesWithAll } from './categories'

export interface CategorySidebarProps extends CategoryChoice {
  readonly labelRole?: TypeRole | undefined
  readonly testIDPrefix?: string | undefined
  readonly scrollTestID?: string | undefined
}

export const CATEGORY_SIDEBAR_WIDTH = 88

/** Categories beside their list, on phones. The chosen one is joined to it. */
export function CategorySidebar({
  selectedId,
  onSelect,
  labelRole = 'body',
  testIDPrefix,
  scrollTestID,
  ...choice
}: CategorySidebarProps) {
  const width = useChromeSize(CATEGORY_SIDEBAR_WIDTH)
  const minHeight = useChromeSize(48)
  return (
    <ScrollView
      role="tablist"
      showsVerticalScrollIndicator={false}
      testID={scrollTestID}
      style={[styles.sidebar, { width }]}
    >
      {categoriesWithAll(choice).map(({ id, label, count }) => {
        const isSelected = id === selectedId
        return (
          <Pressable
            key={id}
            accessibilityRole="tab"
            aria-selected={isSelected}
            onPress={() => onSelect(id)}
            testID={testIDPrefix && `${testIDPrefix}-${id}`}
            style={({ pressed }) => [
              styles.category,
              { minHeight },
              isSelected && styles.selected,
              pressed && styles.pressed,
            ]}
          >
            {isSelected && <View style={styles.mark} />}
            <AppText role={labelRole} style={[styles.label, isSelected && styles.selectedLabel]}>
              {label}
            </AppText>
            {count !== undefined && (
              <AppText role="meta" style={[styles.count, isSelected && styles.selectedCount]}>
                {count}
              </AppText>
            )}
          </Pressable>
        )
      })}
    </ScrollView>
  )
}

const styles = StyleSheet.create({
  sidebar: { flexGrow: 0, flexShrink: 0, backgroundColor: Colors.background.secondary },
  category: {
    alignItems: 'center',
    justifyContent: 'center',
    paddingHorizontal: Spacing.sm,
    paddingVertical: Spacing.sm,
  },
  selected: { backgroundColor: Colors.background.primary },
  pressed: { opacity: 0.7 },
  mark: {
    position: 'absolute',
    top: 12,
    bottom: 12,
    left: 0,
    width: 3,
    borderRadius: 2,
    backgroundColor: Colors.primary.main,
  },
  label: { color: Colors.text.secondary, textAlign: 'center' },
  selectedLabel: { color: Colors.primary.main, fontWeight: '600' },
  count: { color: Colors.text.tertiary },
  selectedCount: { color: Colors.primary.main },
})
