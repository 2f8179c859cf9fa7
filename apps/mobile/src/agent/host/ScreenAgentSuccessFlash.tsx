import { useEffect, useState } from 'react'
import { StyleSheet, View } from 'react-native'
import Animated, { FadeIn, FadeOut } from 'react-native-reanimated'
import { AppText } from '../../ui/AppText'
import { Colors, Radius, Shadows, Spacing } from '../../ui/tokens'

/** The same words again are another event. */
export interface SuccessFlash {
  readonly message: string
}

/** Time to read: what was left out of a long instruction is told here, too. */
const SHOWN_MS = 2_000
const MS_PER_CHARACTER = 60

/** Tells what the agent has done. It never stands in the way of the next touch. */
export function ScreenAgentSuccessFlash({ flash }: { readonly flash: SuccessFlash }) {
  const [ended, setEnded] = useState<SuccessFlash>()
  useEffect(() => {
    const shownFor = SHOWN_MS + MS_PER_CHARACTER * flash.message.length
    const timer = setTimeout(() => setEnded(flash), shownFor)
    return () => clearTimeout(timer)
  }, [flash])
  return (
    <View style={styles.layer} testID="screen-agent-success-flash">
      {flash !== ended && (
        <Animated.View
          entering={FadeIn.duration(160)}
          exiting={FadeOut.duration(160)}
          role="alert"
          accessibilityLiveRegion="polite"
          style={styles.card}
        >
          <AppText role="body" style={styles.text}>
            {flash.message}
          </AppText>
        </Animated.View>
      )}
    </View>
  )
}

const styles = StyleSheet.create({
  layer: {
    ...StyleSheet.absoluteFill,
    zIndex: 9997,
    alignItems: 'center',
    justifyContent: 'center',
    paddingHorizontal: Spacing.lg,
    pointerEvents: 'none',
  },
  card: {
    maxWidth: 480,
    paddingHorizontal: Spacing.lg,
    paddingVertical: Spacing.md,
    borderRadius: Radius.card,
    backgroundColor: Colors.overlay.floatingDark,
    ...Shadows.card,
  },
  text: { color: Colors.text.onPrimary, textAlign: 'center' },
})
