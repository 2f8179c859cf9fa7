/**
 * What may be written without a network. The shop goes on selling what it has; everything else waits, because
 * two devices that both invent a product or count the same shelf can't be brought together afterwards.
 */

import { ValidationError } from '@corvane/shared/records'
import { getCachedIsDeviceOffline } from './offlineFlag'

export const OFFLINE_SALES_ONLY_WRITE_POLICY_ENABLED: boolean = true
/** Sends what was written shortly after, without waiting for the next regular synchronisation. */
export const POST_WRITE_AUTO_SYNC_ENABLED: boolean = true

export const OFFLINE_NEW_SKU_ERROR = '离线模式下不可新建 SKU，请只销售已有规格'
const OFFLINE_WRITE_ERROR = '当前处于离线状态，仅支持销售开单和作废，请联网后再操作'

const ALLOWED_OFFLINE: ReadonlySet<string> = new Set(['sales.order.create', 'sales.order.cancel'])

export async function isOfflineSalesOnlyPolicyActive(): Promise<boolean> {
  return shouldBlockOfflineCatalogWrite(getCachedIsDeviceOffline())
}

/** Whether the operation, such as "finance.receipt.cancel", is one of those that need no network. */
export function isOfflineWriteAllowed(operation: string): boolean {
  return ALLOWED_OFFLINE.has(operation)
}

export async function assertOfflineWriteAllowed(operation: string): Promise<void> {
  if (isOfflineWriteAllowed(operation) || !(await isOfflineSalesOnlyPolicyActive())) return
  throw new ValidationError(OFFLINE_WRITE_ERROR)
}

export function shouldBlockOfflineCatalogWrite(isDeviceOffline: boolean): boolean {
  return OFFLINE_SALES_ONLY_WRITE_POLICY_ENABLED && isDeviceOffline
}
