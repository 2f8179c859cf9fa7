/** Table names arrive with pushes: only the record's own keys answer, so "constructor" is no table. */
export function ownValue<Value>(
  record: Readonly<Record<string, Value>>,
  key: string,
): Value | undefined {
  return Object.hasOwn(record, key) ? record[key] : undefined
}
