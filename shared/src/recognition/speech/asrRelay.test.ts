/*
 * Pins the address that the relay's WebSocket gets from an API base URL, and which messages its
 * two schemas let through.
 */
import { describe, expect, it } from 'vitest'
import {
  asrRelayClientMessageSchema,
  asrRelayServerMessageSchema,
  buildAsrRelayWsUrl,
} from './asrRelay'

describe('the speech recognition relay', () => {
  it.each([
    ['https://shop.test/base/', 'wss://shop.test/base/api/asr/stream'],
    ['https://shop.test///', 'wss://shop.test/api/asr/stream'],
    ['http://10.0.0.5:3000', 'ws://10.0.0.5:3000/api/asr/stream'],
    ['wss://shop.test', 'wss://shop.test/api/asr/stream'],
  ])('of %s listens at %s', (base, url) => {
    expect(buildAsrRelayWsUrl(base)).toBe(url)
  })

  it.each(['ftp://shop.test', 'HTTPS://shop.test', ''])('is not opened at "%s"', (base) => {
    expect(() => buildAsrRelayWsUrl(base)).toThrow(
      `[AsrRelay] unsupported apiBaseUrl scheme: ${base}`,
    )
  })

  it('refuses a client without a token and understands errors that are new to it', () => {
    const isClientMessage = (message: unknown) =>
      asrRelayClientMessageSchema.safeParse(message).success
    const isServerMessage = (message: unknown) =>
      asrRelayServerMessageSchema.safeParse(message).success
    expect(isClientMessage({ type: 'start', token: '' })).toBe(false)
    // The unknown key later is dropped rather than refused, so a newer client can still start a
    // session.
    expect(isClientMessage({ type: 'start', token: 'token', later: 1 })).toBe(true)
    expect(isServerMessage({ type: 'partial' })).toBe(false)
    // The code is any string, not only one of ASR_RELAY_ERROR_CODES.
    expect(isServerMessage({ type: 'error', code: 'too_loud', message: 'Too loud' })).toBe(true)
  })
})
