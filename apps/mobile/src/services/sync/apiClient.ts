/** The two requests of synchronisation. Rows have the names of their columns here, and camelCase on their way. */

import {
  API_ENDPOINTS,
  camelToSnake,
  createApiSuccessSchema,
  REQUEST_HEADERS,
  snakeToCamel,
} from '@corvane/shared/records'
import {
  type SyncChanges,
  type SyncPullAnswer,
  type SyncPullRequest,
  type SyncPushAnswer,
  type SyncPushRequest,
  type SyncRecord,
  syncPullAnswerSchema,
  syncPushAnswerSchema,
} from '@corvane/shared/sync'

export interface SyncSession {
  /** Aborted when the session ends. */
  readonly signal: AbortSignal
  /** A request goes out with this token or not at all. */
  readonly sessionToken: string
  /** Where the rows belong, if not to the shop in which the user works. */
  readonly shopId?: string | undefined
}

export interface SyncHttpRequest extends Omit<SyncSession, 'shopId'> {
  readonly url: string
  readonly method: 'POST'
  readonly body: unknown
  readonly headers: Readonly<Record<string, string>>
  readonly timeoutMs: number
}

export interface SyncApiClient {
  readonly pull: (request: SyncPullRequest, session: SyncSession) => Promise<SyncPullAnswer>
  readonly push: (request: SyncPushRequest, session: SyncSession) => Promise<SyncPushAnswer>
}

/** A page of a large shop, or a week's sales, over a weak network. */
const TIMEOUT_MS = 60_000

/** `send` answers with the body, and fails when the server refuses the request. */
export function createSyncApiClient(
  send: (request: SyncHttpRequest) => Promise<unknown>,
): SyncApiClient {
  const post = (url: string, body: unknown, { signal, sessionToken, shopId }: SyncSession) => {
    const headers: SyncHttpRequest['headers'] = shopId ? { [REQUEST_HEADERS.shopId]: shopId } : {}
    return send({ url, method: 'POST', body, headers, signal, sessionToken, timeoutMs: TIMEOUT_MS })
  }
  return {
    async pull(request, session) {
      const body = await post(API_ENDPOINTS.SYNC.PULL, request, session)
      const { data } = pullBodySchema.parse(body)
      return { ...data, changes: renameFields(data.changes, columnName) }
    },
    async push(request, session) {
      const changes = renameFields(request.changes, fieldName)
      const body = await post(API_ENDPOINTS.SYNC.PUSH, { ...request, changes }, session)
      return pushBodySchema.parse(body).data
    },
  }
}

const pullBodySchema = createApiSuccessSchema(syncPullAnswerSchema)
const pushBodySchema = createApiSuccessSchema(syncPushAnswerSchema)

const columnName = remembered(camelToSnake)
/** `_status` and `_changed` are the object layer's own and keep their names. */
const fieldName = remembered((column) => (column.startsWith('_') ? column : snakeToCamel(column)))

/** Gives copies: what was sent is compared with the stored rows later on. */
function renameFields(changes: SyncChanges, nameOf: (key: string) => string): SyncChanges {
  const rename = (row: SyncRecord): SyncRecord => {
    const renamed: Record<string, unknown> = {}
    for (const key of Object.keys(row)) renamed[nameOf(key)] = row[key]
    return { ...renamed, id: row.id }
  }
  return Object.fromEntries(
    Object.entries(changes).map(([table, { created, updated, deleted }]) => [
      table,
      { created: created.map(rename), updated: updated.map(rename), deleted },
    ]),
  )
}

/** A few hundred names come a million times in a first pull. */
function remembered(nameOf: (key: string) => string): (key: string) => string {
  const names = new Map<string, string>()
  return (key) => {
    const known = names.get(key)
    if (known !== undefined) return known
    const name = nameOf(key)
    names.set(key, name)
    return name
  }
}
