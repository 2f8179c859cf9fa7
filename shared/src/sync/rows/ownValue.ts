/** For names that come from outside: only the record's own keys answer, so "constructor" is no table and no right. */
export function ownValue<Value>(
  record: Readonly<Record<string, Value>>,
  key: string,
): Value | undefined {
  return Object.hasOwn(record, key) ? record[key] : undefined
}
