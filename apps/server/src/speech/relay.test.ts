/*
 * Speaks to the relay over a real WebSocket, with a mock in place of the recogniser. The function
 * speak plays one take from the first message to the end and returns what the server sent. The
 * tests share the server, the owner's token and the mock, so they depend on their order: the first
 * one counts the calls of the mock, and each puts back what the next one needs.
 */
import { once } from 'node:events'
import { ASR_RELAY_WS_PATH } from '@corvane/shared/recognition'
import { ENDPOINTS, parseAuthSessionStatusResponse } from '@corvane/shared/records'
import { afterAll, beforeAll, expect, it, vi } from 'vitest'
import { WebSocket } from 'ws'
import { startTestServer, type TestServer } from '../accounts/testServer'
import { addHintRoutes } from '../hints/hintRoutes'
import { createHints } from '../hints/hints'
import type { RecogniseSpeech } from './recogniser'
import { addSpeechRelay } from './relayRoute'

/**
 * Returns the recording as text, which shows that the pieces arrived complete and in order.
 */
const recognise = vi.fn<RecogniseSpeech>(async (recording) => `听到 ${recording}`)
let server: TestServer
let token: string
let tenantId: string
beforeAll(async () => {
  server = await startTestServer((http, database) => {
    addHintRoutes(http, database, createHints(database, http.log))
    addSpeechRelay(http, database, recognise)
  })
  const owner = await server.register('13900000031')
  token = owner.token
  tenantId = owner.user.tenantId
}, 120_000)
afterAll(() => server.close())

async function speak(start: object, ...speech: string[]) {
  const socket = new WebSocket(server.url.replace('http', 'ws') + ASR_RELAY_WS_PATH)
  const messages: { type: string; code?: string }[] = []
  socket.on('message', (message) => messages.push(JSON.parse(String(message))))
  await once(socket, 'open')
  socket.send(JSON.stringify(start))
  // Waits for ready or a refusal. Sound sent before ready would end the take with bad_message.
  await vi.waitFor(() => expect(messages).not.toEqual([]))
  for (const sound of speech) socket.send(Buffer.from(sound))
  if (socket.readyState === socket.OPEN) {
    // Once for each of the five letters, so "end" arrives five times. It must still be recognised
    // only once.
    for (const _ of 'again') socket.send(JSON.stringify({ type: 'end' }))
    await once(socket, 'close')
  }
  return messages
}

it('hears whoever is signed in, unless their business has it switched off', async () => {
  expect(await speak({ type: 'start', token: 'somebody' })).toMatchObject([
    { code: 'unauthorized' },
  ])
  // What the device is told about speech has to agree with what the relay does, so both are asked
  // after each change.
  const isOffered = async () => {
    const answer = await server.ask('GET', ENDPOINTS.auth.sessionStatus, { token })
    return parseAuthSessionStatusResponse(answer).data.tenantFeatureFlags?.voiceCloudAsrEnabled
  }
  await server.database.query(
    `insert into tenant_settings (tenant_id, settings) values ($1, '{"voiceCloudAsrEnabled": false}')
     on conflict (tenant_id) do update set settings = excluded.settings`,
    [tenantId],
  )
  expect(await isOffered()).toBe(false)
  expect(await speak({ type: 'start', token })).toMatchObject([{ code: 'disabled' }])
  // Now the flag is missing altogether, which counts as switched on.
  await server.database.query("update tenant_settings set settings = '{}'")
  expect(await isOffered()).toBe(true)
  const heard = await speak({ type: 'start', token }, '两', '件')
  expect(heard).toEqual([{ type: 'ready' }, { type: 'final', text: '听到 两件' }])
  expect(recognise).toHaveBeenCalledOnce()
})

it('hears nobody who has left', async () => {
  const leave = (state: string) => server.database.execute(`update users set ${state}`)
  // The second state makes the user active again before deleting them, so that each reason is
  // tested alone. The token stays the same: the relay has to look at the user, not just at the
  // token.
  for (const state of ["status = 'disabled'", "status = 'active', is_deleted = true"]) {
    await leave(state)
    expect(await speak({ type: 'start', token })).toMatchObject([{ code: 'unauthorized' }])
  }
  await leave('is_deleted = false')
})

it('says what went wrong', async () => {
  expect(await speak({ type: 'begin' })).toMatchObject([{ code: 'bad_message' }])
  // Holds for the next call only. A plain Error means that the service did answer; only a
  // TypeError counts as not reaching it.
  recognise.mockRejectedValueOnce(new Error('The recogniser answered with status 500'))
  expect(await speak({ type: 'start', token }, '两件')).toMatchObject([
    { type: 'ready' },
    { code: 'upstream_error' },
  ])
})
