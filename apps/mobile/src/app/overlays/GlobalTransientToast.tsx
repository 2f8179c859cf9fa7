import { useEffect, useState } from 'react'
import { StyleSheet } from 'react-native'
import Animated, { FadeInDown, FadeOutDown } from 'react-native-reanimated'
import { useSafeAreaInsets } from 'react-native-safe-area-context'
import { useStore } from 'zustand'
import { useGlobalTransientToastStore } from '../../services/toastStore'
import { AppText } from '../../ui/AppText'
import { APP_HEADER_HEIGHT } from '../../ui/header/CustomHeader'
import { Colors, Spacing } from '../../ui/tokens'
import { recorder } from '../../voice/recorder/recording'
import { ToastLayer } from './ToastLayer'

const SHOWN_FOR = 3_000
/** A question of the assistant may be long. */
const MS_PER_CHARACTER = 80
const MOST_LINES = 6

/** A short notice over all that is open, at the top: what it speaks of lies below, and so do questions and keyboards. */
export function GlobalTransientToast() {
  const { message, triggerId } = useGlobalTransientToastStore()
  const { top } = useSafeAreaInsets()
  const isListening = useStore(recorder.view, ({ bannerPhase }) => bannerPhase !== 'idle')
  // A question is still read while it is answered: the banner has the place above it.
  const marginTop = top + Spacing.sm + (isListening ? APP_HEADER_HEIGHT : 0)
  // A notice of before this was mounted has had its time.
  const [endedId, setEndedId] = useState(triggerId)
  useEffect(() => {
    const readFor = MS_PER_CHARACTER * (message?.length ?? 0)
    const timer = setTimeout(() => setEndedId(triggerId), Math.max(SHOWN_FOR, readFor))
    return () => clearTimeout(timer)
  }, [triggerId, message])
  return (
    <ToastLayer toastId={triggerId}>
      {message && triggerId !== endedId && (
        <Animated.View
          entering={FadeInDown.duration(180)}
          exiting={FadeOutDown.duration(120)}
          style={[styles.toast, { marginTop }]}
        >
          <AppText role="body" numberOfLines={MOST_LINES} style={styles.text}>
            {message}
          </AppText>
        </Animated.View>
      )}
    </ToastLayer>
  )
}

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
