/*
 * Turns hints from the store into toasts and draws nothing itself; triggerId counts up, so a
 * repeated hint shows again.
 */
import { useEffect } from 'react'
import { showToast } from '../../services/toastStore'
import { useVoiceHintStore } from './hintStore'

/** Says what went wrong with a voice control. */
export function VoiceHintToast() {
  const { triggerId, target } = useVoiceHintStore()
  useEffect(() => {
    if (triggerId === 0) return
    const what = target ? `“${target}”` : ''
    showToast(`没听清${what}，请再说一次`)
  }, [triggerId, target])
  return null
}
