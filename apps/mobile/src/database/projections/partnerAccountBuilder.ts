/*
 * Writes partner balances to their table and checks them against the flows. `planScopes` updates
 * the partners that a change concerns: it does all its reading first and returns a function that
 * prepares the writes. `rebuildTenant` replaces all rows of a tenant by raw SQL, and
 * `differsFromLedger` compares without writing. The sums of all three go through the same mapper,
 * so signs and rounding agree between an update, a rebuild and a check.
 */
import { generateId } from '@corvane/shared/catalog'
import type { Database } from '@nozbe/watermelondb'
import { fetchByTenantAndFieldChunks } from '../queries/chunks'
import { type DerivedRow, prepareDerivedRows } from './derivedRows'
import type {
  ChangedRow,
  PrepareOperations,
  ProjectionBuilder,
  ProjectionHintScope,
} from './engine/types'
import { ledgerEntries } from './ledgerEntries'
import {
  ADJUSTED_PARTNERS_BALANCES_SQL,
  mapPartnerAccountProjectionActualRows,
  mapPartnerAccountProjectionExpectedRows,
  NAMED_PARTNERS_BALANCES_SQL,
  PARTNER_ACCOUNT_PROJECTION_ACTUAL_SQL,
  PARTNER_ACCOUNT_PROJECTION_EXPECTED_SQL,
  type PartnerAccountBalanceRow,
  partnerAccountProjectionRequiresRebuild,
} from './partnerAccount'
import { fetchSqlRows } from './projectionRows'
import { uniqueStrings } from './unique'

/** Keeps the balance of each partner in each shop. */
export const partnerAccountProjectionBuilder: ProjectionBuilder = {
  planScopes,
  rebuildTenant,
  differsFromLedger,
}

/** Named partners' balances are added up in every shop, and new flows added to those of the others. */
async function planScopes(
  database: Database,
  tenantId: string,
  scopes: readonly ProjectionHintScope[],
  ledgerChanges: readonly ChangedRow[] = [],
): Promise<PrepareOperations> {
  // An overwritten flow yields two entries, -1 for the old row and 1 for the new, so its account
  // ends up among those that lost a flow.
  const entries = ledgerEntries(tenantId, ledgerChanges, 'partner_id')
  // An account that lost a flow may have none left, and then it has no balance: the difference can't tell.
  const lostFlow = entries.filter(({ sign }) => sign === -1).map(({ account }) => account)
  // Just the partner id of a scope is used. Its shop and type are left aside, because the query
  // adds up all accounts of that partner.
  const addedUp = new Set([...scopes.map(({ id }) => id), ...lostFlow])
  // A partner must not be in both groups, or two results would claim the same balance row. What
  // remains has sign 1 throughout, since an account with a -1 entry is in `addedUp`, so the
  // amounts can be added as they stand.
  const newFlows = entries.filter(({ account }) => !addedUp.has(account))
  // Their flows needn't be read again: a customer's balance of 200 and a new flow of -50 make 150.
  // For a supplier 200 goes in as -200, and a new flow of -5 makes it 205.
  const adjusted = uniqueStrings(newFlows.map(({ account }) => account))

  const [sums, adjustedSums, balances] = await Promise.all([
    addedUp.size > 0
      ? fetchOwed(database, NAMED_PARTNERS_BALANCES_SQL, [tenantId, JSON.stringify([...addedUp])])
      : [],
    fetchOwed(database, ADJUSTED_PARTNERS_BALANCES_SQL, [
      tenantId,
      JSON.stringify(adjusted),
      JSON.stringify(newFlows.map(({ row }) => row)),
    ]),
    fetchByTenantAndFieldChunks(database, 'partner_account_balances', tenantId, 'partner_id', [
      ...addedUp,
      ...adjusted,
    ]),
  ])
  // Nothing asynchronous is left to do here, so the caller can prepare and batch the records in
  // one go within a write.
  return () =>
    prepareDerivedRows(
      database,
      'partner_account_balances',
      ['shop_id', 'partner_type', 'partner_id'],
      balances,
      [...sums, ...adjustedSums].map((row) => toDerivedRow(tenantId, row)),
    )
}

async function fetchOwed(
  database: Database,
  sql: string,
  values: readonly string[],
): Promise<readonly PartnerAccountBalanceRow[]> {
  return mapPartnerAccountProjectionExpectedRows(await fetchSqlRows(database, sql, values))
}

/**
 * The sums are read before the old rows are deleted, so a failing query leaves the balances
 * untouched. Deletion and insertion are handed over in a single call.
 */
async function rebuildTenant(database: Database, tenantId: string): Promise<void> {
  const owed = await fetchOwed(database, PARTNER_ACCOUNT_PROJECTION_EXPECTED_SQL, [tenantId])
  // Raw SQL bypasses the models, which would otherwise assign ids. Each rebuild therefore gives
  // the rows new ones.
  const rows = owed.map((row) => ({ ...toDerivedRow(tenantId, row), id: generateId() }))
  await database.adapter.unsafeExecute({
    sqls: [
      ['DELETE FROM partner_account_balances WHERE tenant_id = ?', [tenantId]],
      [INSERT_BALANCES_SQL, [Date.now(), JSON.stringify(rows)]],
    ],
  })
}

/** Values: time, list of rows. */
const INSERT_BALANCES_SQL = `
  INSERT INTO partner_account_balances
    (id, _status, _changed, updated_at, tenant_id, shop_id, partner_type, partner_id, balance)
  SELECT value->>'id', 'created', '', ?, value->>'tenant_id', value->>'shop_id',
    value->>'partner_type', value->>'partner_id', value->>'balance'
  FROM json_each(?)`

/**
 * An account paid down to 0 is expected to have its row as well, so a missing row counts as a
 * difference even then.
 */
async function differsFromLedger(database: Database, tenantId: string): Promise<boolean> {
  const [flows, balances] = await Promise.all([
    fetchSqlRows(database, PARTNER_ACCOUNT_PROJECTION_EXPECTED_SQL, [tenantId]),
    fetchSqlRows(database, PARTNER_ACCOUNT_PROJECTION_ACTUAL_SQL, [tenantId]),
  ])
  return partnerAccountProjectionRequiresRebuild(
    mapPartnerAccountProjectionExpectedRows(flows),
    mapPartnerAccountProjectionActualRows(balances),
  )
}

function toDerivedRow(
  tenantId: string,
  { shopId, partnerType, partnerId, balance }: PartnerAccountBalanceRow,
): DerivedRow<'partner_account_balances'> {
  return {
    tenant_id: tenantId,
    shop_id: shopId,
    partner_type: partnerType,
    partner_id: partnerId,
    balance,
  }
}
