/** What goes of partners, products and everything else that has a name and no bill number. Each is named once. */

import { OPENING_BALANCE_ADJUSTMENT } from '@corvane/shared/ledger'
import { groupBy, parseStoredJson } from '@corvane/shared/records'
import {
  isDeletedSupplierName,
  isLWWTable,
  isOpeningFigure,
  isProductAggregateTable,
  partnerRemovalSchema,
  readProductAggregateBusinessId,
  VERSION_COLUMNS,
} from '@corvane/shared/sync'
import type { Database, Model } from '@nozbe/watermelondb'
import { z } from 'zod'
import { uniqueBy } from '../../database/projections/unique'
import { fetchInFieldChunks } from '../../database/queries/chunks'
import { readColumn } from './orders/keys'
import type { DiscardedWork } from './withdrawal'

export async function describeThings(
  database: Database,
  rows: readonly Model[],
): Promise<readonly DiscardedWork[]> {
  const things = groupBy(rows, (row) => productOf(row) ?? `${row.table}:${row.id}`)
  const codes = await readProductCodes(database, rows.map(productOf))
  const formerNames = await readFormerNames(database, rows)
  return [...things.values()].flatMap((ofThing) => {
    const parts = groupBy(ofThing, partOf)
    const product = parts.get('products')
    // Whoever enters a product anew enters its prices and packs with it.
    const named = product ? [['products', product] as const] : [...parts]
    return named.flatMap(([table, ofPart]) => {
      const name =
        formerNames.get(ofPart[0]?.id ?? '') ??
        ofPart.map(nameOf).find(Boolean) ??
        codes.get(productOf(ofPart[0]) ?? '') ??
        // A new colour whose product another device has removed.
        readColumn(ofPart[0], 'sku')
      return fatesOf(table, ofPart).map((what) => ({ what, table, name }))
    })
  })
}

/** What a partner owed and what of a product was there before the first document, unless that is new itself. */
export async function describeOpeningFigures(
  database: Database,
  created: readonly Model[],
): Promise<readonly DiscardedWork[]> {
  const newThings = created.filter(({ table }) => isLWWTable(table))
  const ids = new Set(newThings.flatMap((row) => [row.id, readColumn(row, 'business_id')]))
  const missed = created
    .filter(({ table, _raw }) => isOpeningFigure(table, { ..._raw }))
    .filter((row) => !ownersOf(row).some((id) => ids.has(id)))
  const names = await readOwnerNames(database, missed.flatMap(ownersOf))
  const works = missed.map(
    (row) =>
      ({
        what: readColumn(row, 'reference_type') === OPENING_BALANCE_ADJUSTMENT ? 'change' : 'entry',
        table: row.table,
        name:
          ownersOf(row)
            .map((id) => names.get(id))
            .find(Boolean) ?? '',
      }) as const,
  )
  // A product has opening stock of each colour and size.
  return uniqueBy(works, ({ table, name }) => `${table}:${name}`)
}

function ownersOf(row: Model): readonly string[] {
  return ['partner_id', 'reference_no', 'sku_business_id']
    .map((column) => readColumn(row, column))
    .filter(Boolean)
}

async function readOwnerNames(
  database: Database,
  ids: readonly string[],
): Promise<ReadonlyMap<string, string>> {
  const [customers, suppliers, products] = await Promise.all([
    fetchInFieldChunks(database, 'customers', 'id', ids),
    fetchInFieldChunks(database, 'suppliers', 'id', ids),
    readProductCodes(database, ids),
  ])
  return new Map([
    ...[...customers, ...suppliers].map(({ id, name }) => [id, name] as const),
    ...products,
  ])
}

/** The business id of the product to which a row belongs. */
function productOf(row: Model | undefined): string | undefined {
  if (!row) return undefined
  if (isProductAggregateTable(row.table)) {
    return readProductAggregateBusinessId(row.table, { ...row._raw })
  }
  return row.table === 'product_unit_conversions'
    ? readColumn(row, 'product_business_id')
    : undefined
}

/** Under which of the names known to the user a row counts. */
function partOf({ table }: Model): string {
  if (table === 'product_skus') return 'products'
  return table === 'product_sku_suppliers' ? 'product_suppliers' : table
}

function fatesOf(part: string, rows: readonly Model[]): readonly DiscardedWork['what'][] {
  // A new colour or size changes its product.
  const own = part === 'products' ? rows.filter(({ table }) => table === part) : rows
  if (own.some(({ syncStatus }) => syncStatus === 'created')) return ['entry']
  if (!own.some(isRemoved)) return ['change']
  // A price may have been changed just before.
  return part === 'products' && own.some(isEdited) ? ['change', 'removal'] : ['removal']
}

function isRemoved({ _raw }: Model): boolean {
  return _raw._changed.split(',').includes('is_deleted') && Reflect.get(_raw, 'is_deleted') === true
}

function isEdited({ _raw }: Model): boolean {
  return _raw._changed.split(',').some((column) => !OF_EVERY_VERSION.has(column))
}

const OF_EVERY_VERSION: ReadonlySet<string> = new Set([
  ...VERSION_COLUMNS,
  'is_deleted',
  'last_modified',
])

const parkedSaleSchema = z.object({ displayTitle: z.string() })

function nameOf(row: Model): string {
  const summary = parseStoredJson(readColumn(row, 'summary_json'))
  return (
    readColumn(row, 'name') ||
    readColumn(row, 'code') ||
    (parkedSaleSchema.safeParse(summary).data?.displayTitle ?? '')
  )
}

/** A removed supplier has given up the name, and the log entry of the removal keeps it. */
async function readFormerNames(
  database: Database,
  rows: readonly Model[],
): Promise<ReadonlyMap<string, string>> {
  const removed = rows.filter((row) => isDeletedSupplierName(readColumn(row, 'name')))
  const ids = removed.map(({ id }) => id)
  const logs = await fetchInFieldChunks(database, 'operation_logs', 'resource_id', ids)
  const removals = logs.map(({ resourceId, changes }) => {
    const removal = partnerRemovalSchema.safeParse(parseStoredJson(changes ?? '')).data
    return [resourceId ?? '', removal?.name ?? ''] as const
  })
  return new Map(removals.filter(([, name]) => name !== ''))
}

async function readProductCodes(
  database: Database,
  businessIds: readonly (string | undefined)[],
): Promise<ReadonlyMap<string, string>> {
  const products = await fetchInFieldChunks(database, 'products', 'business_id', businessIds)
  return new Map(products.map(({ businessId, code }) => [businessId, code]))
}
