import { useEffect } from 'react'
import { watchAppState } from '../platform/appState'
import { VoiceHintToast } from './input/VoiceHintToast'
import { recorder } from './recorder/recording'
import { WrittenSpeechDialog } from './recorder/WrittenSpeechDialog'
import { VoiceRecordingBanner } from './VoiceRecordingBanner'

/** What every screen needs so that its controls can listen. Stands beside the screens. */
export function VoiceRecordingProvider() {
  useEffect(
    () =>
      watchAppState((state) => {
        if (state !== 'active') recorder.stopListening()
      }),
    [],
  )
  return (
    <>
      <WrittenSpeechDialog />
      <VoiceRecordingBanner />
      <VoiceHintToast />
    </>
  )
}
