/** What a device and the server's speech recognition relay say to each other over their WebSocket. */

import { z } from 'zod'

export const ASR_RELAY_WS_PATH = '/api/asr/stream'

/** Within this time a new connection must have sent its start message. */
export const ASR_RELAY_AUTH_TIMEOUT_MS = 5000
export const ASR_RELAY_DEFAULT_MAX_SESSION_MS = 60_000

/** The server may add codes: clients accept those they don't know. */
export const ASR_RELAY_ERROR_CODES = {
  UNAUTHORIZED: 'unauthorized',
  DISABLED: 'disabled',
  UPSTREAM_UNAVAILABLE: 'upstream_unavailable',
  UPSTREAM_ERROR: 'upstream_error',
  BAD_MESSAGE: 'bad_message',
  TIMEOUT: 'timeout',
  INTERNAL: 'internal',
} as const

export const asrRelayStartMessageSchema = z.object({
  type: z.literal('start'),
  token: z.string().min(1),
  shopId: z.string().optional(),
  purpose: z.string().optional(),
  clientSessionId: z.string().optional(),
})

export const asrRelayClientMessageSchema = z.discriminatedUnion('type', [
  asrRelayStartMessageSchema,
  z.object({ type: z.literal('end') }),
  z.object({ type: z.literal('cancel') }),
])

export type AsrRelayClientMessage = z.infer<typeof asrRelayClientMessageSchema>

export const asrRelayErrorMessageSchema = z.object({
  type: z.literal('error'),
  code: z.string(),
  message: z.string(),
})

export const asrRelayServerMessageSchema = z.discriminatedUnion('type', [
  z.object({ type: z.literal('ready') }),
  z.object({ type: z.literal('partial'), text: z.string() }),
  z.object({ type: z.literal('final'), text: z.string(), durationMs: z.number().optional() }),
  asrRelayErrorMessageSchema,
])

export type AsrRelayServerMessage = z.infer<typeof asrRelayServerMessageSchema>

export function buildAsrRelayWsUrl(apiBaseUrl: string): string {
  const [, secure, address] = /^(?:http|ws)(s?):\/\/(.*?)\/*$/s.exec(apiBaseUrl) ?? []
  if (address === undefined) {
    throw new Error(`[AsrRelay] unsupported apiBaseUrl scheme: ${apiBaseUrl}`)
  }
  return `ws${secure}://${address}${ASR_RELAY_WS_PATH}`
}
