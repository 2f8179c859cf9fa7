/** How fields of cards are read: faults in words for the model, and extras it may get wrong. */

import { z } from 'zod'
import { isPlainRecord, type PlainRecord } from '../records/keyCase'
import { isNonBlankText } from '../records/validation/lineReferences'

export function checkTexts(record: PlainRecord, path: string, ...fields: string[]): string[] {
  return fields
    .filter((field) => !isNonBlankText(record[field]))
    .map((field) => `${path}.${field} 必填 string`)
}

export function checkRecords(
  list: readonly unknown[],
  path: string,
  check: (record: PlainRecord, path: string) => readonly string[],
): string[] {
  return list.flatMap((element, index) => {
    const place = `${path}[${index}]`
    return isPlainRecord(element) ? check(element, place) : [`${place} 必须是对象`]
  })
}

export function isFilledList(value: unknown): value is readonly unknown[] {
  return Array.isArray(value) && value.length > 0
}

export function listOf<Item extends z.ZodType>(item: Item) {
  return z.array(item).readonly()
}

/** A card is worth showing without an extra that can't be shown. */
export function extra<Field extends z.ZodType>(field: Field) {
  return field.optional().catch(undefined)
}

export const extraText = extra(z.union([z.string(), z.number().transform(String)]))
