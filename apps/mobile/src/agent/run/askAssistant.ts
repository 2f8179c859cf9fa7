/** Asks the assistant, about the business or for work on a screen, and hands on the answer as it arrives. */

import {
  AI_STREAM_HEADER,
  AI_STREAM_PROTOCOL_VERSION,
  type AiChatBody,
  type AssistantEvent,
  readAssistantEvent,
} from '@corvane/shared/ai'
import { ENDPOINTS } from '@corvane/shared/records'
import { postStream } from '../../services/network/postStream'

export type AskAssistant = (body: AiChatBody, signal: AbortSignal) => AsyncIterable<AssistantEvent>

export async function* askAssistant(
  body: AiChatBody,
  signal: AbortSignal,
): AsyncGenerator<AssistantEvent> {
  const headers = { [AI_STREAM_HEADER]: AI_STREAM_PROTOCOL_VERSION }
  const response = await postStream(ENDPOINTS.ai.chat, body, { headers, signal })
  for await (const line of linesOf(response)) {
    const event = readAssistantEvent(line)
    if (event) yield event
  }
}

async function* linesOf(response: Response): AsyncGenerator<string> {
  // Phones give the answer as a whole.
  if (!response.body) {
    yield* (await response.text()).split('\n')
    return
  }
  const reader = response.body.getReader()
  const decoder = new TextDecoder()
  let rest = ''
  for (;;) {
    const { done, value } = await reader.read()
    rest += decoder.decode(value, { stream: !done })
    const lines = rest.split('\n')
    rest = lines.pop() ?? ''
    yield* lines
    if (done) break
  }
  yield rest
}
