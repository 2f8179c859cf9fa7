/** Takes the speech of a device to the recogniser, which knows neither the device nor its user. */

import {
  ASR_RELAY_AUTH_TIMEOUT_MS,
  ASR_RELAY_DEFAULT_MAX_SESSION_MS,
  ASR_RELAY_ERROR_CODES,
  ASR_RELAY_WS_PATH,
  type AsrRelayServerMessage,
  asrRelayClientMessageSchema,
} from '@corvane/shared/recognition'
import { parseStoredJson } from '@corvane/shared/records'
import type { WebSocket } from '@fastify/websocket'
import type { FastifyInstance, FastifyReply, FastifyRequest } from 'fastify'
import { identifyCaller } from '../accounts/identifyCaller'
import { answer, Refusal } from '../accounts/refusal'
import { isCloudSpeechEnabled, readTenantSettings } from '../accounts/tenantSettings'
import type { Database } from '../database/database'
import type { RecogniseSpeech } from './recogniser'

type RelayError = keyof typeof ASR_RELAY_ERROR_CODES

/**
 * The Record demands a text for each key of the shared codes, so a new code doesn't compile until
 * it has one here.
 */
const MESSAGES: Readonly<Record<RelayError, string>> = {
  UNAUTHORIZED: '请重新登录',
  DISABLED: '本店未开通云端语音识别',
  UPSTREAM_UNAVAILABLE: '语音识别服务暂时连不上',
  UPSTREAM_ERROR: '语音识别服务出错',
  BAD_MESSAGE: '语音数据有误',
  TIMEOUT: '说话时间过长',
  INTERNAL: '语音识别出错',
}

/** A minute of speech takes half a megabyte. */
const MOST_BYTES = 4_000_000

/**
 * Each connection gets a RelayedTake of its own. Without a recogniser the path still exists, but
 * answers 503 before a socket is opened.
 */
export function addSpeechRelay(
  http: FastifyInstance,
  database: Database,
  recognise: RecogniseSpeech | undefined,
): void {
  if (!recognise) {
    refuseSpeech(http)
    return
  }
  http.register(async (routes) => {
    const options = { websocket: true, config: { forAnyVersion: true } } as const
    routes.get(ASR_RELAY_WS_PATH, options, (socket, request) => {
      const take = new RelayedTake(socket, recognise)
      // Lands in the catch when the check of the member fails, for instance because of the
      // database. Errors of the recogniser don't come this far: the take reports them itself.
      take
        .listen((token) => refuseMember(database, token))
        .catch((error: unknown) => {
          request.log.error(error, 'Speech could not be relayed')
          take.fail('INTERNAL')
        })
    })
  })
}

function refuseSpeech(http: FastifyInstance): void {
  const refuse = async (_request: FastifyRequest, reply: FastifyReply) =>
    answer(reply, new Refusal(503, 'SERVICE_UNAVAILABLE', { message: '云端语音识别暂未开通' }))
  // At once: the handler of a WebSocket would only run after it was opened.
  http.get(ASR_RELAY_WS_PATH, { onRequest: refuse }, refuse)
}

/**
 * Undefined means that the member may speak. The setting is read anew at each start, so switching
 * speech off takes effect with the next take.
 */
async function refuseMember(database: Database, token: string): Promise<RelayError | undefined> {
  // A browser can't set headers here.
  const caller = await identifyCaller(database, { headers: { authorization: `Bearer ${token}` } })
  if (caller instanceof Refusal) return 'UNAUTHORIZED'
  const settings = await readTenantSettings(database, caller.tenantId)
  return isCloudSpeechEnabled(settings) ? undefined : 'DISABLED'
}

/**
 * One recording over one socket: a start with a token, then sound, then an end that brings the
 * text. Both flags only ever go from false to true, and any failure closes the socket.
 */
class RelayedTake {
  readonly #socket: WebSocket
  readonly #recognise: RecogniseSpeech
  /**
   * Aborted when the socket closes. This stops a running recognition and tells #finish that nobody
   * is left to hear of its failure.
   */
  readonly #gone = new AbortController()
  readonly #audio: Buffer[] = []
  #size = 0
  #isAllowed = false
  #isFinished = false

  constructor(socket: WebSocket, recognise: RecogniseSpeech) {
    this.#socket = socket
    this.#recognise = recognise
  }

  /**
   * Resolves when the socket closes, however the take went, and rejects when the work on a message
   * throws.
   */
  listen(refuse: (token: string) => Promise<RelayError | undefined>): Promise<void> {
    const socket = this.#socket
    const greeting = setTimeout(() => this.fail('TIMEOUT'), ASR_RELAY_AUTH_TIMEOUT_MS)
    // Goes on until the socket closes, so the wait for the recogniser counts as well.
    const limit = setTimeout(() => this.fail('TIMEOUT'), ASR_RELAY_DEFAULT_MAX_SESSION_MS + 5_000)
    return new Promise((resolve, reject) => {
      socket.on('close', () => {
        clearTimeout(greeting)
        clearTimeout(limit)
        this.#gone.abort()
        resolve()
      })
      socket.on('message', (data, isBinary) => {
        const bytes = Buffer.isBuffer(data) ? data : Buffer.from(String(data))
        // Text arrives as a Buffer too, so only isBinary tells sound from messages.
        if (isBinary) return this.#hear(bytes)
        const message = asrRelayClientMessageSchema.safeParse(parseStoredJson(String(bytes))).data
        if (!message) return this.fail('BAD_MESSAGE')
        if (message.type === 'cancel') return socket.close()
        // Cleared before the token is checked: a slow database is not the silence of the device.
        clearTimeout(greeting)
        const work =
          message.type === 'start' ? this.#begin(() => refuse(message.token)) : this.#finish()
        // Not awaited, so further messages are handled while this one is still at work. That is
        // why the flags are needed.
        work.catch(reject)
      })
    })
  }

  fail(error: RelayError): void {
    this.#send({ type: 'error', code: ASR_RELAY_ERROR_CODES[error], message: MESSAGES[error] })
    this.#socket.close()
  }

  async #begin(refuse: () => Promise<RelayError | undefined>): Promise<void> {
    const refusal = await refuse()
    if (refusal) return this.fail(refusal)
    // Sound that arrives while the check still runs finds this false and ends the take, so a
    // device has to wait for ready.
    this.#isAllowed = true
    this.#send({ type: 'ready' })
  }

  /** Nobody's speech is kept before it is known who speaks. */
  #hear(bytes: Buffer): void {
    // Counted before the check: a recording of exactly 4,000,000 bytes is kept, and one byte more
    // ends the take.
    this.#size += bytes.length
    if (this.#isAllowed && this.#size <= MOST_BYTES) this.#audio.push(bytes)
    else this.fail('BAD_MESSAGE')
  }

  async #finish(): Promise<void> {
    if (!this.#isAllowed) return this.fail('BAD_MESSAGE')
    // Each recognition is paid for.
    if (this.#isFinished) return
    // Set before the wait for the recogniser; otherwise a second "end" in the meantime would start
    // another recognition.
    this.#isFinished = true
    try {
      // Without any sound the answer is an empty text, and the recogniser is not asked.
      const text =
        this.#size === 0 ? '' : await this.#recognise(Buffer.concat(this.#audio), this.#gone.signal)
      this.#send({ type: 'final', text })
      this.#socket.close()
    } catch (error) {
      // The device has gone and the abort made the recognition fail, so there is no error to
      // report.
      if (this.#gone.signal.aborted) return
      // fetch fails so when it reaches nobody.
      this.fail(error instanceof TypeError ? 'UPSTREAM_UNAVAILABLE' : 'UPSTREAM_ERROR')
    }
  }

  #send(message: AsrRelayServerMessage): void {
    // A check or a recognition may finish after the socket has closed; its message is then
    // dropped.
    if (this.#socket.readyState === this.#socket.OPEN) this.#socket.send(JSON.stringify(message))
  }
}
