/** What stored rows have in common: column names, times in epoch milliseconds. */

import { z } from 'zod'
import { isValidPackRatio } from '../../catalog/packs/pack'

export const id = z.guid()
export const optionalId = z.guid().optional()
export const text = z.string()
export const optionalText = z.string().optional()
export const filled = z.string().min(1)
export const number = z.number()
export const optionalNumber = z.number().optional()
export const optionalCost = z.number().nullable().optional()
export const time = z.number()
export const optionalTime = z.number().optional()
export const flag = z.boolean()

export const stamps = { created_at: time, last_modified: time, is_deleted: flag }

export const eventFields = {
  sequence: z.int().positive(),
  event_type: text,
  is_latest: flag,
  event_id: optionalId,
  prev_event_id: optionalId,
}

export const packRatio = z
  .int()
  .refine(isValidPackRatio, '包装换算比须为不小于 2 的整数')
  .nullable()
  .optional()

/** Quantity and price of the row stay those of pieces. */
export const packSnapshotRawFieldsSchema = z.object({
  is_pack_price: flag.default(false),
  pack_ratio: packRatio,
  pack_unit_name: z.string().nullable().optional(),
})

export const packSnapshot = packSnapshotRawFieldsSchema.shape
