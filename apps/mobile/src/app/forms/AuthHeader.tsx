import { StyleSheet, View } from 'react-native'
import { AppText } from '../../ui/AppText'
import { heading } from '../../ui/heading'
import { Colors, Spacing } from '../../ui/tokens'

interface AuthHeaderProps {
  readonly title: string
  readonly subtitle?: string | undefined
}

export function AuthHeader({ title, subtitle }: AuthHeaderProps) {
  return (
    <View style={styles.block}>
      <AppText role="display" {...heading(1)} style={styles.title}>
        {title}
      </AppText>
      {subtitle && (
        <AppText role="body" style={styles.subtitle}>
          {subtitle}
        </AppText>
      )}
    </View>
  )
}

const styles = StyleSheet.create({
  block: { gap: Spacing.sm, marginBottom: Spacing.xxl },
  title: { fontWeight: 'bold', color: Colors.text.primary },
  subtitle: { color: Colors.text.secondary, opacity: 0.7 },
})
