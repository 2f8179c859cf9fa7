/** The fields that chain the versions of a record: the rules for synchronised rows and for forms. */

import { z } from 'zod'

/** Nothing has so many versions, and another one can always follow. */
export const LAST_SEQUENCE = 1_000_000_000

const sequence = z.int().min(1).max(LAST_SEQUENCE)
const eventType = z.string().min(1)
const prevEventId = z.guid().nullable().optional()

export const eventSourcingFieldsSchema = z.object({ sequence, eventType, isLatest: z.boolean() })

/** A product keeps one head row, rewritten in place: it is the latest, and only the kind of change is certain. */
export const productHeadVersionFieldsSchema = z.object({
  eventType,
  sequence: sequence.optional(),
  isLatest: z.literal(true).optional(),
  eventId: z.guid().optional(),
  prevEventId,
})

export const causalityFieldsSchema = z.object({ eventId: z.guid(), prevEventId })

/** A form writes the newest version unless it says otherwise. */
export const eventSourcingFormSchema = eventSourcingFieldsSchema.extend({
  isLatest: z.boolean().default(true),
})
