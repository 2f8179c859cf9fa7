import { StyleSheet, View } from 'react-native'
import { AppText } from '../AppText'
import { useTypeRoleStyle } from '../density/useDensityTokens'
import { Colors, Spacing } from '../tokens'

/** The name of a filled field, in a gap of its outline. */
export function FloatingLabel({ children }: { readonly children: string }) {
  const { lineHeight } = useTypeRoleStyle('meta')
  return (
    <View aria-hidden style={[styles.gap, { top: -lineHeight / 2 }]}>
      <AppText role="meta" style={styles.text}>
        {children}
      </AppText>
    </View>
  )
}

const styles = StyleSheet.create({
  gap: {
    position: 'absolute',
    left: Spacing.sm,
    paddingHorizontal: Spacing.xs,
    backgroundColor: Colors.background.primary,
    pointerEvents: 'none',
  },
  text: { color: Colors.text.secondary },
})
