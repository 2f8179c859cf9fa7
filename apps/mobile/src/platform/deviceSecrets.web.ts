/*
 * Joins the encrypted storage to IndexedDB, with one object store for keys and one for texts, and
 * lets its calls run one after another. Each use of a shelf opens the database, works in a single
 * transaction and closes it again. Where the page has no secure context, nothing is stored: reads
 * give null and writes give false.
 */
import { type DeviceSecrets, inCallOrder } from './deviceSecretsRules'
import { createEncryptedStorage, type EncryptedText, type Shelf } from './encryptedStorage'

const DATABASE = 'corvane-secrets'
const SHELVES = ['keys', 'texts'] as const

/** Browsers encrypt only for https pages and for this very machine. */
const nowhere: DeviceSecrets = {
  get: async () => null,
  set: async () => false,
  remove: async () => {},
}

export const deviceSecrets: DeviceSecrets = window.isSecureContext
  ? inCallOrder(
      createEncryptedStorage({
        keys: createShelf<CryptoKey>('keys'),
        texts: createShelf<EncryptedText>('texts'),
      }),
    )
  : nowhere

function createShelf<Item>(shelf: (typeof SHELVES)[number]): Shelf<Item> {
  return {
    read: (name) =>
      inDatabase(async (database) => {
        const items = database.transaction(shelf).objectStore(shelf)
        return answerOf<Item | undefined>(items.get(name))
      }),
    replace: (name, replace) =>
      inDatabase(async (database) => {
        const transaction = database.transaction(shelf, 'readwrite')
        const items = transaction.objectStore(shelf)
        // Nothing but this request may be awaited before the write: a transaction with no request
        // pending commits by itself, and the put would then throw. That is why `replace` is
        // synchronous.
        const next = replace(await answerOf<Item | undefined>(items.get(name)))
        if (next === undefined) items.delete(name)
        else items.put(next, name)
        // A write that succeeded is still undone if its transaction aborts, so the answer waits
        // for the commit.
        await endOf(transaction)
        return next
      }),
  }
}

/** Opened anew for each use: a connection that is kept dies when the user clears the site's data. */
async function inDatabase<Answer>(
  work: (database: IDBDatabase) => Promise<Answer>,
): Promise<Answer> {
  const opening = indexedDB.open(DATABASE, 1)
  // Runs only for a new database or a higher version number, so another shelf needs a higher
  // number too.
  opening.onupgradeneeded = () => {
    for (const shelf of SHELVES) opening.result.createObjectStore(shelf)
  }
  const database = await answerOf(opening)
  try {
    return await work(database)
  } finally {
    database.close()
  }
}

function answerOf<Answer>(request: IDBRequest<Answer>): Promise<Answer> {
  return new Promise((resolve, reject) => {
    request.onsuccess = () => resolve(request.result)
    request.onerror = () => reject(request.error)
  })
}

function endOf(transaction: IDBTransaction): Promise<void> {
  return new Promise((resolve, reject) => {
    transaction.oncomplete = () => resolve()
    transaction.onabort = () => reject(transaction.error)
  })
}
