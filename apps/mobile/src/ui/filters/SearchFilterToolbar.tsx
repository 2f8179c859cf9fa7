import type { ReactNode } from 'react'
import { type StyleProp, StyleSheet, View, type ViewStyle } from 'react-native'
import { Spacing } from '../tokens'

export interface SearchFilterToolbarProps {
  readonly search: ReactNode
  readonly filter?: ReactNode
  readonly trailing?: ReactNode
  readonly style?: StyleProp<ViewStyle>
}

/** The one row above or below a list: its search, its filters and what can be added to it. */
export function SearchFilterToolbar({ search, filter, trailing, style }: SearchFilterToolbarProps) {
  return (
    <View style={[styles.row, style]}>
      <View style={styles.search}>{search}</View>
      {filter}
      {trailing}
    </View>
  )
}

const styles = StyleSheet.create({
  row: { flexDirection: 'row', alignItems: 'center', gap: Spacing.sm },
  search: { flex: 1, minWidth: 0 },
})
