import { openBrowserSqlite, removeBrowserSqlite } from './browserSqlite'
import {
  type DeleteSqlite,
  fileOf,
  makeDurable,
  type OpenSqlite,
  StorageUnavailableError,
} from './connection'

export const openSqlite: OpenSqlite = async (databaseName) => {
  await prepareStorage()
  const connection = await openBrowserSqlite(fileOf(databaseName))
  // Browsers share no memory between SQLite's connections, and its log works there for a single one only.
  return makeDurable(connection, 'pragma locking_mode = exclusive;')
}

export const deleteSqlite: DeleteSqlite = async (databaseName) => {
  await prepareStorage()
  await removeBrowserSqlite(fileOf(databaseName))
}

async function prepareStorage(): Promise<void> {
  await claimStorage()
  await prepareFiles()
}

const CLOSING_MS = 2000

/** The browser's files belong to one tab at a time. The claim lasts until the page is gone. */
const claimStorage = once(async () => {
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
})

/**
 * A page may be left or reloaded at any moment, and the library doesn't expect it. Once only: from the first
 * opening on it is this page that holds the files.
 */
const prepareFiles = once(async () => {
  const storage = await navigator.storage.getDirectory()
  const folder = await storage.getDirectoryHandle('expo-sqlite', { create: true })
  const files: FileSystemHandle[] = []
  for await (const file of folder.values()) files.push(file)
  await waitForFormerPage(files)
  await completeFirstStart(folder, files.length)
})

/** A try that failed is repeated at the next call. */
function once(work: () => Promise<void>): () => Promise<void> {
  let done: Promise<void> | undefined
  return () => {
    done ??= work().catch((error) => {
      done = undefined
      throw error
    })
    return done
  }
}

async function requirePrivateFiles(): Promise<void> {
  try {
    await navigator.storage.getDirectory()
  } catch (error) {
    throw new StorageUnavailableError('no_storage', error)
  }
}

const PATIENCE = 10_000
const PAUSE = 50

/**
 * Its SQLite holds the files for as long as it is busy, and after a refusal the library can't open them before
 * the next reload.
 */
async function waitForFormerPage(files: readonly FileSystemHandle[]): Promise<void> {
  const end = performance.now() + PATIENCE
  for (const file of files) {
    while (file instanceof FileSystemFileHandle && (await isHeld(file))) {
      if (performance.now() > end) return
      await new Promise((resolve) => setTimeout(resolve, PAUSE))
    }
  }
}

/** To write a file, the browser wants it for itself. Nothing is written. */
async function isHeld(file: FileSystemFileHandle): Promise<boolean> {
  try {
    const writing = await file.createWritable()
    await writing.abort()
    return false
  } catch (error) {
    return error instanceof DOMException && error.name === 'NoModificationAllowedError'
  }
}

/** How many files the library makes at its first start, and never again: after one broken off, too few for ever. */
const FILE_COUNT = 6

async function completeFirstStart(
  folder: FileSystemDirectoryHandle,
  fileCount: number,
): Promise<void> {
  if (fileCount === 0) return
  for (let count = fileCount; count < FILE_COUNT; count += 1) {
    await folder.getFileHandle(`spare-${count}`, { create: true })
  }
}
