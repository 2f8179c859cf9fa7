import { useEffect, useState } from 'react'
import { useStore } from 'zustand'
import { holdOffLongPressMenu } from '../../platform/longPressMenu'
import { useLatestRef } from '../../services/tasks/useLatestRef'
import { pressHoldSurroundings, recorder } from '../recorder/recording'
import { type PressHoldOptions, PressHoldVoiceSession } from './pressHold'

/** The session of one voice control. It always follows the options of the latest drawing. */
export function usePressHoldVoiceSession(options: PressHoldOptions) {
  const latest = useLatestRef(options)
  const [session] = useState(
    () => new PressHoldVoiceSession(pressHoldSurroundings, () => latest.current),
  )
  const { ownerId } = options
  const isThisInputRecording = useStore(
    recorder.view,
    ({ recordingOwnerId }) => recordingOwnerId === ownerId,
  )
  useEffect(
    () => (isThisInputRecording ? holdOffLongPressMenu() : undefined),
    [isThisInputRecording],
  )
  useEffect(
    () => () => {
      recorder.dropTakeOf(ownerId)
      // While the user is asked for the microphone there is no take yet, and none may begin.
      session.handleStopRecording()
    },
    [ownerId, session],
  )
  return { session, isThisInputRecording }
}
