/** Speech recognition of somebody else's, behind any endpoint of the usual audio-transcriptions form. */

import { z } from 'zod'
import type { ModelAddress } from '../assistant/models/chatEndpoint'

/** The text of a recording. */
export type RecogniseSpeech = (recording: Buffer, signal: AbortSignal) => Promise<string>

export function createSpeechRecogniser({ url, model, key }: ModelAddress): RecogniseSpeech {
  return async (recording, signal) => {
    const form = new FormData()
    form.set('file', new Blob([new Uint8Array(recording)]), `speech.${containerOf(recording)}`)
    form.set('model', model)
    form.set('language', 'zh')
    const headers = { authorization: `Bearer ${key}` }
    const response = await fetch(url, { method: 'POST', headers, body: form, signal })
    if (!response.ok) throw new Error(`The recogniser answered with status ${response.status}`)
    return z.object({ text: z.string() }).parse(await response.json()).text
  }
}

/** Recognisers go by the name of the file. Each browser records in a container of its own. */
function containerOf(recording: Buffer): string {
  if (recording.subarray(4, 8).toString('latin1') === 'ftyp') return 'mp4'
  return recording.subarray(0, 4).toString('latin1') === 'OggS' ? 'ogg' : 'webm'
}
