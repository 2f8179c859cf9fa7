/*
 * Shows the request from the writtenSpeech store as a dialog and passes what is typed to its
 * onAnswer. Confirming, cancelling and dismissing all go through the same answer function. The
 * last request stays in local state, so there is still a title to draw after the store has let go
 * of it.
 */
import { useState } from 'react'
import { useStore } from 'zustand'
import { DialogActions } from '../../ui/dialogs/DialogActions'
import { KeyboardSafeDialog } from '../../ui/dialogs/KeyboardSafeDialog'
import { focusOnceDrawn } from '../../ui/inputs/focusOnceDrawn'
import { SmartVoiceInput } from '../../ui/inputs/SmartVoiceInput'
import { type WrittenSpeechRequest, writtenSpeech } from './writtenSpeech'

/** Takes what somebody would say, in writing. */
export function WrittenSpeechDialog() {
  const request = useStore(writtenSpeech, (state) => state.request)
  const [asked, setAsked] = useState(request)
  // While the dialog closes it keeps its words.
  if (request && request !== asked) setAsked(request)
  return asked && <Dialog key={asked.title} request={asked} visible={request !== undefined} />
}

function Dialog({
  request: { title, onAnswer },
  visible,
}: {
  readonly request: WrittenSpeechRequest
  readonly visible: boolean
}) {
  const [text, setText] = useState('')
  const answer = (spoken: string) => {
    // Another title makes a new dialog through its key, but the same title keeps this one, and its
    // old text would be there at the next request.
    setText('')
    onAnswer(spoken)
  }
  const say = () => {
    // The keyboard's submit gets here without the confirm button, so blank text is held back here
    // as well.
    if (text.trim()) answer(text)
  }
  return (
    <KeyboardSafeDialog
      visible={visible}
      title={title}
      onDismiss={() => answer('')}
      actions={
        <DialogActions
          onCancel={() => answer('')}
          onConfirm={say}
          confirmLabel="执行"
          isDisabled={text.trim() === ''}
        />
      }
    >
      <SmartVoiceInput
        ref={focusOnceDrawn}
        showIcon={false}
        inputId="written-speech"
        voiceFeedbackLabel="指令"
        placeholder="例如：T1003 红色 M 两件"
        value={text}
        onChangeText={setText}
        onSubmitEditing={say}
      />
    </KeyboardSafeDialog>
  )
}
