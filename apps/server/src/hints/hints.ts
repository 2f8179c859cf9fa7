/**
 * Tells the other devices of a business that there is something to pull. They also pull by the clock, so a hint
 * that gets lost costs time and nothing else.
 */

import { parseStoredJson, USER_STATUS } from '@corvane/shared/records'
import {
  buildJpushSyncHintPayload,
  collectJpushUserAliases,
  encodeJpushUserAlias,
  parseJpushSyncHintPayload,
} from '@corvane/shared/sync'
import type { FastifyBaseLogger } from 'fastify'
import { z } from 'zod'
import { hashToken } from '../accounts/tokens'
import type { Database } from '../database/database'

export interface Hints {
  /** After the commit of what a device wrote. Whoever waits for an answer doesn't wait for this. */
  announce(write: { readonly tenantId: string; readonly token?: string | undefined }): void
  /** The device gets the hints for its user until the returned function is called. */
  connect(userId: string, device: HintedDevice): () => void
}

export interface HintedDevice {
  /** Of its session, by which it is told apart from the user's other devices. */
  readonly token: string
  send(message: string): void
}

/** Between servers. Missing when several devices have written. */
const writerSchema = z.object({ writer: z.string().optional() })

/** A busy shop writes many times a second, and one hint makes the devices pull all of it. */
const PAUSE = 500

/** The devices may be connected to another server than the one that took the write. */
export function createHints(database: Database, log: FastifyBaseLogger): Hints {
  const devicesByAlias = new Map<string, Set<HintedDevice>>()
  const report = (error: unknown) =>
    log.warn({ err: error }, 'Devices could not be told of a change')

  async function tellOthers(message: string): Promise<void> {
    const hint = parseJpushSyncHintPayload(message)
    const { writer } = writerSchema.parse(parseStoredJson(message))
    if (!hint || devicesByAlias.size === 0) return
    const { tenantId, excludeUserId } = hint
    const members = await database.query<{ readonly id: string }>(
      'select id from users where tenant_id = $1 and not is_deleted and status <> $2',
      [tenantId, USER_STATUS.DISABLED],
    )
    const userIds = members.map(({ id }) => id)
    for (const alias of collectJpushUserAliases(userIds, { excludeUserId })) {
      for (const device of devicesByAlias.get(alias) ?? []) {
        if (hashToken(device.token) !== writer) device.send(JSON.stringify(hint))
      }
    }
  }

  /** Which devices have written since the last hint, for businesses that were hinted at a moment ago. */
  const laterWriters = new Map<string, Set<string>>()

  function announce(tenantId: string, writer?: string): void {
    // A device ignores what names its user, and the writer may have another one.
    const hint = buildJpushSyncHintPayload({ tenantId, excludeUserId: '' })
    database.announce(JSON.stringify({ ...hint, writer })).catch(report)
    laterWriters.set(tenantId, new Set())
    setTimeout(() => {
      const [later, ...others] = laterWriters.get(tenantId) ?? []
      laterWriters.delete(tenantId)
      if (later) announce(tenantId, others.length > 0 ? undefined : later)
    }, PAUSE).unref()
  }

  database.listen((message) => tellOthers(message).catch(report))
  return {
    announce({ tenantId, token = '' }) {
      const later = laterWriters.get(tenantId)
      if (later) later.add(hashToken(token))
      else announce(tenantId, hashToken(token))
    },
    connect(userId, device) {
      const alias = encodeJpushUserAlias(userId)
      if (!alias) throw new Error('User ids are UUIDs')
      const devices = devicesByAlias.get(alias) ?? new Set()
      devicesByAlias.set(alias, devices.add(device))
      return () => {
        devices.delete(device)
        if (devices.size === 0) devicesByAlias.delete(alias)
      }
    },
  }
}
