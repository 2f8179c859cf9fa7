/*
 * Shows the latest message of the toast store for a short time, then lets it fade. The store's
 * `triggerId` tells one notice from the next, even when both say the same. A notice is visible
 * while its id differs from the one that ended last, and a timer makes the two equal.
 */
import { useEffect, useState } from 'react'
import { StyleSheet } from 'react-native'
import Animated, { FadeInDown, FadeOutDown } from 'react-native-reanimated'
import { useGlobalTransientToastStore } from '../../services/toastStore'
import { AppText } from '../../ui/AppText'
import { Colors, Spacing } from '../../ui/tokens'
import { ToastLayer } from './ToastLayer'

/**
 * In milliseconds, counted from the render that brings the notice.
 */
const SHOWN_FOR = 3_000

/** A short notice over all that is open. */
export function GlobalTransientToast() {
  const { message, triggerId } = useGlobalTransientToastStore()
  // A notice of before this was mounted has had its time.
  const [endedId, setEndedId] = useState(triggerId)
  useEffect(() => {
    const timer = setTimeout(() => setEndedId(triggerId), SHOWN_FOR)
    // A new notice stops the timer of the one before and gets its full time: if the second comes
    // after 2 seconds, it stays until second 5.
    return () => clearTimeout(timer)
  }, [triggerId])
  // The layer stays mounted when the notice goes. The condition stands inside it, so that the exit
  // animation still has a parent to run in.
  return (
    <ToastLayer toastId={triggerId}>
      {message && triggerId !== endedId && (
        <Animated.View
          entering={FadeInDown.duration(180)}
          exiting={FadeOutDown.duration(120)}
          style={styles.toast}
        >
          <AppText role="body" style={styles.text}>
            {message}
          </AppText>
        </Animated.View>
      )}
    </ToastLayer>
  )
}

/**
 * `elevation` gives the shadow on Android, the `shadow` values give it on iOS.
 */
const styles = StyleSheet.create({
  toast: {
    maxWidth: '100%',
    paddingHorizontal: Spacing.lg,
    paddingVertical: 10,
    borderRadius: 20,
    backgroundColor: Colors.overlay.floatingDark,
    shadowColor: Colors.misc.shadow,
    shadowOffset: { width: 0, height: 2 },
    shadowOpacity: 0.18,
    shadowRadius: 4,
    elevation: 6,
  },
  text: { color: Colors.text.onPrimary, fontWeight: '500', textAlign: 'center' },
})
