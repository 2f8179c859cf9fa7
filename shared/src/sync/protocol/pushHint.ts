/** After a colleague's write the server nudges the other devices to pull; this is the message it sends. */

import { uuidSchema } from '../../records/fields'
import { parseStoredJson } from '../../records/storedJson'
import { readNumber } from '../rows/readNumber'
import { trimmedText } from '../rows/recordFields'

export const JPUSH_SYNC_HINT_TYPE = 'sync_hint'
/** The most aliases one push message may address. */
export const JPUSH_ALIAS_AUDIENCE_LIMIT = 1000

export interface JpushSyncHintPayload {
  readonly type: typeof JPUSH_SYNC_HINT_TYPE
  readonly tenantId: string
  /** This user's devices ignore the hint. Empty: whoever gets it pulls. */
  readonly excludeUserId: string
  /** In milliseconds. */
  readonly hintAt: number
}

export type JpushSyncHintDecision =
  | { readonly accept: true }
  | { readonly accept: false; readonly reason: 'no_session' | 'tenant_mismatch' | 'self_excluded' }

export interface HintReceiver {
  readonly tenantId?: string | null | undefined
  readonly userId?: string | null | undefined
}

export function buildJpushSyncHintPayload(write: {
  readonly tenantId: string
  readonly excludeUserId: string
  readonly hintAt?: number | undefined
}): JpushSyncHintPayload {
  return {
    type: JPUSH_SYNC_HINT_TYPE,
    tenantId: write.tenantId,
    excludeUserId: write.excludeUserId,
    hintAt: write.hintAt ?? Date.now(),
  }
}

/** Aliases hold letters and digits only, so the id goes without its dashes. */
export function encodeJpushUserAlias(userId: string): string | undefined {
  const id = userId.trim()
  if (!uuidSchema.safeParse(id).success) return undefined
  return `u${id.replaceAll('-', '').toLowerCase()}`
}

export function collectJpushUserAliases(
  userIds: readonly string[],
  options: { readonly excludeUserId?: string | undefined } = {},
): readonly string[] {
  const aliases = new Set(userIds.flatMap((userId) => encodeJpushUserAlias(userId) ?? []))
  aliases.delete(encodeJpushUserAlias(options.excludeUserId ?? '') ?? '')
  return [...aliases]
}

export function parseJpushSyncHintPayload(message: unknown): JpushSyncHintPayload | undefined {
  const outer = toRecord(message)
  const hint = [toRecord(outer?.extras), toRecord(outer?.content), outer].find(
    (candidate) => candidate?.type === JPUSH_SYNC_HINT_TYPE,
  )
  const tenantId = trimmedText(hint?.tenantId)
  const hintAt = readNumber(hint?.hintAt)
  if (typeof hint?.excludeUserId !== 'string' || tenantId === '' || hintAt === undefined) {
    return undefined
  }
  return {
    type: JPUSH_SYNC_HINT_TYPE,
    tenantId,
    excludeUserId: hint.excludeUserId.trim(),
    hintAt,
  }
}

export function describeJpushSyncHintDecision(
  hint: JpushSyncHintPayload,
  current: HintReceiver,
): JpushSyncHintDecision {
  if (!current.tenantId || !current.userId) return { accept: false, reason: 'no_session' }
  if (hint.tenantId !== current.tenantId) return { accept: false, reason: 'tenant_mismatch' }
  if (hint.excludeUserId === current.userId) return { accept: false, reason: 'self_excluded' }
  return { accept: true }
}

export function shouldAcceptJpushSyncHint(
  hint: JpushSyncHintPayload,
  current: HintReceiver,
): boolean {
  return describeJpushSyncHintDecision(hint, current).accept
}

/** Phone makers hand the message over as an object or as its text, differing by system version. */
function toRecord(value: unknown): Readonly<Record<string, unknown>> | undefined {
  const parsed = typeof value === 'string' ? parseStoredJson(value) : value
  if (typeof parsed !== 'object' || parsed === null || Array.isArray(parsed)) return undefined
  return { ...parsed }
}
