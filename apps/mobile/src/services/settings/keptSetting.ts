/**
 * One setting as this device last knew it, for each business or shop. It is there when the application starts
 * without a network, and an edit made offline waits in it for the server.
 */

import { parseStoredJson } from '@corvane/shared/records'
import { z } from 'zod'
import { createLogger } from '../../log/logger'
import type { KeyValueStore } from '../../platform/keyValue'

export interface KeptValue<Value> {
  readonly value: Value
  /** Edited here, and not yet taken over by the server. */
  readonly isPending: boolean
  /** Whose edit waits: on this device somebody else may be signed in before it is sent. */
  readonly editorId?: string | undefined
  /** By this device's clock. */
  readonly editedAt?: number | undefined
}

export interface KeptSetting<Value> {
  /** Reads what earlier runs have kept. Until then nothing is stored. */
  readonly restore: (storage: Storage) => Promise<void>
  /** Shows the setting of this business or shop from now on; undefined: nobody is signed in. */
  readonly enter: (scope: string | undefined) => void
  readonly read: (scope: string) => KeptValue<Value> | undefined
  readonly keep: (scope: string, kept: KeptValue<Value>) => void
}

interface KeptSettingOptions<Value> {
  readonly key: string
  readonly schema: z.ZodType<Value>
  /** Hears the value of the entered scope; undefined while nothing is known. */
  readonly show: (value: Value | undefined) => void
}

type Storage = Pick<KeyValueStore, 'get' | 'set'>

const logger = createLogger('TenantSettings')

export function createKeptSetting<Value>({
  key,
  schema,
  show,
}: KeptSettingOptions<Value>): KeptSetting<Value> {
  const values = new Map<string, KeptValue<Value>>()
  const keptSchema = z.object({
    value: schema,
    isPending: z.boolean(),
    editorId: z.string().optional(),
    editedAt: z.number().optional(),
  })
  const storedSchema = z.record(z.string(), keptSchema)
  let storage: Storage | undefined
  let entered: string | undefined

  const read = (scope: string) => values.get(scope)
  const showEntered = () => show(entered === undefined ? undefined : read(entered)?.value)

  return {
    read,

    async restore(from) {
      const stored = storedSchema.safeParse(parseStoredJson(await from.get(key)))
      for (const [scope, kept] of Object.entries(stored.data ?? {})) values.set(scope, kept)
      storage = from
      showEntered()
    },

    enter(scope) {
      entered = scope
      showEntered()
    },

    keep(scope, kept) {
      values.set(scope, kept)
      if (scope === entered) showEntered()
      storage
        ?.set(key, JSON.stringify(Object.fromEntries(values)))
        .catch((error: unknown) => logger.warn('A setting could not be stored', error))
    },
  }
}
