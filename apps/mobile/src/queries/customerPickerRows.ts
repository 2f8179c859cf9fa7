/** The customer picker opens with the rows that it showed last, while it reads them anew. */

import type { SearchInputSource } from '@corvane/shared/recognition'
import { registerSessionCache } from '../services/session/sessionCaches'

export interface CustomerPickerRow {
  readonly id: string
  readonly name: string
  readonly phone: string
  readonly email: string | null
  readonly balance: number
}

const rowsByKey = new Map<string, readonly CustomerPickerRow[]>()
registerSessionCache(resetCustomerPickerRowsCache)

export function buildCustomerPickerCacheKey(
  tenantId: string,
  shopId: string | undefined,
  searchText = '',
  inputSource: SearchInputSource = 'keyboard',
): string {
  // The NUL character keeps the parts apart: tenant "a" with shop "bc" gets another key than "ab"
  // with "c".
  return [tenantId, shopId ?? '', searchText, inputSource].join('\0')
}

/** Only its rows are worth keeping. */
export function isDefaultCustomerPickerQuery(
  searchText = '',
  inputSource: SearchInputSource = 'keyboard',
): boolean {
  return searchText === '' && inputSource === 'keyboard'
}

export function getCachedCustomerPickerRows(key: string): readonly CustomerPickerRow[] | undefined {
  // Undefined means that nothing was stored under the key; an empty array means that the picker
  // was stored without rows.
  return rowsByKey.get(key)
}

/**
 * Replaces what the key held and keeps any rows it is given. Whether the query is the default one
 * is for the caller to check first.
 */
export function setCachedCustomerPickerRows(key: string, rows: readonly CustomerPickerRow[]): void {
  rowsByKey.set(key, rows)
}

export function resetCustomerPickerRowsCache(): void {
  rowsByKey.clear()
}
