/** Sends what was said with the picture of the screen, and hands on the answer as it arrives. */

import { type AiChatBody, type AssistantEvent, readAssistantEvent } from '@corvane/shared/ai'
import { postStream } from '../../services/network/postStream'

export type AskAssistant = (body: AiChatBody, signal: AbortSignal) => AsyncIterable<AssistantEvent>

export async function* askAssistant(
  body: AiChatBody,
  signal: AbortSignal,
): AsyncGenerator<AssistantEvent> {
  const response = await postStream('/api/ai/chat', body, { signal })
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
