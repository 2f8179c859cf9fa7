import { openBrowserSqlite, removeBrowserSqlite } from './browserSqlite'
import {
  type DeleteSqlite,
  fileOf,
  makeDurable,
  type OpenSqlite,
  StorageUnavailableError,
} from './connection'

export const openSqlite: OpenSqlite = async (databaseName) => {
  await claimStorage()
  const connection = await openBrowserSqlite(fileOf(databaseName))
  // Browsers share no memory between SQLite's connections, and its log works there for a single one only.
  return makeDurable(connection, 'pragma locking_mode = exclusive;')
}

export const deleteSqlite: DeleteSqlite = async (databaseName) => {
  await claimStorage()
  await removeBrowserSqlite(fileOf(databaseName))
}

const CLOSING_MS = 2000

let claim: Promise<void> | undefined

/** The browser's files belong to one tab at a time. The claim lasts until the page is gone. */
function claimStorage(): Promise<void> {
  claim ??= requestStorage().catch((error) => {
    claim = undefined
    throw error
  })
  return claim
}

async function requestStorage(): Promise<void> {
  if (!window.isSecureContext) throw new StorageUnavailableError('insecure_page')
  await requirePrivateFiles()
  await new Promise<void>((resolve, reject) => {
    // A tab that was just closed keeps its claim for a moment.
    const held = navigator.locks.request(
      'corvane-storage',
      { signal: AbortSignal.timeout(CLOSING_MS) },
      () => {
        resolve()
        return new Promise<never>(() => {})
      },
    )
    held.catch((error) => {
      const isInUse = error instanceof DOMException && error.name === 'TimeoutError'
      reject(isInUse ? new StorageUnavailableError('in_use') : error)
    })
  })
}

async function requirePrivateFiles(): Promise<void> {
  try {
    await navigator.storage.getDirectory()
  } catch (error) {
    throw new StorageUnavailableError('no_storage', error)
  }
}
