/**
 * Stores the values of carts. A page that is closed takes its database along, with what it was just given; before
 * that, `secure` puts such values where even a page that is closing can, and the next start stores them.
 */

import { parseStoredJson } from '@corvane/shared/records'
import type { Database } from '@nozbe/watermelondb'
import { z } from 'zod'
import { writeLastingValues } from '../../../database/objectLayer/lastingValues'
import { createLogger } from '../../../log/logger'
import type { KeyValueStore } from '../../../platform/keyValue'

export type StoredValue = readonly [key: string, value: unknown]
export type Journal = Pick<KeyValueStore, 'get' | 'set' | 'remove'>

const JOURNAL_KEY = 'carts-on-their-way'
const journalSchema = z.array(z.tuple([z.string(), z.unknown()])).catch([])

const log = createLogger('KeptCarts')

export function createValueWriter(database: Database, journal: Journal) {
  const onTheirWay = new Set<readonly StoredValue[]>()
  let isSecured = false

  const write = async (values: readonly StoredValue[]) => {
    onTheirWay.add(values)
    try {
      await writeLastingValues(database, values)
    } catch (error) {
      log.error('Carts could not be stored', error)
    }
    onTheirWay.delete(values)
    if (!isSecured || onTheirWay.size > 0) return
    isSecured = false
    await journal.remove(JOURNAL_KEY)
  }

  const storeSecured = async () => {
    try {
      const stored = journalSchema.parse(parseStoredJson(await journal.get(JOURNAL_KEY)))
      if (stored.length === 0) return
      await writeLastingValues(
        database,
        stored.map(([key, value]) => [key, value ?? undefined]),
      )
      await journal.remove(JOURNAL_KEY)
    } catch (error) {
      log.error('The last changes of carts could not be stored', error)
    }
  }

  return {
    write: (values: readonly StoredValue[]) => void write(values),
    /** To be called when the application may end at any moment. */
    secure() {
      if (onTheirWay.size === 0) return
      isSecured = true
      journal
        .set(JOURNAL_KEY, JSON.stringify([...onTheirWay].flat()))
        .catch((error: unknown) => log.error('Carts could not be secured', error))
    },
    forget: () => journal.remove(JOURNAL_KEY),
    /** To be awaited before the carts are read. */
    isReady: storeSecured(),
  }
}
