/** Whether voided documents are listed, for everybody on this device. */

import { create } from 'zustand'
import { createJSONStorage, persist } from 'zustand/middleware'
import { createLogger } from '../../log/logger'
import type { KeyValueStore } from '../../platform/keyValue'

interface DocumentListPrefs {
  readonly hideVoidedDocs: boolean
  /** Lists wait for it: they would otherwise load twice. */
  readonly hasHydrated: boolean
  readonly setHideVoidedDocs: (hideVoidedDocs: boolean) => void
}

const logger = createLogger('DocumentListPrefs')

/**
 * Takes the storage as an argument, so that a test can hand in one held in memory.
 */
export function createDocumentListPrefsStore(storage: KeyValueStore) {
  const useStore = create<DocumentListPrefs>()(
    persist(
      (set) => ({
        hideVoidedDocs: true,
        hasHydrated: false,
        setHideVoidedDocs: (hideVoidedDocs) => set({ hideVoidedDocs }),
      }),
      {
        name: 'document-list-prefs',
        version: 1,
        // Leaves hasHydrated out of what is saved, as a new start has to begin with false.
        partialize: ({ hideVoidedDocs }) => ({ hideVoidedDocs }),
        // Runs when the saved version isn't the current one, and drops the saved choice for the
        // default.
        migrate: () => ({ hideVoidedDocs: true }),
        // The inner function runs once reading has ended, also when it failed, so waiting lists
        // are released either way. By then useStore is assigned, as the storage answers
        // asynchronously.
        onRehydrateStorage: () => () => useStore.setState({ hasHydrated: true }),
        storage: createJSONStorage(() => ({
          getItem: (key) => storage.get(key),
          // A failed write is logged and goes no further: the choice holds in memory until the
          // next start.
          setItem: (key, text) =>
            storage.set(key, text).catch((error) => logger.warn('Not kept', { key, error })),
          removeItem: (key) => storage.remove(key),
        })),
      },
    ),
  )
  return useStore
}
