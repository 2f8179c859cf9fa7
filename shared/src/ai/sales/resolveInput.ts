/** What the model tells the sales resolver, and how the user's answers to its cards change that. */

import { z } from 'zod'
import { fitsDecimalBounds } from '../../money/decimalBounds'
import { isNonBlankText } from '../../records/validation/lineReferences'
import { listOf } from '../cardFields'
import {
  AI_DECISION_CREATE_NEW_OPTION_ID,
  AI_DECISION_NO_MATCH_OPTION_ID,
  SALES_CUSTOMER_DECISION_CARD_ID,
  SALES_PRODUCT_LINES_DECISION_CARD_ID,
} from './decisionIds'
import { type AiHandoffItem, SALES_PAYMENT_METHODS, type SalesPaymentMethod } from './handoffSchema'

/**
 * Refuses text of whitespace alone but does not trim: what passes keeps its outer spaces.
 */
const filledText = z.string().refine(isNonBlankText)
/**
 * An empty string passes here; the mapping to sales items later drops it like null.
 */
const optionalText = z.string().nullish()
/**
 * A whole number above zero. Of 15 digits 4 are kept for decimals, which leaves 11 before the
 * point, so 1e11 is refused.
 */
const count = z
  .number()
  .positive()
  .refine((value) => Number.isInteger(value) && fitsDecimalBounds(value, 15, 4))
/**
 * Zero is allowed, unlike in a count. With 2 of 15 digits kept for decimals, 1e13 is one digit too
 * long.
 */
const amount = z
  .number()
  .nonnegative()
  .refine((value) => fitsDecimalBounds(value, 15, 2))

/**
 * Only the id and the keyword must be there. Null and a missing key both mean that the thing was
 * not said; runSalesResolver then puts a missing quantity at 1.
 */
const lineSchema = z.object({
  /** The model's own id of the line. */
  itemId: filledText,
  /** What identifies the product as heard: a code, a number, a description, a colour word. */
  keyword: filledText,
  quantity: count.nullish(),
  /** Only a unit that was said. */
  unit: filledText.nullish(),
  color: optionalText,
  size: optionalText,
  unitPrice: amount.nullish(),
})

/**
 * The itemId ties an answer to its line, but the schema does not check that such a line exists.
 * Quantity and price are plain numbers without the bounds of a line, so code that reads them
 * cannot presume a positive count.
 */
const resolutionReplySchema = z.object({
  itemId: filledText,
  selectedOptionId: filledText,
  selectedLabel: optionalText,
  quantity: z.number(),
  unit: filledText.nullish(),
  color: optionalText,
  size: optionalText,
  unitPrice: z.number().nullish(),
})

/**
 * The enum leaves out "other", so the model must name a method or send none.
 */
const settlementSchema = z.object({
  paymentMethod: z.enum(SALES_PAYMENT_METHODS).nullish(),
  remark: optionalText,
  discount: amount.nullish(),
  /** What the spoken goods come to, whatever each costs. */
  total: amount.nullish(),
  /** Of which the paid amount was reckoned. */
  due: amount.nullish(),
  paidAmount: amount.nullish(),
})

/**
 * Every field may be missing or null, so an empty object is a valid input. Line ids must be unique
 * because answers are matched by them. matchLimit follows the rule of a count, hence 0 is refused.
 */
const salesResolveToolInputSchema = z.object({
  lines: listOf(lineSchema).refine(haveIdsOfTheirOwn).nullish(),
  buyer: z
    .object({ keyword: optionalText, selectedId: optionalText, selectedLabel: optionalText })
    .nullish(),
  resolutionReplies: listOf(resolutionReplySchema).nullish(),
  matchLimit: count.nullish(),
  settlement: settlementSchema.nullish(),
  followUp: filledText.nullish(),
})

export type SalesResolveLine = z.infer<typeof lineSchema>
export type SalesResolutionReply = z.infer<typeof resolutionReplySchema>
export type SalesResolveSettlement = z.infer<typeof settlementSchema>
export type SalesResolveToolInput = z.infer<typeof salesResolveToolInputSchema>

/** What the resolver needs of the reply to a decision card. */
export interface SalesDecisionReply {
  readonly cardId: string
  readonly decisionMode?: string | undefined
  readonly intent?: string | undefined
  readonly selectedId?: string | undefined
  readonly selectedLabel?: string | undefined
  /**
   * Read only when decisionMode is "resolve".
   */
  readonly resolvedItems?: readonly SalesResolutionReply[] | undefined
}

/**
 * What was not said has no key at all. runSalesResolver spreads this object last, and a key
 * holding undefined would overwrite an earlier value.
 */
export interface SalesInitialSettlement {
  readonly initialPaymentMethod?: SalesPaymentMethod
  readonly initialRemark?: string
  readonly initialDiscount?: number
  readonly initialTotal?: number
  readonly initialDue?: number
  readonly initialPaidAmount?: number
}

/**
 * Only tests: the parsed copy is thrown away, so the value keeps any unknown keys it came with.
 */
export function isSalesResolveToolInput(value: unknown): value is SalesResolveToolInput {
  return salesResolveToolInputSchema.safeParse(value).success
}

/**
 * Copies lists and nested objects one level down, which is enough because lines, replies, buyer
 * and settlement hold only plain values. A list or object that is null or missing adds nothing to
 * the spread and stays as it was.
 */
export function cloneSalesResolveToolInput(input: SalesResolveToolInput): SalesResolveToolInput {
  const { lines, resolutionReplies, buyer, settlement } = input
  return {
    ...input,
    ...(lines && { lines: lines.map((line) => ({ ...line })) }),
    ...(resolutionReplies && { resolutionReplies: copyReplies(resolutionReplies) }),
    ...(buyer && { buyer: { ...buyer } }),
    ...(settlement && { settlement: { ...settlement } }),
  }
}

export function isSalesResolverDecisionCard(cardId: string): boolean {
  return (
    cardId === SALES_CUSTOMER_DECISION_CARD_ID || cardId === SALES_PRODUCT_LINES_DECISION_CARD_ID
  )
}

/** A reply that is not for the resolver, or says nothing, gives the same input back. */
export function applySalesDecisionReplyToToolInput(
  input: SalesResolveToolInput,
  reply: SalesDecisionReply,
): SalesResolveToolInput {
  // Replies to cards of other tools end here, before their mode or id could be read as a customer.
  if (!isSalesResolverDecisionCard(reply.cardId)) return input
  // From here the mode decides: "select" carries a customer, "resolve" carries product lines.
  if (reply.decisionMode === 'select') return applyCustomerSelectionToSalesToolInput(input, reply)
  if (reply.decisionMode === 'resolve' && reply.resolvedItems) {
    return applyProductResolutionToSalesToolInput(input, reply.resolvedItems)
  }
  return input
}

export function applyCustomerSelectionToSalesToolInput(
  input: SalesResolveToolInput,
  reply: Pick<SalesDecisionReply, 'intent' | 'selectedId' | 'selectedLabel'>,
): SalesResolveToolInput {
  const { selectedId, selectedLabel } = reply
  // Must come before the look at selectedId: a no-match reply can carry the no-match option id
  // there, which would otherwise become the buyer's id.
  if (reply.intent === 'no_match') {
    // Takes the key out altogether, so the keyword that was heard no longer reaches the sale as a
    // customer name.
    const { buyer, ...anonymous } = cloneSalesResolveToolInput(input)
    return anonymous
  }
  if (!selectedId) return input
  // The new buyer replaces the old one whole. A keyword left beside the id would still be handed
  // on by runSalesResolver as the name of an unknown customer.
  return { ...cloneSalesResolveToolInput(input), buyer: { selectedId, selectedLabel } }
}

/**
 * The new answers replace all earlier ones instead of being merged by line, so the caller has to
 * pass the complete set. The lines themselves stay.
 */
export function applyProductResolutionToSalesToolInput(
  input: SalesResolveToolInput,
  resolvedItems: readonly SalesResolutionReply[],
): SalesResolveToolInput {
  return {
    ...cloneSalesResolveToolInput(input),
    resolutionReplies: copyReplies(resolvedItems),
  }
}

export function mapDecisionResolveReplyToSalesInitialItem(
  reply: Omit<SalesResolutionReply, 'itemId'>,
): AiHandoffItem {
  const { selectedOptionId, selectedLabel, quantity, unit, color, size, unitPrice } = reply
  // Strips the prefix with or without a space: "新建 T009" and "新建T009" both give "T009". A missing
  // label gives an empty code, which the list mapper below filters out.
  const product =
    selectedOptionId === AI_DECISION_CREATE_NEW_OPTION_ID
      ? { pendingProductCode: (selectedLabel ?? '').replace(/^新建\s*/, '').trim() }
      : { productBusinessId: selectedOptionId }
  // Empty unit, colour and size are left out by truthiness. The price is tested for being finite
  // instead, since 0 is falsy and would be lost.
  return {
    ...product,
    quantity,
    ...(unit && { unit }),
    ...(color && { colorName: color }),
    ...(size && { sizeName: size }),
    ...(isFiniteNumber(unitPrice) && { unitPrice }),
  }
}

export function mapDecisionResolveRepliesToSalesInitialItems(
  replies: readonly Omit<SalesResolutionReply, 'itemId'>[],
): AiHandoffItem[] {
  // No-match replies have to go before the mapping, which would take their option id for a product
  // id. The second filter needs the mapped result: it drops lines left with neither a product id
  // nor a code.
  return replies
    .filter(({ selectedOptionId }) => selectedOptionId !== AI_DECISION_NO_MATCH_OPTION_ID)
    .map(mapDecisionResolveReplyToSalesInitialItem)
    .filter(({ productBusinessId, pendingProductCode }) => productBusinessId || pendingProductCode)
}

export function mapSalesResolveSettlementToInitialParams(
  settlement: SalesResolveSettlement | null | undefined,
): SalesInitialSettlement {
  // A null or missing settlement becomes an empty object, and so yields no parameters.
  const { paymentMethod, remark, discount, total, due, paidAmount } = settlement ?? {}
  // Zero amounts are kept and NaN is dropped; a remark of spaces alone is left out, while any
  // other is passed on untrimmed.
  return {
    ...(paymentMethod && { initialPaymentMethod: paymentMethod }),
    ...(isNonBlankText(remark) && { initialRemark: remark }),
    ...(isFiniteNumber(discount) && { initialDiscount: discount }),
    ...(isFiniteNumber(total) && { initialTotal: total }),
    ...(isFiniteNumber(due) && { initialDue: due }),
    ...(isFiniteNumber(paidAmount) && { initialPaidAmount: paidAmount }),
  }
}

/** Answers name their line by its id: of two lines with one id, the second would sell the first's product. */
function haveIdsOfTheirOwn(lines: readonly SalesResolveLine[]): boolean {
  // A set keeps one of each id: two lines called l1 give size 1 against length 2 and fail. An
  // empty list passes.
  return new Set(lines.map(({ itemId }) => itemId)).size === lines.length
}

function copyReplies(replies: readonly SalesResolutionReply[]): SalesResolutionReply[] {
  return replies.map((reply) => ({ ...reply }))
}

function isFiniteNumber(value: unknown): value is number {
  // Unlike the global isFinite this converts nothing, so null, undefined and "2" are all false, as
  // are NaN and the infinities.
  return Number.isFinite(value)
}
