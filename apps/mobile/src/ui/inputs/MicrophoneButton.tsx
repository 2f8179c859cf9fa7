import { StyleSheet } from 'react-native'
import { showToast } from '../../services/toastStore'
import { TouchArea } from '../containers/TouchArea'
import { thumbSlop } from '../containers/thumbSlop'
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
    <TouchArea
      accessibilityLabel="按住说话"
      hitSlop={thumbSlop(SIDE, SIDE)}
      delayLongPress={200}
      onPress={() => showToast('按住话筒说话，松开填入')}
      onLongPress={onHold}
      onPressOut={onRelease}
      style={styles.button}
    >
      <AppIcon
        name="Voice"
        size={18}
        color={isListening ? Colors.error.main : Colors.text.secondary}
      />
    </TouchArea>
  )
}

const SIDE = 32

const styles = StyleSheet.create({
  button: {
    width: SIDE,
    height: SIDE,
    alignItems: 'center',
    justifyContent: 'center',
    borderRadius: Radius.round,
    userSelect: 'none',
  },
})
