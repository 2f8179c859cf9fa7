/*
 * Draws the header button for the sync: an icon, a caption and a spoken label that tells more than
 * the icon does. The sync status picks the icon and the colour, while the connection and unsent
 * work reach only the label and, after a failure, the advice. A press requests a sync, during
 * which the button is disabled and its icon turns.
 */
import { useEffect } from 'react'
import { View } from 'react-native'
import Animated, {
  cancelAnimation,
  Easing,
  useAnimatedStyle,
  useSharedValue,
  withRepeat,
  withTiming,
} from 'react-native-reanimated'
import { showAlert } from '../../platform/alert'
import { useIsDeviceOffline } from '../../services/offline/useIsDeviceOffline'
import { localizeSyncErrorMessage } from '../../services/sync/requests/syncErrorMessage'
import { useSyncActions, useSyncStatus } from '../../services/sync/requests/syncStore'
import { useHasUnsentWork } from '../../services/sync/requests/useHasUnsentWork'
import { AppText } from '../../ui/AppText'
import { TouchArea } from '../../ui/containers/TouchArea'
import { AppIcon } from '../../ui/icons/AppIcon'
import { Colors } from '../../ui/tokens'
import { HOME_HEADER_HIT_SLOP } from './HomeHeaderButton'
import { homeHeaderStyles } from './homeStyles'
import { describeSyncState } from './syncState'

const OFFLINE_ADVICE = '现在没有网络，可以照常开单。连上网络后会自动同步。'

/** Shows whether the shop's devices agree, and brings them together at a press. */
export function SyncStatusButton() {
  const status = useSyncStatus()
  const { requestSync } = useSyncActions()
  const isOffline = useIsDeviceOffline()
  const hasUnsentWork = useHasUnsentWork()
  const { isSyncing, lastError } = status
  // Only `undefined` means that there is no error; any string, even an empty one, turns the button
  // to the danger colour.
  const color = lastError === undefined ? Colors.primary.main : Colors.danger

  // Turns a failed request into an alert, so that the caller can drop the promise with `void`.
  // `isOffline` is the value from the render that was pressed, and offline the advice takes the
  // place of the error's own message.
  const synchronize = () =>
    requestSync('manual').catch((error: unknown) =>
      showAlert({
        title: '同步失败',
        message: isOffline ? OFFLINE_ADVICE : localizeSyncErrorMessage(error),
      }),
    )

  return (
    <TouchArea
      accessibilityLabel={`云同步，${describeSyncState({ isOffline, hasUnsentWork, ...status })}`}
      aria-busy={isSyncing}
      disabled={isSyncing}
      hitSlop={HOME_HEADER_HIT_SLOP}
      onPress={() => void synchronize()}
      style={[homeHeaderStyles.action, isSyncing && { opacity: 0.4 }]}
    >
      <View style={homeHeaderStyles.actionIcon}>
        {isSyncing ? (
          <SpinningIcon />
        ) : (
          <AppIcon name={lastError === undefined ? 'Cloud' : 'Alert'} size={20} color={color} />
        )}
      </View>
      <AppText compact role="meta" style={{ color }}>
        云同步
      </AppText>
    </TouchArea>
  )
}

/**
 * Mounted only while a sync runs, so each sync starts the turn from 0.
 */
function SpinningIcon() {
  const turn = useSharedValue(0)
  useEffect(() => {
    // -1 repeats without end. Each round starts again at 0, which looks the same as 1 because 360
    // degrees equal 0; linear easing keeps the speed even across that seam.
    turn.set(withRepeat(withTiming(1, { duration: 1000, easing: Easing.linear }), -1))
    // An endless animation doesn't stop by itself, so unmounting has to cancel it.
    return () => cancelAnimation(turn)
  }, [turn])
  // Maps the share of a round to degrees: 0.25 gives 90deg.
  const turned = useAnimatedStyle(() => ({ transform: [{ rotate: `${turn.get() * 360}deg` }] }))
  return (
    <Animated.View style={turned}>
      <AppIcon name="Sync" size={20} color={Colors.primary.main} />
    </Animated.View>
  )
}
