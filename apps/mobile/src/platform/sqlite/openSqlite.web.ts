import { type OpenSqlite, StorageUnavailableError } from './connection'
import { openExpoSqlite } from './expoSqlite'

export const openSqlite: OpenSqlite = async (databaseName) => {
  await claimStorage()
  return openExpoSqlite(databaseName)
}

let claim: Promise<void> | undefined

/** The browser's files belong to one tab at a time. The claim lasts until the page is gone. */
function claimStorage(): Promise<void> {
  claim ??= takeStorage().catch((error) => {
    claim = undefined
    throw error
  })
  return claim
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
