/** What a user's next post begins with, kept on this device. */

import { parseStoredJson } from '@corvane/shared/records'
import { z } from 'zod'
import type { KeyValueStore } from '../../platform/keyValue'
import type { NewArrivalFormDefaults } from './postForm'

type Storage = Pick<KeyValueStore, 'get' | 'set'>

const schema = z.object({
  marketplace: z.string().optional(),
  category: z.string().optional(),
  shopAddress: z.string().optional(),
})

/**
 * The user id is part of the key, so accounts sharing a device don't get each other's defaults.
 */
const keyOf = (userId: string) => `new-arrival-defaults:${userId}`

export async function readPostDefaults(
  storage: Storage,
  userId: string,
): Promise<NewArrivalFormDefaults> {
  // One field of the wrong type fails the whole parse, so a numeric category also discards a good
  // marketplace and the form starts blank.
  return schema.safeParse(parseStoredJson(await storage.get(keyOf(userId)))).data ?? {}
}

export function keepPostDefaults(
  storage: Storage,
  userId: string,
  defaults: NewArrivalFormDefaults,
): Promise<void> {
  // JSON.stringify omits undefined fields, so they come back as absent, which the optional schema
  // accepts.
  return storage.set(keyOf(userId), JSON.stringify(defaults))
}
