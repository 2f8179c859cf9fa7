import { type DeleteSqlite, type OpenSqlite, StorageUnavailableError } from './connection'
import { deleteExpoSqlite, openExpoSqlite } from './expoSqlite'

export const openSqlite: OpenSqlite = async (databaseName) => {
  await claimStorage()
  await prepareFiles()
  return openExpoSqlite(databaseName)
}

export const deleteSqlite: DeleteSqlite = async (databaseName) => {
  await claimStorage()
  await prepareFiles()
  await deleteExpoSqlite(databaseName)
}

/** The browser's files belong to one tab at a time. The claim lasts until the page is gone. */
const claimStorage = once(takeStorage)

/** From then on this page itself holds the files. */
const prepareFiles = once(readyFiles)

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

async function takeStorage(): Promise<void> {
  if (!window.isSecureContext) throw new StorageUnavailableError('insecure_page')
  await requirePrivateFiles()
  await new Promise<void>((resolve, reject) => {
    const held = navigator.locks.request('corvane-storage', { ifAvailable: true }, (lock) => {
      if (lock === null) throw new StorageUnavailableError('in_use')
      resolve()
      return new Promise<never>(() => {})
    })
    held.catch(reject)
  })
}

async function requirePrivateFiles(): Promise<void> {
  try {
    await navigator.storage.getDirectory()
  } catch (error) {
    throw new StorageUnavailableError('no_storage', error)
  }
}

/** Where the library keeps its files, and how many it makes at its first start. */
const FOLDER = 'expo-sqlite'
const FILE_COUNT = 6
const PATIENCE = 10_000
const PAUSE = 50

/**
 * A page may be left or reloaded at any moment, and the library doesn't expect it: SQLite holds the files for as
 * long as it is busy, and after a refusal the library can't open them before the next reload; of a first start
 * that was broken off there are too few for ever.
 */
async function readyFiles(): Promise<void> {
  const storage = await navigator.storage.getDirectory()
  const folder = await storage.getDirectoryHandle(FOLDER, { create: true })
  const end = performance.now() + PATIENCE
  let count = 0
  for await (const file of folder.values()) {
    count += 1
    while (file instanceof FileSystemFileHandle && (await isHeld(file))) {
      if (performance.now() > end) return
      await new Promise((resolve) => setTimeout(resolve, PAUSE))
    }
  }
  for (; count > 0 && count < FILE_COUNT; count += 1) {
    await folder.getFileHandle(`spare-${count}`, { create: true })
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
