/** The recorder of this device: whoever wants to listen anywhere in the application uses this one. */

import { findSpeechRecogniser, hasMicrophone } from '../../platform/speech'
import { useTenantFeatureFlagsStore } from '../../services/features/tenantFeatureFlags'
import { PermissionService } from '../../ui/permissions/PermissionService'
import type { PressHoldSurroundings } from '../session/pressHold'
import { type SpeechEngine, VoiceRecorder } from './recorder'
import { createTypedEngine } from './writtenSpeech'

const typed = createTypedEngine(() => recorder.view.getState().bannerTargetLabel || '语音输入')

export const recorder: VoiceRecorder = new VoiceRecorder({ choose: chooseEngine, typed })

/** What was heard last, for whoever turns a transcript into the text of a field. */
export const getLastFinalAsrEventSnapshot = () => recorder.getLastFinalAsrEventSnapshot()

export const pressHoldSurroundings: PressHoldSurroundings = {
  recorder,
  isVoiceEnabled: () => useTenantFeatureFlagsStore.getState().voiceInputEnabled,
  // Who writes needs no microphone.
  hasMicrophonePermission: async () =>
    (await chooseEngine()) === typed || PermissionService.hasMicrophonePermission(),
  ensureMicrophonePermission: () => PermissionService.ensureMicrophonePermission(),
}

async function chooseEngine(): Promise<SpeechEngine> {
  const listen = findSpeechRecogniser()
  return listen && (await hasMicrophone()) ? { name: 'system', listen } : typed
}
