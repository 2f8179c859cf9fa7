import type { ReactNode } from 'react'
import { type StyleProp, StyleSheet, View, type ViewStyle } from 'react-native'
import { Spacing } from '../tokens'

export interface HeaderActionRowProps {
  readonly children: ReactNode
  readonly style?: StyleProp<ViewStyle>
}

export function HeaderActionRow({ children, style }: HeaderActionRowProps) {
  return <View style={[styles.row, style]}>{children}</View>
}

const styles = StyleSheet.create({
  row: {
    flexDirection: 'row',
    alignItems: 'center',
    gap: Spacing.sm,
    marginRight: Spacing.xs,
  },
})
