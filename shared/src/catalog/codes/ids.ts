/** The one source of ids for records, events and business objects. */

import { cleanAttributeName } from './codes'

type IdGenerator = () => string

/** Browsers (on secure pages) and Node have it. */
declare const crypto: { randomUUID(): string }

let nextId: IdGenerator = () => crypto.randomUUID()

export function generateId(): string {
  return nextId()
}

/** Phones have no `crypto.randomUUID`: the application hands in the native generator when it starts. */
export function setIdGenerator(generator: IdGenerator): void {
  nextId = generator
}

/** Begins the ids of colours, sizes and SKUs that aren't in the catalogue yet. */
export const TEMP_ID_PREFIX = 'temp_'

/** For a colour or size that isn't in the catalogue yet. The same name gives the same id, so it stays one row. */
export function temporaryAttributeId(name: string): string {
  return TEMP_ID_PREFIX + cleanAttributeName(name)
}

export function isTempId(id: string | null | undefined): boolean {
  return (id ?? '').startsWith(TEMP_ID_PREFIX)
}
