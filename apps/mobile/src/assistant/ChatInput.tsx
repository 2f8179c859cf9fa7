/*
 * Takes a question by keyboard or voice and hands it to the parent, with one button that sends
 * while idle and stops while an answer is running. The draft lives here, but whether an answer is
 * running is decided by the parent through isAnswering. Offline, nothing can be sent, yet a
 * running answer can still be stopped.
 */
import { AI_CHAT_MESSAGE } from '@corvane/shared/recognition'
import { useState } from 'react'
import { StyleSheet, View } from 'react-native'
import { useIsDeviceOffline } from '../services/offline/useIsDeviceOffline'
import { AppText } from '../ui/AppText'
import { PlatformPressable } from '../ui/containers/PlatformPressable'
import { AppIcon } from '../ui/icons/AppIcon'
import { SmartVoiceInput } from '../ui/inputs/SmartVoiceInput'
import { Colors, Spacing } from '../ui/tokens'

export interface ChatInputProps {
  readonly isAnswering: boolean
  /**
   * Gets the text as typed, outer spaces included: trimming only decides whether there is anything
   * to ask.
   */
  readonly onAsk: (question: string) => void
  readonly onStop: () => void
  readonly onFocusChange: (isFocused: boolean) => void
}

export function ChatInput({ isAnswering, onAsk, onStop, onFocusChange }: ChatInputProps) {
  const isOffline = useIsDeviceOffline()
  const [text, setText] = useState('')
  const canAsk = !isOffline && text.trim() !== ''
  const ask = () => {
    // The keyboard's submit comes here as well and passes by the button's disabled state, so both
    // conditions are tested again. Returning before the text is cleared keeps the draft, so a
    // question typed during an answer can be sent once that answer has ended.
    if (!canAsk || isAnswering) return
    onAsk(text)
    setText('')
  }
  return (
    <View style={styles.toolbar}>
      {isOffline && (
        <AppText role="label" style={styles.offline}>
          当前离线，联网后可提问
        </AppText>
      )}
      <View style={styles.row}>
        <SmartVoiceInput
          inputId="ai-chat-message"
          value={text}
          onChangeText={setText}
          onSubmitEditing={ask}
          onFocus={() => onFocusChange(true)}
          onBlur={() => onFocusChange(false)}
          placeholder="问问经营情况"
          maxLength={500}
          voicePurposeId={AI_CHAT_MESSAGE}
          voiceFeedbackLabel="提问"
          containerStyle={styles.input}
        />
        <PlatformPressable
          accessibilityLabel={isAnswering ? '停止' : '发送'}
          disabled={!isAnswering && !canAsk}
          onPress={isAnswering ? onStop : ask}
          style={[styles.send, !isAnswering && !canAsk && styles.disabled]}
        >
          <AppIcon
            name={isAnswering ? 'Square' : 'ArrowUp'}
            size={20}
            color={Colors.text.onPrimary}
          />
        </PlatformPressable>
      </View>
    </View>
  )
}

/**
 * The send button is a circle because its radius of 22 is half of its side of 44.
 */
const styles = StyleSheet.create({
  toolbar: {
    gap: Spacing.xs,
    paddingHorizontal: Spacing.md,
    paddingVertical: Spacing.sm,
    borderTopWidth: StyleSheet.hairlineWidth,
    borderTopColor: Colors.border.light,
    backgroundColor: Colors.background.primary,
  },
  offline: { color: Colors.warning.main, textAlign: 'center' },
  row: { flexDirection: 'row', alignItems: 'center', gap: Spacing.sm },
  input: { flex: 1 },
  send: {
    width: 44,
    height: 44,
    alignItems: 'center',
    justifyContent: 'center',
    borderRadius: 22,
    backgroundColor: Colors.primary.main,
  },
  disabled: { backgroundColor: Colors.text.disabled },
})
