/** Any endpoint of the usual chat-completions form. */

import { z } from 'zod'

export interface ModelAddress {
  /** Like https://host/v1/chat/completions */
  readonly url: string
  readonly model: string
  /** Never logged. */
  readonly key: string
}

const callSchema = z.object({ name: z.string(), arguments: z.string() })
const answerSchema = z.object({
  choices: z
    .array(
      z.object({
        message: z.object({
          content: z.string().nullish(),
          tool_calls: z
            .array(z.object({ id: z.string(), type: z.literal('function'), function: callSchema }))
            .nullish(),
        }),
      }),
    )
    .min(1),
})

export type ModelCall = z.infer<typeof callSchema>

export async function askChatModel(
  { url, model, key }: ModelAddress,
  request: { readonly messages: readonly object[]; readonly tools?: readonly object[] },
  signal: AbortSignal,
) {
  const response = await fetch(url, {
    method: 'POST',
    headers: { 'content-type': 'application/json', authorization: `Bearer ${key}` },
    body: JSON.stringify({ model, ...request }),
    signal,
  })
  // The body may repeat what was sent, figures of the shop among it.
  if (!response.ok) throw new Error(`The model's endpoint answered with status ${response.status}`)
  const [choice] = answerSchema.parse(await response.json()).choices
  if (!choice) throw new Error("The model's endpoint answered without a message")
  const { content, ...message } = choice.message
  // Some think aloud before they answer, and not always from the beginning.
  return { ...message, content: content?.split('</think>').at(-1)?.trim() }
}

/** Undefined for a text that holds no JSON object. Models like to put words around it, or a fence. */
export function readJsonAnswer(text = ''): unknown {
  const start = text.search(/\{\s*["}]/)
  const end = text.lastIndexOf('}') + 1
  if (start < 0) return undefined
  try {
    return JSON.parse(text.slice(start, end))
  } catch {
    return undefined
  }
}
