/** The assistant's answer on its way to the device: one JSON record a line, in the order in which it is given. */

import { z } from 'zod'
import { isScreenAgentAction, type ScreenAgentAction } from './screenAgent/protocol'

const cardSchema = z.object({
  kind: z.literal('card'),
  cardType: z.string(),
  cardId: z.string().min(1),
  title: z.string(),
  interactionMode: z.enum(['blocking', 'non_blocking']),
  payload: z.record(z.string(), z.unknown()),
})

const assistantEventSchema = z.discriminatedUnion('type', [
  z.object({ type: z.literal('text'), delta: z.string() }),
  z.object({ type: z.literal('card'), card: cardSchema }),
  /** Opens a screen, filled with what was said. */
  z.object({
    type: z.literal('navigate'),
    action: z.object({
      kind: z.literal('navigate'),
      screen: z.string(),
      params: z.record(z.string(), z.unknown()),
    }),
  }),
  z.object({
    type: z.literal('screenAgent'),
    action: z.custom<ScreenAgentAction>(isScreenAgentAction),
  }),
  z.object({ type: z.literal('error'), message: z.string() }),
  /** Without it the answer was cut off. */
  z.object({ type: z.literal('done') }),
])

export type AssistantEvent = z.infer<typeof assistantEventSchema>

export function writeAssistantEvent(event: AssistantEvent): string {
  return `${JSON.stringify(event)}\n`
}

/** Nothing for a line of a newer protocol, which older devices pass over. */
export function readAssistantEvent(line: string): AssistantEvent | undefined {
  try {
    return assistantEventSchema.safeParse(JSON.parse(line)).data
  } catch {
    return undefined
  }
}
