/** The card that asks the user to choose, between everybody who asks and the device that shows it. */

import { z } from 'zod'
import { isPlainRecord, type PlainRecord } from '../records/keyCase'
import { mediaReferenceSchema } from '../records/media/media'
import { isNonBlankText } from '../records/validation/lineReferences'
import { checkRecords, checkTexts, extra, extraText, isFilledList, listOf } from './cardFields'

export const decisionEntityTypeSchema = z.enum(['product', 'customer', 'supplier'])

/** Which key the id of an option is. */
export const decisionResolvedKeySchema = z.enum([
  'productBusinessId',
  'customerId',
  'supplierId',
  'lineRef',
])

const displayMetaSchema = z.object({
  priceLabel: extraText,
  /** Yuan a piece, as the range is. */
  price: extra(z.number()),
  priceRange: extra(z.object({ min: z.number(), max: z.number() })),
  priceRangeLabel: extraText,
  /** Pieces. */
  inventory: extra(z.number()),
})

const optionSchema = z.object({
  id: z.string(),
  label: z.string(),
  subtitle: extraText,
  price: extra(z.number()),
  displayMeta: extra(displayMetaSchema),
  imageUrl: extra(z.string()),
  imageMediaRef: extra(mediaReferenceSchema),
  entityType: extra(decisionEntityTypeSchema),
  resolvedKey: extra(decisionResolvedKeySchema),
})

/**
 * The schema itself does not demand `options` for a line whose status is 'multiple';
 * `checkResolveItem` does.
 */
const resolveItemSchema = z.object({
  itemId: z.string(),
  keyword: z.string(),
  quantity: z.number(),
  unit: extra(z.string()),
  color: extraText,
  size: extraText,
  unitPrice: extra(z.union([z.number(), z.string()])),
  status: z.enum(['matched', 'multiple', 'not_found']),
  matchedOption: extra(optionSchema),
  options: listOf(optionSchema).nullish(),
})

/**
 * `mode` alone picks the branch, so a payload is measured against one shape and its errors speak
 * of that shape. An unknown mode matches no branch and fails.
 */
export const decisionCardPayloadSchema = z.discriminatedUnion('mode', [
  z.object({ mode: z.literal('select'), items: listOf(optionSchema) }),
  z.object({
    mode: z.literal('resolve'),
    items: listOf(resolveItemSchema),
    confirmLabel: extraText,
  }),
  z.object({
    mode: z.literal('confirm'),
    summary: z.string(),
    details: extra(listOf(z.string())),
    confirmLabel: extraText,
  }),
])

export type DecisionDisplayMeta = z.infer<typeof displayMetaSchema>
export type DecisionOption = z.infer<typeof optionSchema>
export type DecisionResolveItem = z.infer<typeof resolveItemSchema>
export type DecisionCardPayload = z.infer<typeof decisionCardPayloadSchema>

/** What is wrong with the payload, in words for the model; nothing when it is valid. */
export function validateDecisionCardPayload(payload: unknown): string[] {
  // Whatever is not a record becomes an empty one, so null ends in the default branch with the
  // fault about `mode` instead of throwing on the destructuring.
  const { mode, items, summary } = isPlainRecord(payload) ? payload : {}
  switch (mode) {
    case 'select':
      return isFilledList(items)
        ? checkRecords(items, 'decision.items', checkOption)
        : ['decision select.items 必须是非空数组']
    case 'resolve':
      return isFilledList(items)
        ? checkRecords(items, 'decision.items', checkResolveItem)
        : ['decision resolve.items 必须是非空数组']
    case 'confirm':
      // `summary` is wrapped in a record of its own because checkTexts reads a field by name and
      // puts that name after the path: a blank summary gives 'decision confirm.summary 必填 string'.
      return checkTexts({ summary }, 'decision confirm', 'summary')
    default:
      return ['decision.mode 必须是 select/resolve/confirm']
  }
}

/**
 * Looks at `id` and `label` alone; a price or a picture of the wrong type is not examined here.
 */
function checkOption(option: PlainRecord, path: string): string[] {
  return checkTexts(option, path, 'id', 'label')
}

/**
 * Collects the faults of a line rather than stopping at the first, so the model can mend them in
 * one go. They come in the order of the checks: texts, quantity, unit, status, options.
 */
function checkResolveItem(item: PlainRecord, path: string): string[] {
  const { quantity, unit, status, options } = item
  const faults = checkTexts(item, path, 'itemId', 'keyword')
  // Number.isFinite converts nothing: '2' as text fails like NaN does, while 0 and negative
  // numbers pass.
  if (!Number.isFinite(quantity)) faults.push(`${path}.quantity 必须是有限 number`)
  // Null means no unit, the same as leaving it out; an empty text is a fault.
  const hasUnit = unit !== undefined && unit !== null
  if (hasUnit && !isNonBlankText(unit)) faults.push(`${path}.unit 必须是非空 string`)
  if (status !== 'matched' && status !== 'multiple' && status !== 'not_found') {
    faults.push(`${path}.status 必须是 matched/multiple/not_found`)
  }
  // Just this status needs candidates to choose from; a matched or not_found line passes without
  // them.
  if (status === 'multiple' && !isFilledList(options)) {
    faults.push(`${path}.options 在 multiple 状态下必须是非空数组`)
  }
  return faults
}
