/** Who changed a partner's opening balance, from what and to what. */

import {
  OPENING_BALANCE_RESOURCE,
  type OpeningBalancePartner,
  openingBalanceAdjustmentChangesSchema,
} from '@corvane/shared/ledger'
import { parseStoredJson } from '@corvane/shared/records'
import { type Database, Q } from '@nozbe/watermelondb'
import { readOpeningBalance } from '../../bookkeeping/services/openingBalance'
import { recordsOf } from '../../database/models'
import { isAnyOf } from '../../database/queries/fields'

/**
 * One adjustment: `before` and `after` are whole balances, not differences.
 */
export interface OpeningBalanceChange {
  readonly id: string
  readonly before: number
  readonly after: number
  readonly operatorName: string
  readonly operatedAt: Date
}

export interface OpeningBalanceAccount {
  readonly openingBalance: number
  /** The last change hasn't reached the server yet, and bars the next one. */
  readonly isPending: boolean
  /** The newest first. */
  readonly changes: readonly OpeningBalanceChange[]
}

/**
 * Joins three reads: the balance with the ids of its flows, the operation logs written for those
 * flows, and the users named in the logs. The steps depend on each other, so they run one after
 * another.
 */
export async function readOpeningBalanceAccount(
  database: Database,
  partner: OpeningBalancePartner,
): Promise<OpeningBalanceAccount> {
  const { openingBalance, isPending, flowIds } = await readOpeningBalance(database, partner)
  const logs = await recordsOf(database, 'operation_logs')
    .query(
      Q.where('tenant_id', partner.tenantId),
      Q.where('resource_type', OPENING_BALANCE_RESOURCE),
      isAnyOf('operation_logs', 'resource_id', flowIds),
      Q.sortBy('operated_at', Q.desc),
    )
    .fetch()
  // May hold the same user several times, or none for a log without one; the map below settles
  // both.
  const userIds = logs.map(({ userId }) => userId)
  const users = await recordsOf(database, 'users')
    .query(Q.where('tenant_id', partner.tenantId), isAnyOf('users', 'id', userIds))
    .fetch()
  const names = new Map(users.map(({ id, name }) => [id, name]))
  // A log whose stored changes don't fit the schema is left out of the history instead of failing
  // the whole read.
  const changes = logs.flatMap(({ id, changes, userId, operatedAt }) => {
    const stored = openingBalanceAdjustmentChangesSchema.safeParse(parseStoredJson(changes))
    if (!stored.success) return []
    // A log whose user isn't found is still listed, under the name '未知'.
    const operatorName = names.get(userId ?? '') ?? '未知'
    return [{ id, ...stored.data.openingBalance, operatorName, operatedAt }]
  })
  // `changes` keeps the order of the query, newest first, since `flatMap` doesn't reorder.
  return { openingBalance, isPending, changes }
}
