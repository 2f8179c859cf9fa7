import { holdOffLongPressMenu } from '../../platform/longPressMenu'
import { recorder } from '../recorder/recording'
import type { PressHoldVoiceSession } from './pressHold'

/** A voice control is on the screen until the function that this gives is called. */
export function showVoiceControl(
  ownerId: string,
  session: PressHoldVoiceSession,
  onRecording: (isRecording: boolean) => void,
): () => void {
  let letMenuOpen: (() => void) | undefined
  const unsubscribe = recorder.view.subscribe(({ recordingOwnerId }, before) => {
    const isRecording = recordingOwnerId === ownerId
    if (isRecording === (before.recordingOwnerId === ownerId)) return
    letMenuOpen?.()
    letMenuOpen = isRecording ? holdOffLongPressMenu() : undefined
    onRecording(isRecording)
  })
  return () => {
    unsubscribe()
    letMenuOpen?.()
    recorder.dropTakeOf(ownerId)
    // While the user is asked for the microphone there is no take yet, and none may begin.
    session.handleStopRecording()
  }
}
