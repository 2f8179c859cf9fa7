import { isPlainRecord } from '../../records/keyCase'

const collator = new Intl.Collator()

/** JSON that comes out the same whatever the order of a record's fields. */
export function canonicalJson(value: unknown): string {
  if (Array.isArray(value)) return `[${value.map(canonicalJson).join()}]`
  if (!isPlainRecord(value)) return JSON.stringify(value) ?? 'null'
  const fields = Object.entries(value)
    .filter(([, field]) => field !== undefined)
    .sort(([a], [b]) => compareKeys(a, b))
    .map(([key, field]) => `${JSON.stringify(key)}:${canonicalJson(field)}`)
  return `{${fields.join()}}`
}

/** The collator calls some different keys equal, and their order must not hang on chance. */
function compareKeys(a: string, b: string): number {
  return collator.compare(a, b) || (a < b ? -1 : 1)
}
