/** What the session works with. Handed in: the network and the synchronisation need the session in turn. */

import type { SyncPullReason } from '@corvane/shared/sync'
import type { Database } from '@nozbe/watermelondb'
import type { ShowAlert } from '../../platform/alertQueue'
import type { KeyValueStore } from '../../platform/keyValue'
import type { AuthApi } from './authApi'

export interface SessionNeeds {
  readonly api: AuthApi
  readonly sync: SessionSync
  readonly keyValue: Pick<KeyValueStore, 'get' | 'set' | 'remove'>
  readonly showAlert: ShowAlert
  /** Throws while the database isn't open. */
  readonly getDatabase: () => Database
  /** Pictures and what else was made or downloaded. */
  readonly removeFiles: () => Promise<void>
}

export interface SessionSync {
  readonly requestSync: (reason: SyncPullReason) => Promise<unknown>
  readonly haltSync: (reason: string) => void
  readonly reinitializeSync: () => void
  /** Answers when no run touches the database any more. */
  readonly whenIdle: () => Promise<unknown>
  readonly hasEverSynced: () => boolean
}
