/** What a question can be answered with: the books of a shop in the rights of whoever asks, and a way to answer. */

import { randomUUID } from 'node:crypto'
import type { AssistantEvent } from '@corvane/shared/ai'
import { DAY_MS } from '@corvane/shared/catalog'
import { matchesPermission } from '@corvane/shared/records'
import type { Caller } from '../accounts/caller'
import type { Database } from '../database/database'
import { booksOf } from './books'
import type { AnswerTools } from './model'
import { queryBooks, queryCopiedBooks } from './queryBooks'
import { findShopWords } from './reading/words/words'
import { openSandbox, type Sandbox } from './sandbox/sandbox'

/**
 * Gives an answer its tools: the caller's books to query, words to look up, shops to walk through
 * and events to send. One function builds the set for a caller and calls itself for the shops that
 * caller has rights in. The tools share one sandbox variable, filled by the first foreign
 * statement, so whoever opens the books has to call close when done. Where no start is given, the
 * books reach back this far.
 */
const REACH_MS = 400 * DAY_MS

export function openBooks(
  database: Database,
  asker: Caller,
  send: (event: AssistantEvent) => void,
) {
  let sandbox: Sandbox | undefined
  const toolsFor = (caller: Caller): AnswerTools => {
    // The default is worked out anew at each call, so the 400 days count back from the moment of
    // the question.
    const books = (since = new Date(Date.now() - REACH_MS)) => booksOf(caller, since)
    return {
      books,
      queryOwn: (statement, since) => queryBooks(database, books(since), statement),
      queryForeign: (statement) => {
        sandbox ??= openSandbox()
        return queryCopiedBooks(database, books(), sandbox, statement)
      },
      findWords: (text) => findShopWords(database, caller, text),
      seesOwnSalesOnly: !matchesPermission(caller.permissions, 'sensitive.order.view_others'),
      shops: async () => {
        // In a descending order true stands before false, so the caller's own shop comes first and
        // the others follow by age.
        const shops = await database.query<{ readonly id: string; readonly name: string }>(
          `select id, name from shops where tenant_id = $1 and not is_deleted
           order by id = $2 desc, created_at`,
          [caller.tenantId, caller.shopId],
        )
        return shops.flatMap(({ id: shopId, name }) => {
          // A shop without an entry here is left out. The copied caller carries that shop's own
          // permissions, so its books and seesOwnSalesOnly go by them.
          const permissions = caller.permissionsByShop[shopId]
          return permissions ? [{ name, tools: toolsFor({ ...caller, shopId, permissions }) }] : []
        })
      },
      show: ({ cardType, title, payload }) =>
        send({
          type: 'card',
          card: {
            kind: 'card',
            cardType,
            cardId: randomUUID(),
            title,
            interactionMode: cardType === 'decision' ? 'blocking' : 'non_blocking',
            payload: { ...payload },
          },
        }),
      say: (text) => send({ type: 'text', delta: text }),
    }
  }
  return { tools: toolsFor(asker), close: async () => sandbox?.close() }
}
