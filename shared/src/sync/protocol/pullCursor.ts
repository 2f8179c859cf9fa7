/** A pull comes in pages; the cursor says where the next one begins, and the reason why the pull was asked for. */

import { decode, encodeURI as encodeUrlSafe } from 'js-base64'
import { z } from 'zod'
import { parseStoredJson } from '../../records/storedJson'
import { fnv1a } from './fnv1a'

export const SYNC_PULL_CURSOR_VERSION = 3
export const SYNC_PULL_PAGE_SIZE_DEFAULT = 2000
export const SYNC_PULL_PAGE_SIZE_MAX = 5000

const cursorSchema = z.object({
  v: z.literal(SYNC_PULL_CURSOR_VERSION),
  tenantId: z.string().min(1),
  /** Upper bound of the pull in time, in milliseconds: what changes later belongs to the next pull. */
  until: z.int().positive(),
  schemaVersion: z.int().min(1),
  planKey: z.string().min(1),
  table: z.string().min(1),
  /** Rows changed after this moment come next; null begins the table. */
  afterLastModifiedMs: z.int().min(0).nullable(),
})
export type SyncPullCursor = Readonly<z.infer<typeof cursorSchema>>

/** In the order of the trigger throttle. */
export const SYNC_PULL_REASONS = [
  'manual',
  'app_resume',
  'interval',
  'network_reconnect',
  'post_login',
  'post_register',
  'post_sms_login',
  'post_shop_switch',
  'post_startup',
  'shop_management',
  'document_center_refresh',
  'post_write',
  'pre_create_check',
  'peer_write',
] as const
export type SyncPullReason = (typeof SYNC_PULL_REASONS)[number]

export const SYNC_PULL_REASON_MAX_LENGTH = 64

export function encodeSyncPullCursor(cursor: SyncPullCursor): string {
  return encodeUrlSafe(JSON.stringify(cursor))
}

/**
 * Cursors come back from devices, so anything may arrive here. A sound cursor still proves nothing:
 * whoever pages by it compares its tenant and plan with those of the request.
 */
export function decodeSyncPullCursor(text: string): SyncPullCursor | undefined {
  const json = decodeUrlSafe(text)
  if (json === undefined) return undefined
  return cursorSchema.safeParse(parseStoredJson(json)).data
}

/** Tells two pull plans apart by 8 hexadecimal digits. */
export function buildSyncPullPlanKey(parts: readonly string[]): string {
  return fnv1a(parts.join('\u0000')).toString(16).padStart(8, '0')
}

export function normalizeSyncPullPageSize(pageSize: unknown): number {
  if (typeof pageSize !== 'number' || !Number.isFinite(pageSize)) return SYNC_PULL_PAGE_SIZE_DEFAULT
  return Math.min(Math.max(Math.floor(pageSize), 1), SYNC_PULL_PAGE_SIZE_MAX)
}

export function isSyncPullReason(value: unknown): value is SyncPullReason {
  return SYNC_PULL_REASONS.some((reason) => reason === value)
}

/** Newer devices may have reasons unknown here, so the form counts, not the list. */
export function normalizeSyncPullReason(value: unknown): string | undefined {
  if (typeof value !== 'string') return undefined
  const reason = value.trim()
  if (reason.length > SYNC_PULL_REASON_MAX_LENGTH) return undefined
  return /^[a-z][a-z0-9_]*$/.test(reason) ? reason : undefined
}

/** The decoder passes over what it can't read; only a text that encodes to itself again is whole. */
function decodeUrlSafe(text: string): string | undefined {
  if (!/^[A-Za-z0-9_-]+$/.test(text)) return undefined
  try {
    const decoded = decode(text)
    return encodeUrlSafe(decoded) === text ? decoded : undefined
  } catch {
    return undefined
  }
}
