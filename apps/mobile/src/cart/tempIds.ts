/** Ids of things that exist in a cart but not in the catalogue yet. */

import { generateId, isTempId, TEMP_ID_PREFIX } from '@corvane/shared/catalog'

export { isTempId, TEMP_ID_PREFIX }
export const NEW_ID_PREFIX = 'new_'

export function generateTempId(length = 10): string {
  return TEMP_ID_PREFIX + generateShortId(length)
}

/** Such an id is never looked up in the catalogue. */
export function isEphemeralBusinessId(id: string | null | undefined): boolean {
  return isTempId(id) || (id ?? '').startsWith(NEW_ID_PREFIX)
}

/** Letters and digits only: with a "_" an id could hold the separator of the cell keys it becomes part of. */
export function generateShortId(length: number): string {
  let id = ''
  while (id.length < length) id += generateId().replace(/[^a-z\d]/gi, '')
  return id.slice(0, length)
}
