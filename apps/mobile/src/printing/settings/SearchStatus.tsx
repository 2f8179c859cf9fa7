import { ActivityIndicator, StyleSheet, View } from 'react-native'
import { AppText } from '../../ui/AppText'
import { Colors, Spacing } from '../../ui/tokens'

interface SearchStatusProps {
  readonly isSearching: boolean
  readonly error?: string | null | undefined
  /** Of a search that has ended without any. */
  readonly nothingFound?: string | undefined
}

/** How the search for printers stands. */
export function SearchStatus({ isSearching, error, nothingFound }: SearchStatusProps) {
  const text = isSearching ? '正在查找打印机…' : (error ?? nothingFound)
  if (!text) return null
  return (
    <View style={styles.row}>
      {isSearching && <ActivityIndicator size="small" color={Colors.primary.main} />}
      <AppText
        role="label"
        accessibilityLiveRegion="polite"
        style={[styles.text, !isSearching && error ? styles.error : undefined]}
      >
        {text}
      </AppText>
    </View>
  )
}

const styles = StyleSheet.create({
  row: { flexDirection: 'row', alignItems: 'center', gap: Spacing.sm, minHeight: 32 },
  text: { flex: 1, color: Colors.text.secondary },
  error: { color: Colors.error.main },
})
