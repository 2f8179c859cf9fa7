/** Questions about the business. The answer streams back as text and cards, in the rights of whoever asks. */

import {
  AI_STREAM_HEADER,
  AI_STREAM_PROTOCOL_VERSION,
  type AiCardAction,
  type AiChatBody,
  type AiChatMessage,
  type AssistantEvent,
  aiChatBodySchema,
  SCREEN_AGENT_PROTOCOL_VERSION,
  writeAssistantEvent,
} from '@corvane/shared/ai'
import { ENDPOINTS, matchesPermission, permissionDeniedMessage } from '@corvane/shared/records'
import type { FastifyInstance, FastifyReply, FastifyRequest } from 'fastify'
import { z } from 'zod'
import type { Caller } from '../accounts/caller'
import { answer, Refusal, readInput } from '../accounts/refusal'
import { isAssistantEnabled, readTenantSettings } from '../accounts/tenantSettings'
import { identifyPermitted, refuseBeforeBody } from '../accounts/withCaller'
import type { Database } from '../database/database'
import { booksOf } from './books'
import type { AssistantModel, ChatTurn } from './model'
import { openBooks } from './openBooks'
import { type FindWords, findShopWords } from './reading/words/words'
import { createSaleAnswers } from './sale/answerSale'
import { planScreenAction } from './screenAgent/planner'

/** Each may hold a database of its own for a minute. */
const MOST_ANSWERS_AT_ONCE = 4
/** One who asks anew while the last answer is being given up, and no more: the others want theirs too. */
const MOST_ANSWERS_OF_ONE_USER = 2
/**
 * Counted from the newest message back, and before system messages are dropped, so fewer turns may
 * remain.
 */
const MOST_TURNS = 20
/** Of each line of a list the assistant is told what can be done with it: some 2 kB. */
const LONGEST_REQUEST = 16 * 1024 * 1024

/**
 * Adds the one chat route. Refusals come first, while a status can still be sent; then the stream
 * opens, and from there on even a failure is an event in it. Questions about the business count
 * against the limits above, sentences at the counter don't.
 */
export function addAssistantRoutes(
  http: FastifyInstance,
  database: Database,
  model: AssistantModel,
): void {
  const answerSale = createSaleAnswers(database, model, http.log)
  /** Who is being answered, once for each question. */
  const asking: string[] = []
  // Used twice for a request: before the body is read, to turn strangers away early, and again in
  // the handler, which needs the caller and sees the rights as they are after a long upload.
  const identify = (request: FastifyRequest) =>
    identifyPermitted(database, request, 'assistant.use')
  const options = { bodyLimit: LONGEST_REQUEST, onRequest: refuseBeforeBody(identify) }
  http.post(ENDPOINTS.ai.chat, options, async (request, reply) => {
    const caller = await identify(request)
    if (caller instanceof Refusal) return answer(reply, caller)
    // Has to come before the body is checked, or an older screen might be told that its input is
    // wrong instead of that it is outdated.
    if (speaksOlderProtocol(request.body)) {
      return answer(reply, new Refusal(409, 'SCREEN_AGENT_PROTOCOL_OUTDATED'))
    }
    const body = readInput(aiChatBodySchema, request.body)
    if (body instanceof Refusal) return answer(reply, body)
    const refusal = await refuseQuestion(database, caller, body.target)
    if (refusal) return answer(reply, refusal)
    if (body.target !== 'analytics') {
      await serveCounter({ request, reply, body, model, answerSale, caller, database })
      return reply
    }
    // With two answers of their own running, a user is refused even if others have none. With four
    // running in all, everybody is, and `own` only decides which of the two reasons they read.
    const own = asking.filter((userId) => userId === caller.userId).length
    if (own >= MOST_ANSWERS_OF_ONE_USER || asking.length >= MOST_ANSWERS_AT_ONCE) {
      const message = own > 0 ? '上一个问题还在回答，请稍后再试' : '提问的人太多，请稍后再试'
      return answer(reply, new Refusal(503, 'SERVICE_UNAVAILABLE', { message }))
    }

    // Nothing is awaited between the count and this line, so two requests can't both take the last
    // place.
    asking.push(caller.userId)
    const stream = openStream(reply)
    // The tools get `send` as well, so they can put events into the stream while the model is
    // still at work.
    const access = openBooks(database, caller, stream.send)
    try {
      const turns = readTurns(body.messages)
      await model.answer({ turns, now: new Date(), signal: stream.signal }, access.tools)
      stream.send({ type: 'done' })
    } catch (error) {
      // Once the asker has gone, a broken-off answer is expected and not worth a log entry.
      if (!stream.signal.aborted) request.log.error(error, 'The assistant could not answer')
      stream.send({ type: 'error', message: '回答时出错，请重试' })
    } finally {
      // Looked up anew, since other answers may have ended and moved the entries. Which of a
      // user's two equal entries goes makes no difference.
      asking.splice(asking.indexOf(caller.userId), 1)
      await access.close()
      reply.raw.end()
    }
    return reply
  })
}

const protocolSchema = z.object({ screenAgent: z.object({ protocolVersion: z.number() }) })

/**
 * A body without a readable version is not called old: `data` is then undefined, and the full
 * check that follows judges it. An equal or newer version passes.
 */
function speaksOlderProtocol(body: unknown): boolean {
  const protocolVersion = protocolSchema.safeParse(body).data?.screenAgent.protocolVersion
  return protocolVersion !== undefined && protocolVersion < SCREEN_AGENT_PROTOCOL_VERSION
}

interface CounterRequest {
  readonly request: FastifyRequest
  readonly reply: FastifyReply
  readonly body: AiChatBody
  readonly model: AssistantModel
  readonly answerSale: ReturnType<typeof createSaleAnswers>
  readonly caller: Caller
  readonly database: Database
}

/** Sentences at the counter open no books: clerks never wait for questions about the business. */
async function serveCounter({
  request,
  reply,
  body,
  model,
  answerSale,
  caller,
  database,
}: CounterRequest) {
  const { screenAgent: screen, messages } = body
  const stream = openStream(reply)
  try {
    if (screen) {
      const turns = readTurns(messages)
      // The last turn is what was just said and the earlier ones are its history. Without any turn
      // the sentence is empty and so is the history.
      const said = turns.at(-1)?.text ?? ''
      const history = turns.slice(0, -1)
      const showCard = (card: AiCardAction) => stream.send({ type: 'card', card })
      // Decided here from the caller's rights and handed on with each search for words.
      const seesCosts = matchesPermission(caller.permissions, 'sensitive.price.purchase')
      const findWords: FindWords = (text, listed) =>
        findShopWords(database, caller, text, { seesCosts, listed })
      const options = { history, showCard, findWords, signal: stream.signal }
      const action = await planScreenAction(model, screen, said, options)
      stream.send({ type: 'screenAgent', action })
    } else for (const event of await answerSale(caller, body, stream.signal)) stream.send(event)
    stream.send({ type: 'done' })
  } catch (error) {
    if (!stream.signal.aborted) {
      request.log.error(error, 'The assistant could not understand a sentence')
    }
    // The status 200 is already out, so the failure has to travel as an event.
    stream.send({ type: 'error', message: '语音助手暂时连不上，请稍后再试' })
  }
  reply.raw.end()
}

/**
 * Undefined means that the question may be answered. The target is judged first, without a query;
 * then the business's setting; then the caller's own permissions.
 */
async function refuseQuestion(
  database: Database,
  caller: Caller,
  target: AiChatBody['target'],
): Promise<Refusal | undefined> {
  if (target !== 'analytics' && target !== 'screenAgent' && target !== 'sales') {
    return new Refusal(503, 'SERVICE_UNAVAILABLE', { message: 'AI 助手暂未开通' })
  }
  const settings = await readTenantSettings(database, caller.tenantId)
  if (!isAssistantEnabled(settings)) {
    return new Refusal(403, 'AUTH_UNAUTHORIZED', { message: '本店未开通经营分析' })
  }
  if (target === 'sales' && !matchesPermission(caller.permissions, 'sales.create')) {
    const message = permissionDeniedMessage(['sales.create'])
    return new Refusal(403, 'AUTH_UNAUTHORIZED', { message })
  }
  // Analytics needs at least one book that this caller may open; without any there is nothing to
  // answer from.
  if (target !== 'analytics' || booksOf(caller, new Date()).length > 0) return undefined
  const message = permissionDeniedMessage(['reports.sales.view', 'reports.account.view'])
  return new Refusal(403, 'AUTH_UNAUTHORIZED', { message })
}

/**
 * Call it only when no refusal can follow, as it sends the status and headers at once. After
 * `hijack` Fastify leaves the reply alone, so whoever opens the stream must also end it.
 */
function openStream(reply: FastifyReply) {
  const gone = new AbortController()
  reply.hijack()
  // This comes when the asker leaves, and after an ordinary end too, when there is nothing left to
  // stop.
  reply.raw.on('close', () => gone.abort())
  reply.raw.writeHead(200, {
    'content-type': 'application/x-ndjson; charset=utf-8',
    'cache-control': 'no-store',
    [AI_STREAM_HEADER]: AI_STREAM_PROTOCOL_VERSION,
  })
  // Node would hold the headers back until the first event; this way the device learns at once
  // that an answer has begun.
  reply.raw.flushHeaders()
  const send = (event: AssistantEvent) => {
    // Events for somebody who has gone are dropped, so callers may send without asking first.
    if (!gone.signal.aborted) reply.raw.write(writeAssistantEvent(event))
  }
  return { signal: gone.signal, send }
}

/** Only users and the assistant speak: a system message from a device is nobody's instruction. */
function readTurns(messages: readonly AiChatMessage[]): readonly ChatTurn[] {
  return messages.slice(-MOST_TURNS).flatMap(({ role, turn, content }): readonly ChatTurn[] => {
    if (role === 'system') return []
    // A turn counts before `content`, and content that isn't plain text is left out, as is a
    // message that comes to nothing.
    const text = turn ? textOf(turn) : typeof content === 'string' ? content : ''
    return text ? [{ role, text }] : []
  })
}

/**
 * Puts a tapped card into words for the model. A choice labelled 长裙 with id 7 becomes
 * "选择：长裙（id：7）"; several resolved items are joined with "、", and a reply without a choice becomes
 * "选择：确认".
 */
function textOf(turn: NonNullable<AiChatMessage['turn']>): string {
  if (turn.type === 'user_text_turn') return turn.text
  const { selectedId, selectedLabel, resolvedItems = [] } = turn
  const chosen = selectedId
    ? [`${selectedLabel}（id：${selectedId}）`]
    : resolvedItems.map((item) => `${item.selectedLabel}（id：${item.selectedOptionId}）`)
  return `选择：${chosen.join('、') || '确认'}`
}
