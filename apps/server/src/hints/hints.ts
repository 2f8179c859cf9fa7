/**
 * Tells the other devices of a business that there is something to pull. They also pull by the clock, so a hint
 * that gets lost costs time and nothing else.
 */

import { USER_STATUS } from '@corvane/shared/records'
import {
  buildJpushSyncHintPayload,
  collectJpushUserAliases,
  encodeJpushUserAlias,
  parseJpushSyncHintPayload,
} from '@corvane/shared/sync'
import type { FastifyBaseLogger } from 'fastify'
import type { Database } from '../database/database'

export interface Hints {
  /** After the commit of what the user wrote. Whoever waits for an answer doesn't wait for this. */
  announce(write: { readonly tenantId: string; readonly userId: string }): void
  /** The device gets the hints for its user until the returned function is called. */
  connect(userId: string, device: HintedDevice): () => void
}

export interface HintedDevice {
  send(message: string): void
}

/** A busy shop writes many times a second, and one hint makes the devices pull all of it. */
const PAUSE = 500

/** The devices may be connected to another server than the one that took the write. */
export function createHints(database: Database, log: FastifyBaseLogger): Hints {
  const devicesByAlias = new Map<string, Set<HintedDevice>>()
  const report = (error: unknown) =>
    log.warn({ err: error }, 'Devices could not be told of a change')

  async function tellColleagues(message: string): Promise<void> {
    const hint = parseJpushSyncHintPayload(message)
    if (!hint || devicesByAlias.size === 0) return
    const { tenantId, excludeUserId } = hint
    const members = await database.query<{ readonly id: string }>(
      'select id from users where tenant_id = $1 and not is_deleted and status <> $2',
      [tenantId, USER_STATUS.DISABLED],
    )
    const userIds = members.map(({ id }) => id)
    for (const alias of collectJpushUserAliases(userIds, { excludeUserId })) {
      for (const device of devicesByAlias.get(alias) ?? []) device.send(message)
    }
  }

  /** Who has written since the last hint, for businesses that were hinted at a moment ago. */
  const laterWriters = new Map<string, Set<string>>()

  function announce(tenantId: string, excludeUserId: string): void {
    const hint = buildJpushSyncHintPayload({ tenantId, excludeUserId })
    database.announce(JSON.stringify(hint)).catch(report)
    laterWriters.set(tenantId, new Set())
    setTimeout(() => {
      const [writer, ...others] = laterWriters.get(tenantId) ?? []
      laterWriters.delete(tenantId)
      if (writer) announce(tenantId, others.length > 0 ? '' : writer)
    }, PAUSE).unref()
  }

  database.listen((message) => tellColleagues(message).catch(report))
  return {
    announce({ tenantId, userId }) {
      const later = laterWriters.get(tenantId)
      if (later) later.add(userId)
      else announce(tenantId, userId)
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
