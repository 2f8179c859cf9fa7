import { useEffect, useState } from 'react'
import { useLatestRef } from '../../services/tasks/useLatestRef'
import { pressHoldSurroundings } from '../recorder/recording'
import { type PressHoldOptions, PressHoldVoiceSession } from './pressHold'
import { showVoiceControl } from './showVoiceControl'

/** The session of one voice control. It always follows the options of the latest drawing. */
export function usePressHoldVoiceSession(options: PressHoldOptions) {
  const latest = useLatestRef(options)
  const [isThisInputRecording, setRecording] = useState(false)
  const [session] = useState(
    () => new PressHoldVoiceSession(pressHoldSurroundings, () => latest.current),
  )
  const { ownerId } = options
  useEffect(() => showVoiceControl(ownerId, session, setRecording), [ownerId, session])
  return { session, isThisInputRecording }
}
