/** Records call their fields in camelCase, stored rows in snake_case. */

export type PlainRecord = Readonly<Record<string, unknown>>

export function snakeToCamel(key: string): string {
  return key.replace(/[_-]([a-zA-Z])/g, (_, letter: string) => letter.toUpperCase())
}

export function camelToSnake(key: string): string {
  return key.replace(/[A-Z]/g, (letter) => `_${letter.toLowerCase()}`)
}

/** Times of fields ending in "_at" and "_date" become dates, at every depth. */
export function keysToCamel(value: unknown): unknown {
  return convert(value, snakeToCamel, (key, time) =>
    /_(at|date)$/.test(key) && typeof time === 'number' ? new Date(time) : undefined,
  )
}

/** The way back: dates of fields ending in "At" and "Date" become times. */
export function keysToSnake(value: unknown): unknown {
  return convert(value, camelToSnake, (key, date) =>
    /(At|Date)$/.test(key) && date instanceof Date ? date.getTime() : undefined,
  )
}

export const fromRaw = keysToCamel
export const toRaw = keysToSnake

/** Only the record's own keys: what its fields hold stays as it is, stored JSON included. */
export function keysToSnakePlain(record: PlainRecord): PlainRecord {
  return Object.fromEntries(
    Object.entries(record).map(([key, value]) => [camelToSnake(key), value]),
  )
}

export function isPlainRecord(value: unknown): value is PlainRecord {
  if (typeof value !== 'object' || value === null) return false
  const prototype: unknown = Object.getPrototypeOf(value)
  return prototype === Object.prototype || prototype === null
}

function convert(
  value: unknown,
  renamed: (key: string) => string,
  convertedTime: (key: string, value: unknown) => unknown,
): unknown {
  if (Array.isArray(value)) return value.map((entry) => convert(entry, renamed, convertedTime))
  if (!isPlainRecord(value)) return value
  return Object.fromEntries(
    Object.entries(value).map(([key, entry]) => [
      renamed(key),
      convertedTime(key, entry) ?? convert(entry, renamed, convertedTime),
    ]),
  )
}
