import { StyleSheet } from 'react-native'
import { useIsDeviceOffline } from '../services/offline/useIsDeviceOffline'
import { AppText } from './AppText'
import { PlatformPressable } from './containers/PlatformPressable'
import { AppIcon } from './icons/AppIcon'
import { sameControl } from './taps/strayTaps'
import { Colors, Spacing } from './tokens'

export interface LoadFailedViewProps {
  readonly onRetry: () => void
  /** It comes from the server: without a network another try is useless. */
  readonly needsNetwork?: boolean | undefined
  readonly testID?: string | undefined
}

/** In place of what could not be read, which must not look as if there were nothing. */
export function LoadFailedView({ onRetry, needsNetwork = false, testID }: LoadFailedViewProps) {
  const isOffline = useIsDeviceOffline() && needsNetwork
  return (
    <PlatformPressable
      nativeID={sameControl('retry')}
      testID={testID}
      onPress={onRetry}
      style={styles.page}
    >
      <AppIcon name="Sync" color={Colors.primary.main} />
      <AppText role="body" accessibilityLiveRegion="polite" style={styles.text}>
        {isOffline ? '当前离线，联网后点击重试' : '加载失败，点击重试'}
      </AppText>
    </PlatformPressable>
  )
}

const styles = StyleSheet.create({
  page: {
    flex: 1,
    minHeight: 44,
    alignItems: 'center',
    justifyContent: 'center',
    gap: Spacing.sm,
    padding: Spacing.lg,
  },
  text: { color: Colors.text.secondary, textAlign: 'center' },
})
