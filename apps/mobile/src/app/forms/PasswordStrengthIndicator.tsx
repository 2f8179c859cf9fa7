import { StyleSheet, View } from 'react-native'
import { AppText } from '../../ui/AppText'
import { Colors, Spacing } from '../../ui/tokens'
import { calculatePasswordStrength } from './passwordStrength'

const LOOKS = {
  weak: { label: '弱', color: Colors.error.main, width: '33%' },
  medium: { label: '中等', color: Colors.warning.main, width: '66%' },
  strong: { label: '强', color: Colors.success.main, width: '100%' },
} as const

export function PasswordStrengthIndicator({ password }: { readonly password: string }) {
  if (password === '') return null
  const { label, color, width } = LOOKS[calculatePasswordStrength(password)]
  return (
    <View style={styles.block}>
      <View style={styles.bar}>
        <View style={[styles.filled, { width, backgroundColor: color }]} />
      </View>
      <AppText role="label" style={{ color }}>
        密码强度：{label}
      </AppText>
    </View>
  )
}

const styles = StyleSheet.create({
  block: { gap: Spacing.sm, marginBottom: Spacing.md },
  bar: { height: 4, borderRadius: 2, overflow: 'hidden', backgroundColor: Colors.border.light },
  filled: { height: 4, borderRadius: 2 },
})
