/** The recorder of this device: whoever wants to listen anywhere in the application uses this one. */

import { buildAsrRelayWsUrl, CLOUD_ASR_ENGINE } from '@corvane/shared/recognition'
import { findSpeechRecorder } from '../../platform/microphone'
import { findSpeechRecogniser, hasMicrophone } from '../../platform/speech'
import { getRuntimeConfig } from '../../services/config/runtimeConfig'
import {
  isCloudAsrUsable,
  useTenantFeatureFlagsStore,
} from '../../services/features/tenantFeatureFlags'
import { secureStorage } from '../../services/session/credentials'
import { PermissionService } from '../../ui/permissions/PermissionService'
import type { PressHoldSurroundings } from '../session/pressHold'
import { createEngineChoice } from './engineChoice'
import { type SpeechEngine, VoiceRecorder } from './recorder'
import { createRelay, type RelayAccess } from './relayEngine'
import { createTypedEngine } from './writtenSpeech'

const typed = createTypedEngine(() => recorder.view.getState().bannerTargetLabel || '语音输入')

const chooseEngine = createEngineChoice({ hasMicrophone, findSystem, findRelay, typed })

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

/** Whether speech is heard here, and not only taken in writing. */
export function canListen(): boolean {
  return findSystem() !== undefined || findRelay() !== undefined
}

function findSystem(): SpeechEngine | undefined {
  const listen = findSpeechRecogniser()
  return listen && { name: 'system', listen }
}

function findRelay(): SpeechEngine | undefined {
  const record = isCloudAsrUsable() ? findSpeechRecorder() : undefined
  return record && { name: CLOUD_ASR_ENGINE, listen: createRelay(record, readRelayAccess) }
}

async function readRelayAccess(): Promise<RelayAccess> {
  const user = await secureStorage.getUser()
  if (!user) throw new Error('Nobody is signed in')
  const url = buildAsrRelayWsUrl(getRuntimeConfig().apiBaseUrl)
  return { url, token: user.token, shopId: user.shopId }
}
