/** Values that only one live row of a tenant may have, and the rows that have them. */

import { cleanAttributeName } from '@corvane/shared/catalog'
import { camelToSnake } from '@corvane/shared/records'
import {
  areSkusSplitApart,
  buildSkuSupplierIdentityKey,
  comparableText,
  getUniqueFieldsForTable,
  isCanonicalNameMergeTable,
  type SyncRecord,
  type SyncTableName,
} from '@corvane/shared/sync'
import type { Sql } from '../../database/database'
import { findPhoneSpellings } from './phoneSpellings'
import type { PushedRow } from './pushedRows'
import { findRows } from './storedRows'

export interface UniqueValue {
  readonly field: string
  readonly value: string
  /** Where the value is unique; the whole tenant unless given. */
  readonly within?: string
}

export interface Rival extends UniqueValue {
  readonly row: SyncRecord
}

export interface ValueOwners {
  /** Another row that has one of the values that `after` takes. */
  findRival(before: SyncRecord | undefined, after: SyncRecord): Rival | undefined
  /** Sets free what a row had before and not after. */
  release(before: SyncRecord | undefined, after: SyncRecord): void
  replace(before: SyncRecord | undefined, after: SyncRecord): void
}

/** Gives back what makes the owners as they are now, any number of times. */
export async function loadValueOwners(
  sql: Sql,
  tenantId: string,
  table: SyncTableName,
  pushed: readonly PushedRow[],
): Promise<() => ValueOwners> {
  const field = lookupFieldOf(table)
  if (!field) return () => createValueOwners(table, [])
  const sent = pushed.map(({ next }) => String(next[field] ?? ''))
  const values =
    table === 'customers'
      ? await findPhoneSpellings(sql, tenantId, sent)
      : [...sent, ...sent.map(cleanAttributeName)]
  const rows = await findRows(sql, table, tenantId, camelToSnake(field), values)
  return () => createValueOwners(table, rows)
}

function createValueOwners(table: SyncTableName, rows: readonly SyncRecord[]): ValueOwners {
  const owners = new Map<string, SyncRecord>()
  const valuesOf = (row: SyncRecord | undefined) => (row ? uniqueValuesOf(table, row) : [])
  const claim = (row: SyncRecord) => {
    for (const unique of valuesOf(row)) owners.set(keyOf(unique), row)
  }
  const release = (before: SyncRecord | undefined, after: SyncRecord) => {
    if (!before) return
    const kept = new Set(valuesOf(after).map(keyOf))
    for (const key of valuesOf(before).map(keyOf)) {
      if (!kept.has(key) && owners.get(key)?.id === after.id) owners.delete(key)
    }
  }
  rows.forEach(claim)
  return {
    release,
    findRival: (before, after) => {
      const kept = new Set(valuesOf(before).map(keyOf))
      return valuesOf(after)
        .filter((unique) => !kept.has(keyOf(unique)))
        .map((unique) => ({ ...unique, row: owners.get(keyOf(unique)) ?? after }))
        .find(
          ({ row, field }) =>
            row.id !== after.id && !(field === 'sku' && areSkusSplitApart(row, after)),
        )
    },
    replace: (before, after) => {
      release(before, after)
      claim(after)
    },
  }
}

/** By which the rows are found that may have a value of a pushed one. */
function lookupFieldOf(table: SyncTableName): string | undefined {
  if (isCanonicalNameMergeTable(table)) return 'name'
  return PRODUCT_LOOKUPS[table] ?? getUniqueFieldsForTable(table)[0]
}

const PRODUCT_LOOKUPS: Readonly<Partial<Record<SyncTableName, string>>> = {
  products: 'code',
  product_skus: 'productBusinessId',
  product_suppliers: 'productBusinessId',
  product_sku_suppliers: 'skuBusinessId',
}

function uniqueValuesOf(table: SyncTableName, row: SyncRecord): readonly UniqueValue[] {
  if (row.isDeleted === true) return []
  return listValues(table, row).filter(({ value }) => value !== '')
}

function listValues(table: SyncTableName, row: SyncRecord): readonly UniqueValue[] {
  if (isCanonicalNameMergeTable(table)) {
    // Two departments may both have a category of trousers, two shops a shelf A.
    const within = `${textOf(row.shopId)}/${textOf(row.parentId)}`
    return [{ field: 'name', value: cleanAttributeName(textOf(row.name)), within }]
  }
  if (table === 'product_skus') {
    const within = textOf(row.productBusinessId)
    const isSplit = textOf(row.colorId) !== '' && textOf(row.sizeId) !== ''
    const split = isSplit ? `${textOf(row.colorId)}/${textOf(row.sizeId)}` : ''
    return [
      { field: 'sku', value: textOf(row.sku), within },
      { field: 'colorId', value: split, within },
    ]
  }
  if (table === 'product_suppliers') {
    return [
      { field: 'supplierId', value: textOf(row.supplierId), within: textOf(row.productBusinessId) },
    ]
  }
  if (table === 'product_sku_suppliers') {
    const isLinked = textOf(row.skuBusinessId) !== '' && textOf(row.supplierId) !== ''
    const link = buildSkuSupplierIdentityKey(textOf(row.skuBusinessId), textOf(row.supplierId))
    return [{ field: 'supplierId', value: isLinked ? link : '' }]
  }
  const field = lookupFieldOf(table)
  return field ? [{ field, value: comparableText(field, textOf(row[field])) }] : []
}

function textOf(value: unknown): string {
  return String(value ?? '').trim()
}

function keyOf({ field, value, within = '' }: UniqueValue): string {
  return [field, within, value].join('\0')
}
