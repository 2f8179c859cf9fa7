import { ActivityIndicator, StyleSheet, View } from 'react-native'
import { AppText } from './AppText'
import { Colors, Spacing } from './tokens'

export interface LoadingViewProps {
  /** Only where the wait may be long. */
  readonly text?: string | undefined
  readonly testID?: string | undefined
}

/** Fills its place while there is nothing else to show. */
export function LoadingView({ text, testID }: LoadingViewProps) {
  return (
    <View testID={testID} style={styles.page}>
      <ActivityIndicator size="large" color={Colors.primary.main} aria-label="加载中" />
      {text && (
        <AppText role="body" style={styles.text}>
          {text}
        </AppText>
      )}
    </View>
  )
}

const styles = StyleSheet.create({
  page: {
    flex: 1,
    alignItems: 'center',
    justifyContent: 'center',
    gap: Spacing.lg,
    backgroundColor: Colors.background.tertiary,
  },
  text: { color: Colors.text.secondary },
})
