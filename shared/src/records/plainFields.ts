/** What entities have in common with the rows that keep them: column names there, and times in epoch milliseconds. */

import { z } from 'zod'
import { isValidPackRatio } from '../catalog/packs/pack'

export const id = z.guid()
export const optionalId = id.optional()
export const text = z.string()
export const optionalText = text.optional()
export const filled = text.min(1)
export const number = z.number()
export const optionalNumber = number.optional()
export const optionalCost = number.nullable().optional()
export const date = z.date()
export const time = number
export const optionalTime = optionalNumber
export const flag = z.boolean()

/** Versions of one business object are chained by their events. */
export const eventIds = { eventId: optionalId, prevEventId: id.nullable().optional() }
export const eventSourcingFields = {
  businessId: id,
  sequence: z.int().min(1),
  eventType: filled,
  isLatest: flag.default(true),
  createdBy: optionalId,
  ...eventIds,
}
export const rowEventFields = {
  sequence: z.int().positive(),
  event_type: text,
  is_latest: flag,
  event_id: optionalId,
  prev_event_id: optionalId,
}

export const stamps = { createdAt: date, updatedAt: date, isDeleted: flag }
export const changeStamps = { createdAt: date, lastModified: date, isDeleted: flag }
export const rowStamps = { created_at: time, last_modified: time, is_deleted: flag }

export const packRatio = z
  .int()
  .refine(isValidPackRatio, '包装换算比须为不小于 2 的整数')
  .nullable()
  .optional()

/** Quantity and price of the row stay those of pieces. */
export const packSnapshotRawFieldsSchema = z.object({
  is_pack_price: flag.default(false),
  pack_ratio: packRatio,
  pack_unit_name: text.nullable().optional(),
})

export const packSnapshot = packSnapshotRawFieldsSchema.shape
