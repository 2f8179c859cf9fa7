/** What reports and statements read again and again: rows in force of a shop, a time or some bills. */

import {
  isOpeningBalanceSource,
  type PartnerType,
  type SkuDescriptor,
} from '@corvane/shared/ledger'
import type { SyncTableName } from '@corvane/shared/sync'
import { type Database, Q } from '@nozbe/watermelondb'
import { type ListedValues, uniqueNonEmptyStrings } from '../../database/queries/chunks'
import { readEffectiveRows, readEffectiveRowsByField } from '../../database/queries/effectiveRows'
import { fetchFields, isAnyOf } from '../../database/queries/fields'
import { ofShop } from '../../database/queries/liveRows'
import { latestByTenant } from '../../database/queries/versionedRows'
import type { RecordOf } from '../../database/recordClass'
import type { TableName } from '../../database/schema/tables'
import { fetchSpecNames } from '../products/names'

/** Both ends included. Texts are ISO dates and times. */
export interface ReportPeriod {
  /**
   * A missing, null or empty value leaves that end of the period open.
   */
  readonly startDate?: Date | string | null | undefined
  readonly endDate?: Date | string | null | undefined
}

export interface Sort {
  readonly column: string
  /** Anything but "asc" sorts the greatest first. */
  readonly order: string
}

interface Cut {
  readonly sortBy?: Sort | undefined
  /** Taken of the rows in force, all of which are read. */
  readonly limit?: number | undefined
}

export interface ScopedRead<Table extends SyncTableName> extends Cut {
  readonly table: Table
  readonly tenantId: string
  readonly shopId?: string | undefined
  readonly dateColumn: string
  readonly range?: ReportPeriod | undefined
  readonly extraConditions?: readonly Q.Clause[] | undefined
}

/**
 * A text with a date but no time means midnight UTC, so as the end of a period it takes in nothing
 * later that day.
 */
export function toMillis(date: Date | string): number {
  return new Date(date).getTime()
}

/**
 * The check looks at the value given, not at its milliseconds, so `new Date(0)` still sets a
 * bound. A missing range gives no conditions at all.
 */
function dateRangeConditions(
  column: string,
  { startDate, endDate }: ReportPeriod = {},
): readonly Q.Clause[] {
  return [
    ...(startDate ? [Q.where(column, Q.gte(toMillis(startDate)))] : []),
    ...(endDate ? [Q.where(column, Q.lte(toMillis(endDate)))] : []),
  ]
}

/**
 * The common path of the readers by date: shop, extra conditions, period and order become clauses,
 * and `readEffectiveRows` applies them to the rows in force. The limit is applied afterwards by
 * `slice`, where undefined keeps all rows and 0 keeps none.
 */
export async function fetchScopedByDate<Table extends SyncTableName>(
  database: Database,
  read: ScopedRead<Table>,
): Promise<readonly RecordOf<Table>[]> {
  const { table, tenantId, shopId, dateColumn, range, extraConditions = [], sortBy, limit } = read
  const clauses = [
    ...ofShop(shopId),
    ...extraConditions,
    ...dateRangeConditions(dateColumn, range),
    ...sortClauses(sortBy),
  ]
  const rows = await readEffectiveRows(database, { table, tenantId, clauses })
  return rows.slice(0, limit)
}

/** Headers of documents as they stand now, of one status if that is given. */
export function fetchActiveEventRows<Table extends SyncTableName>(
  database: Database,
  {
    statusColumn = 'status',
    activeStatus,
    extraConditions = [],
    ...read
  }: ScopedRead<Table> & {
    readonly statusColumn?: string | undefined
    readonly activeStatus?: string | undefined
  },
): Promise<readonly RecordOf<Table>[]> {
  // Without a status no condition is added, so drafts come along with completed documents.
  const hasStatus = activeStatus ? [Q.where(statusColumn, activeStatus)] : []
  return fetchScopedByDate(database, {
    ...read,
    extraConditions: [...hasStatus, ...extraConditions],
  })
}

/**
 * Takes neither a shop nor a period, as the bill numbers alone choose the rows within the tenant.
 */
export async function fetchByBillNos<Table extends SyncTableName>(
  database: Database,
  {
    table,
    tenantId,
    billNos,
    extraConditions,
  }: Pick<ScopedRead<Table>, 'table' | 'tenantId' | 'extraConditions'> & {
    readonly billNos: ListedValues
  },
): Promise<readonly RecordOf<Table>[]> {
  // An empty list is answered without asking the database.
  if (billNos.length === 0) return []
  const ofBills = { field: 'bill_no', values: billNos, clauses: extraConditions }
  return readEffectiveRowsByField(database, { table, tenantId, ...ofBills })
}

/** Opening balances are no debts of a period; prepayments keep theirs. */
export async function fetchPartnerFlows<Table extends 'partner_ar_flows' | 'partner_wallet_flows'>(
  database: Database,
  {
    partnerId,
    partnerType,
    limit,
    ...read
  }: Omit<ScopedRead<Table>, 'dateColumn' | 'extraConditions'> & {
    readonly partnerId: string
    readonly partnerType: PartnerType
  },
): Promise<readonly RecordOf<Table>[]> {
  const ofPartner = [Q.where('partner_id', partnerId), Q.where('partner_type', partnerType)]
  // `limit` was taken out of `read` above and must not be passed on here. With the flows "first",
  // "opening" and "last" and a limit of 2, an early cut would lose "last" and leave a single debt
  // once the opening balance is dropped.
  const flows = await fetchScopedByDate<Table>(database, {
    ...read,
    dateColumn: 'occurred_at',
    extraConditions: ofPartner,
  })
  const shown =
    read.table === 'partner_ar_flows'
      ? flows.filter((flow) => !isOpeningBalanceSource(flow))
      : flows
  return shown.slice(0, limit)
}

/** For those who want what was undone too. */
export function fetchScopedRows<Table extends TableName>(
  database: Database,
  {
    table,
    conditions,
    sortBy,
    limit,
  }: Cut & { readonly table: Table; readonly conditions: readonly Q.Clause[] },
): Promise<readonly RecordOf<Table>[]> {
  // Here the database does the cutting, since no rows are dropped after the read. Nothing is added
  // about tenant, version or status either, so the caller's conditions must hold whatever limits
  // the read needs.
  const cut = limit === undefined ? [] : [Q.take(limit)]
  return database
    .get<RecordOf<Table>>(table)
    .query(...conditions, ...sortClauses(sortBy), ...cut)
    .fetch()
}

/** By SKU. Goods keep the name of a colour or size that was deleted. */
export async function loadSkuDescriptorsByBusinessIds(
  database: Database,
  tenantId: string,
  skuBusinessIds: ListedValues,
): Promise<ReadonlyMap<string, SkuDescriptor>> {
  // A list of nothing but empty ids counts as empty and is answered without a query.
  if (uniqueNonEmptyStrings(skuBusinessIds).length === 0) return new Map()
  const isAsked = isAnyOf('product_skus', 'business_id', skuBusinessIds)
  const skus = await fetchFields(latestByTenant(database, 'product_skus', tenantId, isAsked), [
    'businessId',
    'productBusinessId',
    'sku',
    'colorId',
    'sizeId',
  ])
  // One call fetches the names for all SKUs and returns a lookup, so the loop below needs no
  // queries of its own.
  const namesOf = await fetchSpecNames(database, tenantId, skus)
  return new Map(
    skus.map(({ businessId, productBusinessId, sku, ...specs }) => {
      const { colorName, sizeName } = namesOf(specs)
      // A SKU without a colour or size name gets null here, never an empty text.
      const names = { colorName: colorName || null, sizeName: sizeName || null }
      return [businessId, { productBusinessId, sku, ...names }]
    }),
  )
}

/** By product: whether it has colours and sizes of its own. */
export async function loadSpecModeMap(
  database: Database,
  tenantId: string,
  productBusinessIds: ListedValues,
): Promise<ReadonlyMap<string, string>> {
  if (uniqueNonEmptyStrings(productBusinessIds).length === 0) return new Map()
  const isAsked = isAnyOf('products', 'business_id', productBusinessIds)
  const products = latestByTenant(database, 'products', tenantId, isAsked)
  const rows = await fetchFields(products, ['businessId', 'specMode'])
  // Products that were not found have no entry, so callers must be ready for undefined.
  return new Map(rows.map(({ businessId, specMode }) => [businessId, specMode]))
}

/**
 * The comparison is exact, so "ASC" in capitals sorts the greatest first too. Without a sort no
 * clause is added, and the order of the rows is not promised.
 */
function sortClauses(sortBy: Sort | undefined): readonly Q.Clause[] {
  return sortBy ? [Q.sortBy(sortBy.column, sortBy.order === 'asc' ? Q.asc : Q.desc)] : []
}
