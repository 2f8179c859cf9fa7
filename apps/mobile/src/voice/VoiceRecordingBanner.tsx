/*
 * Shows a pill at the top of the screen as long as the recorder's phase is not idle. Phase and
 * target label come from the recorder's store, so the banner takes no props and follows each
 * change there. The text depends on both, while four bars swing on their own and do not measure
 * the voice. The layer covers its whole parent but lets touches through.
 */
import { useEffect } from 'react'
import { StyleSheet, View } from 'react-native'
import Animated, {
  cancelAnimation,
  useAnimatedStyle,
  useSharedValue,
  withRepeat,
  withSequence,
  withTiming,
} from 'react-native-reanimated'
import { useSafeAreaInsets } from 'react-native-safe-area-context'
import { useStore } from 'zustand'
import { AppText } from '../ui/AppText'
import { AppIcon } from '../ui/icons/AppIcon'
import { Colors, Radius, Spacing } from '../ui/tokens'
import { recorder } from './recorder/recording'

/** Tells on every screen that the application listens, and for what. The screen below stays usable. */
export function VoiceRecordingBanner() {
  // Both hooks stand before the early return, because React needs the same hooks in the same order
  // on each render.
  const { bannerPhase, bannerTargetLabel } = useStore(recorder.view)
  const { top } = useSafeAreaInsets()
  // This also unmounts the bars, which ends their animations.
  if (bannerPhase === 'idle') return null
  return (
    <View style={styles.layer}>
      <View style={[styles.pill, { marginTop: top + Spacing.sm }]} testID="voice-recording-banner">
        <View style={styles.microphone}>
          <AppIcon name="Mic" size={16} color={Colors.text.onPrimary} />
        </View>
        <View style={styles.bars} testID="voice-recording-bars">
          {[0, 1, 2, 3].map((place) => (
            <Bar key={place} place={place} />
          ))}
        </View>
        <AppText role="label" accessibilityLiveRegion="polite" style={styles.text}>
          {bannerPhase === 'transcribing' ? '识别中...' : describeTarget(bannerTargetLabel)}
        </AppText>
      </View>
    </View>
  )
}

function describeTarget(label: string): string {
  // An empty label means that no target is named, so the text tells the user to let go to send.
  return label ? `正在为“${label}”输入` : '松开发送'
}

/** Each moves at a pace of its own, as voices do. */
function Bar({ place }: { readonly place: number }) {
  const progress = useSharedValue(0)
  useEffect(() => {
    // The first bar takes 360 ms up and 360 down, the fourth 540 and 480, so their cycles of 720
    // and 1020 ms drift apart.
    const rise = withTiming(1, { duration: 360 + 60 * place })
    const fall = withTiming(0, { duration: 360 + 40 * place })
    // The -1 repeats without end. A cycle finishes at 0, where it began, so there is no jump
    // between rounds.
    progress.set(withRepeat(withSequence(rise, fall), -1, true))
    // An endless animation would otherwise outlive its bar.
    return () => cancelAnimation(progress)
  }, [place, progress])
  // Scaling avoids a new layout for each frame: a bar of 14 shrinks to 6.3 at rest, at half
  // opacity.
  const height = useAnimatedStyle(() => ({
    opacity: 0.5 + 0.5 * progress.get(),
    transform: [{ scaleY: 0.45 + 0.55 * progress.get() }],
  }))
  return <Animated.View style={[styles.bar, height]} />
}

const styles = StyleSheet.create({
  layer: {
    ...StyleSheet.absoluteFill,
    zIndex: 10_000,
    alignItems: 'center',
    paddingHorizontal: Spacing.lg,
    pointerEvents: 'none',
  },
  pill: {
    width: '100%',
    maxWidth: 480,
    minHeight: 44,
    flexDirection: 'row',
    alignItems: 'center',
    gap: Spacing.sm,
    paddingHorizontal: Spacing.lg,
    borderRadius: Radius.round,
    backgroundColor: Colors.overlay.floatingDark,
    elevation: 8,
  },
  microphone: {
    width: 24,
    height: 24,
    alignItems: 'center',
    justifyContent: 'center',
    borderRadius: Radius.round,
    backgroundColor: Colors.overlay.primaryTintStrong,
  },
  bars: { height: 16, flexDirection: 'row', alignItems: 'center', gap: 3 },
  bar: { width: 3, height: 14, borderRadius: Radius.round, backgroundColor: Colors.primary.soft },
  text: { flexShrink: 1, color: Colors.text.onPrimary },
})
