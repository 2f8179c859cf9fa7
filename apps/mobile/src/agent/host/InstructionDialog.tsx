/*
 * Asks for an instruction in a text field with voice input and hands it to the caller. The confirm
 * button and the field's submit key both go through one function, which ignores blank text. The
 * dialog doesn't close itself: it is visible as long as its parent renders it.
 */
import { useState } from 'react'
import { StyleSheet } from 'react-native'
import { AppText } from '../../ui/AppText'
import { DialogActions } from '../../ui/dialogs/DialogActions'
import { KeyboardSafeDialog } from '../../ui/dialogs/KeyboardSafeDialog'
import { SmartVoiceInput, type SmartVoiceInputHandle } from '../../ui/inputs/SmartVoiceInput'
import { Colors, Spacing } from '../../ui/tokens'

export interface InstructionDialogProps {
  readonly title: string
  /**
   * Changes the hint alone; the field is the same either way.
   */
  readonly canListen: boolean
  readonly onSay: (text: string) => void
  readonly onCancel: () => void
}

/** Takes the instruction in writing, where nobody can speak or nothing can listen. */
export function InstructionDialog({ title, canListen, onSay, onCancel }: InstructionDialogProps) {
  const [text, setText] = useState('')
  const say = () => {
    // The submit key doesn't pass through the disabled button, so blank text must be stopped here
    // too. The text is handed on untrimmed.
    if (text.trim()) onSay(text)
  }
  return (
    <KeyboardSafeDialog
      visible
      title={title}
      onDismiss={onCancel}
      actions={
        <DialogActions
          onCancel={onCancel}
          onConfirm={say}
          confirmLabel="执行"
          isDisabled={text.trim() === ''}
        />
      }
    >
      <AppText role="label" style={styles.hint}>
        {canListen ? '也可以按住话筒按钮直接说' : '本设备暂不能听写，请输入要做的事'}
      </AppText>
      <SmartVoiceInput
        ref={focusOnceDrawn}
        showIcon={false}
        inputId="screen-agent-instruction"
        voiceFeedbackLabel="指令"
        placeholder="例如：26246 红色 M 两件"
        value={text}
        onChangeText={setText}
        onSubmitEditing={say}
      />
    </KeyboardSafeDialog>
  )
}

/**
 * Stands outside the component so that the ref keeps one identity. An inline function would be
 * called again on each render, and so focus the field anew with each typed letter. React passes
 * null when the field goes.
 */
function focusOnceDrawn(field: SmartVoiceInputHandle | null): void {
  field?.focus()
}

const styles = StyleSheet.create({
  hint: { marginBottom: Spacing.sm, color: Colors.text.secondary },
})
