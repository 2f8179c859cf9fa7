/** What most records have in common. */

import { z } from 'zod'

export const id = z.guid()
export const filled = z.string().min(1)
export const optionalText = z.string().optional()
export const optionalId = z.guid().optional()
export const date = z.date()
export const number = z.number()
export const optionalCost = z.number().nullable().optional()

/** Versions of one business object are chained by their events. */
export const eventSourcingFields = {
  businessId: id,
  sequence: z.int().min(1),
  eventType: filled,
  isLatest: z.boolean().default(true),
  createdBy: optionalId,
  eventId: optionalId,
  prevEventId: z.guid().nullable().optional(),
}

export const stamps = { createdAt: date, updatedAt: date, isDeleted: z.boolean() }
