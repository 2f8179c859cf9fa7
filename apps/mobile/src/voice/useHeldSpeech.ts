import { useCallback, useEffect, useState } from 'react'
import { watchAppState } from '../platform/appState'
import { findSpeechRecogniser } from '../platform/speech'
import { useTenantFeatureFlag } from '../services/features/useTenantFeatureFlag'
import { type TakeResult, VoiceRecorder } from './recorder/recorder'

export interface HeldSpeech {
  readonly isListening: boolean
  readonly start: () => void
  /** Nothing when nobody was listening. */
  readonly stop: () => Promise<TakeResult | undefined>
}

/** For a button that listens while it is held. Undefined where nothing can listen. */
export function useHeldSpeech(): HeldSpeech | undefined {
  const isSwitchedOn = useTenantFeatureFlag('voiceInputEnabled')
  const [recorder] = useState(() => {
    const listen = findSpeechRecogniser()
    return listen && new VoiceRecorder(listen)
  })
  const [isListening, setListening] = useState(false)
  const drop = useCallback(() => {
    recorder?.drop()
    setListening(false)
  }, [recorder])
  useEffect(() => {
    const stopWatching = watchAppState((state) => {
      if (state !== 'active') drop()
    })
    return () => {
      stopWatching()
      drop()
    }
  }, [drop])
  if (!recorder || !isSwitchedOn) return undefined
  return {
    isListening,
    start: () => {
      recorder.start()
      setListening(true)
    },
    stop: async () => {
      const result = await recorder.stop()
      setListening(false)
      return result
    },
  }
}
