/** Whose records the local database holds. The marker outlives a sign-out, so that the next user never sees them. */

import { parseStoredJson } from '@corvane/shared/records'
import { z } from 'zod'
import { createLogger } from '../../log/logger'
import type { SessionNeeds } from './sessionNeeds'

export const LOCAL_DATA_OWNER_STORAGE_KEY = 'local-data-owner'

const ownerSchema = z.object({ userId: z.string(), tenantId: z.string() })

export type LocalDataOwner = Readonly<z.infer<typeof ownerSchema>>
type Storage = Pick<SessionNeeds, 'keyValue'>

const logger = createLogger('LocalSessionDataOwnerService')
/** As far as the running application knows. */
let known: LocalDataOwner | undefined

export async function getLocalDataOwner({
  keyValue,
}: Storage): Promise<LocalDataOwner | undefined> {
  const text = await keyValue.get(LOCAL_DATA_OWNER_STORAGE_KEY)
  if (text === null) return undefined
  const owner = ownerSchema.safeParse(parseStoredJson(text)).data
  if (!owner) logger.warn('Invalid local data owner marker, ignoring')
  known = owner
  return owner
}

export function setLocalDataOwner(
  { keyValue }: Storage,
  { userId, tenantId }: LocalDataOwner,
): Promise<void> {
  known = { userId, tenantId }
  return keyValue.set(LOCAL_DATA_OWNER_STORAGE_KEY, JSON.stringify({ userId, tenantId }))
}

/** When the browser has forgotten it, but not the records. */
export async function storeLocalDataOwnerAgain(storage: Storage): Promise<void> {
  if (known) await setLocalDataOwner(storage, known)
}

export function clearLocalDataOwner({ keyValue }: Storage): Promise<void> {
  known = undefined
  return keyValue.remove(LOCAL_DATA_OWNER_STORAGE_KEY)
}

export function ownerOf(user: { readonly id: string; readonly tenantId: string }): LocalDataOwner {
  return { userId: user.id, tenantId: user.tenantId }
}

export function isSameOwner(a: LocalDataOwner, b: LocalDataOwner): boolean {
  return a.userId === b.userId && a.tenantId === b.tenantId
}
