/*
 * Draws a round face with either a large plus above a word or a single line of text. The label
 * alone decides which, and both forms draw their text through the same one-line helper. It handles
 * no touches itself.
 */
import { StyleSheet, View } from 'react-native'
import { AppText } from '../ui/AppText'
import { Colors, Radius } from '../ui/tokens'
import { GLOBAL_VOICE_BUTTON_LABEL, GLOBAL_VOICE_BUTTON_SIZE } from './button/placement'

/** The face of a floating voice button. */
export function VoiceButton({ label = GLOBAL_VOICE_BUTTON_LABEL }: { readonly label?: string }) {
  // The default label is compared as a whole and never drawn: its two parts are written out here,
  // so changing the constant does not change the picture.
  return (
    <View style={styles.face} testID="voice-button">
      {label === GLOBAL_VOICE_BUTTON_LABEL ? (
        <View style={styles.plus} testID="voice-button-plus-label">
          <Line role="display" text="+" />
          <Line role="body" text="商品" isBelowPlus />
        </View>
      ) : (
        <Line role="body" text={label} />
      )}
    </View>
  )
}

/**
 * Longer text is cut to one line, so it cannot grow the face.
 */
function Line({
  role,
  text,
  isBelowPlus = false,
}: {
  readonly role: 'display' | 'body'
  readonly text: string
  readonly isBelowPlus?: boolean
}) {
  return (
    <AppText
      role={role}
      compact
      numberOfLines={1}
      style={[styles.line, isBelowPlus && styles.belowPlus]}
    >
      {text}
    </AppText>
  )
}

/**
 * The face spreads the same size that placement reckons with, so picture and bounds agree. The
 * negative margin closes the gap under the plus.
 */
const styles = StyleSheet.create({
  face: {
    ...GLOBAL_VOICE_BUTTON_SIZE,
    alignItems: 'center',
    justifyContent: 'center',
    borderRadius: Radius.round,
    backgroundColor: Colors.voiceFab.main,
    shadowColor: Colors.voiceFab.shadow,
    shadowOffset: { width: 0, height: 4 },
    shadowOpacity: 0.35,
    shadowRadius: 8,
    elevation: 8,
  },
  plus: { alignItems: 'center', transform: [{ translateY: -4 }] },
  line: { color: Colors.text.onPrimary, fontWeight: '700', textAlign: 'center' },
  belowPlus: { marginTop: -8, letterSpacing: 0.2 },
})
