import { AI_STREAM_HEADER, AI_STREAM_PROTOCOL_VERSION, type AiChatBody } from '@corvane/shared/ai'
import { ENDPOINTS } from '../services/config/endpoints'
import { postStream } from '../services/network/postStream'

/** Asks the assistant. The lines of its answer come one by one where the device can follow a response. */
export async function* postQuestion(body: AiChatBody, signal: AbortSignal): AsyncGenerator<string> {
  const headers = { [AI_STREAM_HEADER]: AI_STREAM_PROTOCOL_VERSION }
  const response = await postStream(ENDPOINTS.ai.chat, body, { headers, signal })
  if (!response.body) return yield* (await response.text()).split('\n')
  const reader = response.body.getReader()
  const decoder = new TextDecoder()
  let rest = ''
  for (;;) {
    const { done, value } = await reader.read()
    const lines = (rest + decoder.decode(value, { stream: !done })).split('\n')
    rest = lines.pop() ?? ''
    yield* lines
    if (done) break
  }
  if (rest) yield rest
}
