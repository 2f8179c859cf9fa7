/** Keeps the conversation on this device. */

import type { AiCardAction } from '@corvane/shared/ai'
import { type Database, Q } from '@nozbe/watermelondb'
import { recordsOf } from '../database/models'
import type { AnalyticsStateMessage, RequestTurn } from './chatState'
import type { ConversationStorage } from './session'

/**
 * Limits what is loaded, not what is kept: older rows stay in the database.
 */
const MOST_MESSAGES = 100

export function createConversationStorage(
  database: Database,
  { tenantId, userId }: { readonly tenantId: string; readonly userId: string },
): ConversationStorage {
  const conversations = recordsOf(database, 'ai_conversations')
  const messages = recordsOf(database, 'ai_messages')
  // Both conditions go into the query for the newest conversation, so one of another user or
  // tenant on this device isn't opened.
  const isOwn = [Q.where('tenant_id', tenantId), Q.where('user_id', userId)]
  return {
    async load() {
      const [conversation] = await conversations
        .query(...isOwn, Q.sortBy('updated_at', Q.desc), Q.take(1))
        .fetch()
      if (!conversation) return undefined
      // Sorted newest first so that the limit keeps the end of the conversation, then reversed for
      // reading. Of 130 messages, the 31st to the 130th come back, oldest first.
      const newest = await messages
        .query(
          Q.where('conversation_id', conversation.id),
          Q.sortBy('created_at', Q.desc),
          Q.take(MOST_MESSAGES),
        )
        .fetch()
      return {
        conversationId: conversation.id,
        messages: newest.reverse().map(({ id, role, content, createdAt, turnJson, cardsJson }) => ({
          id,
          role: role === 'user' ? 'user' : 'assistant',
          text: content,
          createdAt: Number(createdAt),
          requestTurn: readJson<RequestTurn>(turnJson),
          cards: readJson<readonly AiCardAction[]>(cardsJson),
        })),
      }
    },
    async save(conversationId, message) {
      await database.write(async () => {
        // The first message of a conversation finds no row and creates it under the id the session
        // chose; later ones just move its updated_at, by which load finds the newest conversation.
        const [known] = await conversations.query(Q.where('id', conversationId)).fetch()
        const updated_at = message.createdAt
        const conversation = known
          ? known.prepareUpdate((row) => row._setRaw('updated_at', updated_at))
          : conversations.prepareCreateFromDirtyRaw({
              id: conversationId,
              tenant_id: tenantId,
              user_id: userId,
              created_at: updated_at,
              updated_at,
            })
        // Conversation and message are written in one batch, so a failure leaves neither a message
        // without its conversation nor a conversation without its first message.
        await database.batch(
          conversation,
          messages.prepareCreateFromDirtyRaw(toRow(conversationId, message)),
        )
      })
    },
    async removeMessages(ids) {
      await database.write(async () => {
        // Ids without a row are passed over, so messages that were never saved may be among them.
        // The rows are deleted outright rather than marked as deleted.
        const rows = await messages.query(Q.where('id', Q.oneOf([...ids]))).fetch()
        await database.batch(rows.map((row) => row.prepareDestroyPermanently()))
      })
    },
    async remove(conversationId) {
      await database.write(async () => {
        const rows = await messages.query(Q.where('conversation_id', conversationId)).fetch()
        const own = await conversations.query(Q.where('id', conversationId)).fetch()
        // Messages and conversation go in one batch, so no messages are left behind without their
        // conversation.
        await database.batch([...rows, ...own].map((row) => row.prepareDestroyPermanently()))
      })
    },
  }
}

function toRow(
  conversationId: string,
  { id, role, text, createdAt, requestTurn, cards }: AnalyticsStateMessage,
) {
  // The keys are column names, as a raw record needs them, and absent turns or cards become null.
  // syncState is left out: a row that exists has been saved.
  return {
    id,
    conversation_id: conversationId,
    role,
    content: text,
    turn_json: requestTurn ? JSON.stringify(requestTurn) : null,
    cards_json: cards ? JSON.stringify(cards) : null,
    created_at: createdAt,
  }
}

/** Only this file has written it. */
function readJson<Value>(text: string | null | undefined): Value | undefined {
  // Null becomes undefined, as the optional fields of a message expect. Damaged text would throw,
  // which makes load reject and the session report that loading failed.
  return text ? JSON.parse(text) : undefined
}
