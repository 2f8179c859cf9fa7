/**
 * Remembers in key-value storage which figures changed since a projection was last ready, so that only
 * those are computed anew. Hints are optional: the database alone knows whether a projection is right, and
 * without hints it is built as a whole. So nothing here ever fails towards its caller.
 */

import type { KeyValueStore } from '../../platform/keyValue'
import { normalizeError } from '../normalizeError'
import type { ProjectionHintScope, ProjectionKind } from './engine/types'
import {
  appendHintReceipt,
  EMPTY_HINT_DOCUMENT,
  hintEntryOf,
  isScopeOfKind,
  type ProjectionHintDocument,
  type ProjectionHintEntry,
  type ProjectionHintReceipt,
  parseHintDocument,
  projectionHintUtf8Bytes,
  withoutTenant,
} from './hintDocument'

/**
 * Each kind has its own key, and with it its own document, byte budget and queue.
 */
export const PROJECTION_HINT_KEYS: Readonly<Record<ProjectionKind, string>> = {
  inventory: 'inventory_projection_hints_v2',
  partnerAccount: 'partner_account_projection_hints_v2',
}

export interface ProjectionHintStore {
  /**
   * Receipts of one kind must come in the order of their commits, since each is checked against
   * the entry that the one before left.
   */
  recordProjectionHints(receipts: readonly ProjectionHintReceipt[]): Promise<void>
  /** The changed scopes, or null when they don't lead up to this meta id. */
  readProjectionHints(state: HintedState): Promise<readonly ProjectionHintScope[] | null>
  /**
   * Removes the tenant's entry if it leads to exactly this meta id. An entry that a later commit
   * has extended stays.
   */
  acknowledgeProjectionHints(state: Omit<HintedState, 'projectionVersion'>): Promise<void>
  clearProjectionHints(): Promise<void>
}

/** The state of a projection that hints have to lead up to. */
interface HintedState {
  readonly kind: ProjectionKind
  readonly tenantId: string
  readonly metaId: string
  readonly projectionVersion: number
}

export interface ProjectionHintStoreOptions {
  readonly storage: Pick<KeyValueStore, 'get' | 'set' | 'remove'>
  readonly warn: (message: string, error: unknown) => void
  readonly recordSessionDiagnostic: (
    event: string,
    fields: Readonly<Record<string, unknown>>,
  ) => void
}

const KINDS = ['inventory', 'partnerAccount'] as const

/**
 * The queues belong to the store that is created here. Two stores over the same storage would not
 * wait for each other, and one could overwrite what the other has just recorded.
 */
export function createProjectionHintStore({
  storage,
  warn,
  recordSessionDiagnostic,
}: ProjectionHintStoreOptions): ProjectionHintStore {
  const lastOperations: Record<ProjectionKind, Promise<unknown>> = {
    inventory: Promise.resolve(),
    partnerAccount: Promise.resolve(),
  }

  /** One operation after another for each kind; a failed one answers with undefined. */
  function enqueue<Answer>(
    kind: ProjectionKind,
    operation: () => Promise<Answer>,
  ): Promise<Answer | undefined> {
    // The catch is part of the promise that is kept as the last operation, so that one never
    // rejects and the next operation runs after a failure too.
    const answer = lastOperations[kind].then(operation).catch((error: unknown) => {
      recordSessionDiagnostic('projection.hints_operation_failed', {
        kind,
        error: normalizeError(error).message.slice(0, 300),
      })
      warn('Optional projection hints unavailable; database metadata retains recovery', error)
      return undefined
    })
    // Set before anything is awaited, so calls made in the same tick line up in the order of their
    // calls. Reading, changing and writing a document thus happens without another operation of
    // that kind in between.
    lastOperations[kind] = answer
    return answer
  }

  // A successful read is reported only for recovery; a failed one is reported for both purposes,
  // then thrown on. `record` answers it with an empty document, while reading and acknowledging
  // leave it to the queue.
  async function readDocument(
    kind: ProjectionKind,
    purpose: 'maintenance' | 'recovery',
  ): Promise<ProjectionHintDocument> {
    const key = PROJECTION_HINT_KEYS[kind]
    const startedAt = Date.now()
    try {
      // A missing key counts as empty text and gives the empty document, not an error.
      const text = (await storage.get(key)) ?? ''
      if (purpose === 'recovery') {
        recordSessionDiagnostic('projection.hints_storage_read', {
          kind,
          key,
          found: text !== '',
          bytes: projectionHintUtf8Bytes(text),
          durationMs: Date.now() - startedAt,
        })
      }
      return text === '' ? EMPTY_HINT_DOCUMENT : parseHintDocument(text)
    } catch (error) {
      recordSessionDiagnostic('projection.hints_storage_read_failed', {
        kind,
        purpose,
        durationMs: Date.now() - startedAt,
        error: normalizeError(error).message.slice(0, 300),
      })
      throw error
    }
  }

  async function writeDocument(
    kind: ProjectionKind,
    document: ProjectionHintDocument,
  ): Promise<void> {
    const text = JSON.stringify(document)
    try {
      await storage.set(PROJECTION_HINT_KEYS[kind], text)
    } catch (error) {
      recordSessionDiagnostic('projection.hints_storage_write_failed', {
        kind,
        bytes: projectionHintUtf8Bytes(text),
        error: normalizeError(error).message,
      })
      throw error
    }
  }

  async function record(
    kind: ProjectionKind,
    receipts: readonly ProjectionHintReceipt[],
  ): Promise<void> {
    // Whatever can't be read is replaced as a whole by the write below, with the entries of all
    // tenants. They lose only the shortcut and are rebuilt.
    let document = await readDocument(kind, 'maintenance').catch((error: unknown) => {
      warn('Discarding invalid optional projection hints', error)
      return EMPTY_HINT_DOCUMENT
    })
    for (const receipt of receipts) {
      const { tenantId } = receipt
      const appended = appendHintReceipt(document, receipt)
      // Taken over even when hints were discarded, since the tenant's old entry has to go from the
      // storage as well.
      document = appended.document
      if (appended.discarded) {
        const fields = { kind, tenantId, ...appended.discarded }
        recordSessionDiagnostic('projection.hints_discarded', fields)
      }
    }
    // One write for all receipts, also when every one of them was dropped: the stored entries must
    // not outlive that.
    await writeDocument(kind, document)
  }

  return {
    async recordProjectionHints(receipts) {
      await Promise.all(
        KINDS.map((kind) => {
          const ofKind = receipts.filter((receipt) => receipt.kind === kind)
          // A kind without receipts gives false, which `Promise.all` accepts, and its storage is
          // neither read nor written.
          return ofKind.length > 0 && enqueue(kind, () => record(kind, ofKind))
        }),
      )
    },

    async readProjectionHints(state) {
      const { kind, tenantId, metaId, projectionVersion } = state
      // Undefined stands both for hints that don't fit and for a failed operation; the caller gets
      // null in either case.
      const scopes = await enqueue(kind, async () => {
        const entry = hintEntryOf(await readDocument(kind, 'recovery'), tenantId)
        const reason = reasonAgainst(entry, state)
        recordSessionDiagnostic('projection.hints_recovery_decision', {
          kind,
          tenantId,
          metaId,
          hintTo: entry?.to,
          storedVersion: entry?.projectionVersion,
          requiredVersion: projectionVersion,
          usable: reason === null,
          reason,
          scopeCount: entry?.scopes.length ?? 0,
        })
        return reason === null ? entry?.scopes : undefined
      })
      return scopes ?? null
    },

    async acknowledgeProjectionHints({ kind, tenantId, metaId }) {
      await enqueue(kind, async () => {
        const document = await readDocument(kind, 'maintenance')
        // A missing entry has no `to` and ends here too, without a write. With an entry up to m2,
        // acknowledging m1 changes nothing, because the scopes that led to m2 are still needed.
        if (hintEntryOf(document, tenantId)?.to !== metaId) return
        await writeDocument(kind, withoutTenant(document, tenantId))
      })
    },

    async clearProjectionHints() {
      // Goes through the queues, so that a recording begun earlier can't store its document after
      // the removal.
      await Promise.all(
        KINDS.map((kind) => enqueue(kind, () => storage.remove(PROJECTION_HINT_KEYS[kind]))),
      )
    },
  }
}

/**
 * Gives the first reason that applies, or null when the scopes can be used. The meta id is
 * compared before the version, so an entry that differs in both is reported as a meta id mismatch.
 */
function reasonAgainst(
  entry: ProjectionHintEntry | undefined,
  { kind, metaId, projectionVersion }: HintedState,
): string | null {
  if (!entry) return 'tenant_entry_missing'
  if (entry.to !== metaId) return 'meta_id_mismatch'
  if (entry.projectionVersion !== projectionVersion) return 'version_mismatch'
  // Needs its own check, because `every` below is true for an empty list.
  if (entry.scopes.length === 0) return 'empty_scopes'
  if (!entry.scopes.every((scope) => isScopeOfKind(scope, kind))) return 'scope_kind_mismatch'
  return null
}
