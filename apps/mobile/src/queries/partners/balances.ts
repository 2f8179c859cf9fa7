/** What partners owe or are owed: from the projection, and while that isn't ready from all their flows. */

import {
  buildPartnerArBalanceCentsSql,
  type PartnerType,
  partnerArBalanceFromCents,
} from '@corvane/shared/ledger'
import { type Database, Q } from '@nozbe/watermelondb'
import { distinctUntilChanged, map, type Observable, of, switchMap } from 'rxjs'
import { recordsOf } from '../../database/models'
import { observeTables } from '../../database/objectLayer/liveQueries'
import {
  fetchProjectionReadiness,
  observeProjectionMetaReadiness$,
  PARTNER_ACCOUNT_PROJECTION_META,
} from '../../database/projections/meta'
import { aggregatePartnerBalancesFromProjectionRows } from '../../database/projections/partnerAccount'
import {
  fetchSqlRows,
  readRowNumber,
  readRowString,
} from '../../database/projections/projectionRows'
import { fetchFields, isAnyOf } from '../../database/queries/fields'
import { ofShop } from '../../database/queries/liveRows'
import { registerSessionCache } from '../../services/session/sessionCaches'
import { SharedStreams } from '../sharedStreams'

export interface PartnerBalanceScope {
  readonly tenantId: string
  readonly partnerType: PartnerType
  /** Without a shop the balances of all shops are added. */
  readonly shopId?: string | undefined
}

interface PartnerBalanceRequest extends PartnerBalanceScope {
  /** All partners unless some are named. */
  readonly partnerIds?: readonly string[] | undefined
}

/** Yuan by partner. Above 0 there is something left to pay. */
export type PartnerBalanceMap = ReadonlyMap<string, number>

/**
 * `ready` is false only in the answer for an empty tenantId. It is true with figures from either
 * source, so it doesn't tell whether the projection was used.
 */
export interface PartnerBalancesState {
  readonly ready: boolean
  readonly balances: PartnerBalanceMap
}

const NO_BALANCES: PartnerBalanceMap = new Map()
const QUIET_MS = 300

const sharedStates = new SharedStreams<PartnerBalancesState>()
// Runs on import. The function stands further down but is hoisted, and it touches `sharedStates`
// only when called.
registerSessionCache(resetPartnerAccountBalanceObservableCache)

export async function queryPartnerAccountBalances(
  database: Database,
  scope: PartnerBalanceRequest,
): Promise<PartnerBalanceMap> {
  const { useProjectionTable } = await fetchProjectionReadiness(
    database,
    PARTNER_ACCOUNT_PROJECTION_META,
    scope.tenantId,
  )
  if (scope.tenantId === '') return NO_BALANCES
  return useProjectionTable ? readProjection(database, scope) : sumFlows(database, scope)
}

/**
 * Names the one partner in the request, so that the database narrows the rows instead of reading
 * the whole scope.
 */
export async function queryPartnerAccountBalance(
  database: Database,
  { partnerId, ...scope }: PartnerBalanceScope & { readonly partnerId: string },
): Promise<number> {
  const balances = await queryPartnerAccountBalances(database, {
    ...scope,
    partnerIds: [partnerId],
  })
  // A partner without rows is missing from the map, which means nothing is left to pay.
  return balances.get(partnerId) ?? 0
}

/** Changes to the projection by itself as soon as that is ready. */
export function observePartnerAccountBalancesState$(
  database: Database,
  scope: PartnerBalanceScope,
): Observable<PartnerBalancesState> {
  // No shop and an empty shopId both mean all shops, and so get the same key.
  const { tenantId, shopId = '', partnerType } = scope
  if (tenantId === '') return of({ ready: false, balances: NO_BALANCES })
  // The key must hold every field of the scope that the reads use, or different scopes would share
  // one stream. The outer `switchMap` drops the watch on the flows once the projection is ready,
  // the inner one drops a read that a newer change has overtaken. Equal maps are held back across
  // that switch too, so a projection with the same figures emits nothing. The comparison stands
  // before `map`, which makes a new object each time.
  return sharedStates.share(database, [tenantId, shopId, partnerType], () =>
    observeProjectionMetaReadiness$(database, PARTNER_ACCOUNT_PROJECTION_META, tenantId).pipe(
      switchMap((isReady) =>
        observeTables(
          database,
          [isReady ? 'partner_account_balances' : 'partner_ar_flows'],
          QUIET_MS,
        ).pipe(
          switchMap(() => (isReady ? readProjection(database, scope) : sumFlows(database, scope))),
        ),
      ),
      distinctUntilChanged(haveSameEntries),
      map((balances) => ({ ready: true, balances })),
    ),
  )
}

export function observePartnerAccountBalances$(
  database: Database,
  scope: PartnerBalanceScope,
): Observable<PartnerBalanceMap> {
  return observePartnerAccountBalancesState$(database, scope).pipe(map(({ balances }) => balances))
}

/**
 * Picks one partner out of the shared watch on the whole scope, so many single balances cost one
 * read. The last step keeps changes to other partners from emitting here.
 */
export function observePartnerAccountBalance$(
  database: Database,
  { partnerId, ...scope }: PartnerBalanceScope & { readonly partnerId: string },
): Observable<number> {
  if (partnerId === '') return of(0)
  return observePartnerAccountBalances$(database, scope).pipe(
    map((balances) => balances.get(partnerId) ?? 0),
    distinctUntilChanged(),
  )
}

/** When another user signs in. */
export function resetPartnerAccountBalanceObservableCache(): void {
  sharedStates.forgetAll()
}

async function readProjection(
  database: Database,
  { tenantId, partnerType, shopId, partnerIds }: PartnerBalanceRequest,
): Promise<PartnerBalanceMap> {
  // The table holds a row per partner and shop. Without a shop, li with 1 in one and 2 in another
  // comes out as 3.
  const balances = recordsOf(database, 'partner_account_balances').query(
    Q.where('tenant_id', tenantId),
    Q.where('partner_type', partnerType),
    ...ofShop(shopId),
    ...(partnerIds ? [isAnyOf('partner_account_balances', 'partner_id', partnerIds)] : []),
  )
  const rows = await fetchFields(balances, ['partnerId', 'balance'])
  return new Map(Object.entries(aggregatePartnerBalancesFromProjectionRows(rows, shopId)))
}

/** Added up by SQLite: a shop has more flows than a phone has room for records. */
async function sumFlows(
  database: Database,
  { tenantId, partnerType, shopId, partnerIds }: PartnerBalanceRequest,
): Promise<PartnerBalanceMap> {
  // The unary + changes no value but keeps SQLite from using an index for that condition. The
  // parameters are bound by position, so each optional one must depend on the same test as its
  // piece of SQL. The partner ids travel as one JSON parameter, however many there are; an empty
  // list finds nobody.
  const rows = await fetchSqlRows(
    database,
    `SELECT partner_id AS partnerId, ${buildPartnerArBalanceCentsSql('amount')} AS balanceCents
     FROM partner_ar_flows
     WHERE +tenant_id = ? AND partner_type = ? AND is_deleted = 0 ${shopId ? 'AND +shop_id = ?' : ''}
       ${partnerIds ? 'AND partner_id IN (SELECT value FROM json_each(?))' : ''}
     GROUP BY partner_id`,
    [
      tenantId,
      partnerType,
      ...(shopId ? [shopId] : []),
      ...(partnerIds ? [JSON.stringify(partnerIds)] : []),
    ],
  )
  // The sum stays in cents until here, so fractions of a yuan add up exactly. The partner type
  // decides the sign: -40 for a supplier becomes 40.
  return new Map(
    rows.map((row) => [
      readRowString(row, 'partnerId'),
      partnerArBalanceFromCents(readRowNumber(row, 'balanceCents'), partnerType),
    ]),
  )
}

/**
 * With equal sizes one direction is enough: a partner that was swapped for another reads as
 * undefined and differs.
 */
function haveSameEntries(a: PartnerBalanceMap, b: PartnerBalanceMap): boolean {
  return a.size === b.size && [...a].every(([id, balance]) => b.get(id) === balance)
}
