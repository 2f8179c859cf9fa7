import { StyleSheet } from 'react-native'
import { useGlobalTransientToastStore } from '../../services/toastStore'
import { PlatformPressable } from '../containers/PlatformPressable'
import { AppIcon } from '../icons/AppIcon'
import { Colors, Radius } from '../tokens'
import { useIsHeard } from './fieldSpeech'

export interface MicrophoneButtonProps {
  readonly isListening: boolean
  readonly onHold: () => void
  readonly onRelease: () => void
}

/** Listens while it is held, with a mouse too. It is not there where nothing can listen. */
export function MicrophoneButton({ isListening, onHold, onRelease }: MicrophoneButtonProps) {
  if (!useIsHeard()) return null
  return (
    <PlatformPressable
      accessibilityRole="button"
      accessibilityLabel="按住说话"
      hitSlop={8}
      delayLongPress={200}
      onPress={() => useGlobalTransientToastStore.getState().show('按住话筒说话，松开填入')}
      onLongPress={onHold}
      onPressOut={onRelease}
      style={styles.button}
    >
      <AppIcon
        name="Voice"
        size={18}
        color={isListening ? Colors.error.main : Colors.text.secondary}
      />
    </PlatformPressable>
  )
}

const styles = StyleSheet.create({
  button: {
    width: 32,
    height: 32,
    alignItems: 'center',
    justifyContent: 'center',
    borderRadius: Radius.round,
    userSelect: 'none',
  },
})
