/** Sales orders that were parked before they were finished. */

import { DAY_MS } from '@corvane/shared/catalog'
import { ValidationError } from '@corvane/shared/records'
import { withSoldAs } from '@corvane/shared/sync'
import type { Database, Model } from '@nozbe/watermelondb'
import { recordsOf } from '../../database/models'
import { findOptionalById } from '../../database/queries/versionedRows'
import { type RecordOf, setFields } from '../../database/recordClass'
import type { CartItem } from '../line'
import { sumCartScreenQuantities } from '../packs'

/** A day. */
export const SALES_DRAFT_TTL_MS = DAY_MS

export const SALES_DRAFT_STATUS = {
  ACTIVE: 'active',
  DELETED: 'deleted',
  EXPIRED: 'expired',
} as const

export function resolveDraftDisplayQuantity(
  { displayQuantity }: { readonly displayQuantity?: number | null | undefined },
  lines: readonly CartItem[],
): number {
  return typeof displayQuantity === 'number' && Number.isFinite(displayQuantity)
    ? displayQuantity
    : sumCartScreenQuantities(lines)
}

type ParkedOrderRecord = RecordOf<'sales_drafts'>

/** Nothing when it has been sold, deleted or left to expire meanwhile. */
export async function findParkedOrder(
  database: Database,
  id: string,
): Promise<ParkedOrderRecord | undefined> {
  const order = await findOptionalById(recordsOf(database, 'sales_drafts'), id)
  return order?.isDeleted ? undefined : order
}

/** Refused when another device has sold or deleted it meanwhile. */
export async function readParkedOrder(
  database: Database,
  id: string | undefined,
): Promise<readonly ParkedOrderRecord[]> {
  if (!id) return []
  const order = await findParkedOrder(database, id)
  if (!order) {
    throw new ValidationError('这张挂单已在其他设备开单或删除，请核对后重新开单')
  }
  return [order]
}

/** Parked orders are created and deleted, never changed. */
export function prepareUnpark(
  order: ParkedOrderRecord,
  userId: string,
  status: 'deleted' | 'expired' = SALES_DRAFT_STATUS.DELETED,
): Model {
  return prepareRemoval(order, userId, { status })
}

/** Another device may be selling it, too: the number tells both. */
export function prepareSoldOrder(order: ParkedOrderRecord, userId: string, billNo: string): Model {
  const summaryJson = withSoldAs(order.summaryJson, [billNo])
  return prepareRemoval(order, userId, { status: SALES_DRAFT_STATUS.DELETED, summaryJson })
}

function prepareRemoval(
  order: ParkedOrderRecord,
  deletedBy: string,
  fields: { readonly status: string; readonly summaryJson?: string },
): Model {
  return order.prepareUpdate((row) => {
    setFields(row, fields, { isDeleted: true, deletedBy, deletedAt: new Date() })
  })
}
