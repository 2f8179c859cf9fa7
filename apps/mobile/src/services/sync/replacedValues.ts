/**
 * Two devices have entered the same thing, and the server's stands. Where this device's said something else, its user
 * reads what was replaced by what.
 */

import { keysToSnakePlain, parseStoredJson } from '@corvane/shared/records'
import { isCanonicalNameMergeTable, trimmedText } from '@corvane/shared/sync'
import { type Database, type Model, Q } from '@nozbe/watermelondb'
import { recordsOf } from '../../database/models'
import { findOptionalById } from '../../database/queries/versionedRows'
import type { ConflictRow } from './orders/conflictRows'
import { readColumn } from './orders/keys'
import type { DiscardedWork, ReplacedValue } from './withdrawal'

/** Filled in by hand. */
const ENTERED_COLUMNS: readonly Exclude<ReplacedValue['field'], 'opening'>[] = [
  'name',
  'phone',
  'address',
  'remark',
  'tags',
  'category_id',
  'brand_id',
  'barcode',
  'cost_price',
  'retail_price',
  'images',
  'description',
  'supplier_price',
  'supplier_product_code',
  'pack_ratio',
  'pack_unit_name',
]

/** `filledIn` are columns that the server had left empty and that are taken over from here. */
export async function describeMerge(
  database: Database,
  own: Model,
  serverRecord: ConflictRow,
  filledIn: readonly string[] = [],
): Promise<readonly DiscardedWork[]> {
  const server: ConflictRow = keysToSnakePlain(serverRecord)
  // Colours and the like are one by their names, however these are spaced.
  const same = isCanonicalNameMergeTable(own.table) ? ['name', ...filledIn] : filledIn
  const differing = ENTERED_COLUMNS.filter((column) => !same.includes(column))
    .map((field) => ({ field, own: readValue(own._raw, field), kept: readValue(server, field) }))
    .filter((value) => value.own !== undefined && value.own !== value.kept)
  if (differing.length === 0) return []
  const replaced = await Promise.all(
    differing.map(async ({ field, own: ownValue = '', kept }) => ({
      field,
      own: await nameValue(database, field, ownValue),
      kept: kept && (await nameValue(database, field, kept)),
    })),
  )
  const { table } = own
  return [{ what: 'merged', table, name: await readName(database, own, server), replaced }]
}

/** A price of 0 or an empty list says no more than an empty text. */
function readValue(row: ConflictRow, column: string): string | number | undefined {
  const value = row[column]
  if (typeof value === 'number') return value || undefined
  const text = trimmedText(value)
  if (text === '' || text === '[]') return undefined
  const tags = column === 'tags' ? parseStoredJson(text) : undefined
  return Array.isArray(tags) ? tags.join('、') : text
}

const NAMED_BY_ID: Readonly<Record<string, string>> = {
  category_id: 'product_categories',
  brand_id: 'brands',
}

async function nameValue(
  database: Database,
  field: string,
  value: string | number,
): Promise<string | number> {
  const table = NAMED_BY_ID[field]
  const row = table && (await findOptionalById(database.get(table), String(value)))
  return row ? readColumn(row, 'name') : value
}

/** As the user finds the thing from now on. Packs and prices go by what they are for and by whom they are asked. */
async function readName(database: Database, own: Model, server: ConflictRow): Promise<string> {
  const name = readValue(server, 'name') ?? readValue(server, 'code') ?? readValue(server, 'sku')
  if (name !== undefined) return String(name)
  const isOf = (column: string) => Q.where('business_id', readColumn(own, column))
  const [[sku], [product], supplier] = await Promise.all([
    recordsOf(database, 'product_skus').query(isOf('sku_business_id')).fetch(),
    recordsOf(database, 'products').query(isOf('product_business_id')).fetch(),
    findOptionalById(recordsOf(database, 'suppliers'), readColumn(own, 'supplier_id')),
  ])
  return [sku?.sku ?? product?.code, supplier?.name].filter(Boolean).join(' ')
}
