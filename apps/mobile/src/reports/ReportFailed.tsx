import { StyleSheet, View } from 'react-native'
import { LoadFailedView } from '../ui/LoadFailedView'
import { Spacing } from '../ui/tokens'

/** In place of figures. A wrong one is worse than none. */
export function ReportFailed({ onRetry }: { readonly onRetry: () => void }) {
  return (
    <View style={styles.failed}>
      <LoadFailedView onRetry={onRetry} />
    </View>
  )
}

const styles = StyleSheet.create({
  failed: { minHeight: 180, paddingHorizontal: Spacing.xl, paddingVertical: Spacing.md },
})
