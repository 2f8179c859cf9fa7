/** Work for the sales screen. */

import { SALES_PAYMENT_METHODS } from '@corvane/shared/ai'
import { isNonBlankText } from '@corvane/shared/records'
import { z } from 'zod'
import { nextHandoffId } from './handoffIds'
import type { HandoffPayload, SalesHandoff } from './payloads'

export type SalesHandoffPayload = HandoffPayload<SalesHandoff> & Pick<SalesHandoff, 'source'>

export function createSalesHandoff(payload: SalesHandoffPayload): SalesHandoff {
  // The id is written after the spread, so a payload whose handoffId is present but undefined
  // still gets a new one.
  return { ...payload, handoffId: payload.handoffId ?? nextHandoffId('sales-handoff') }
}

// The parameters come from a language model: what is not as declared is left out, the rest counts.
const text = z.string().refine(isNonBlankText).optional().catch(undefined)
const figure = z.number().optional().catch(undefined)
/**
 * A price may come bare or wrapped: 12.5 and { value: 12.5 } both give 12.5, while the text '12.5'
 * gives undefined.
 */
const price = z
  .union([z.number(), z.object({ value: z.number() }).transform(({ value }) => value)])
  .optional()
  .catch(undefined)

/**
 * Each field falls back on its own, so a line with a bad quantity keeps its product and its
 * prices. A linePricing without one usable price becomes undefined as a whole.
 */
const itemSchema = z.object({
  productBusinessId: text,
  pendingProductCode: text,
  quantity: figure,
  unit: text,
  unitPrice: figure,
  linePricing: z
    .object({ entered: price, catalog: price, history: price })
    .transform(unlessEmpty)
    .optional()
    .catch(undefined),
  colorName: text,
  sizeName: text,
})

/**
 * An entry that is no object turns into null and is dropped later, so it doesn't take the other
 * lines with it.
 */
const paramsSchema = z.object({
  initialItems: z.array(itemSchema.nullable().catch(null)).catch([]),
  initialPaymentMethod: z.enum(SALES_PAYMENT_METHODS).optional().catch(undefined),
  initialRemark: text,
  initialDiscount: figure,
  initialTotal: figure,
  initialDue: figure,
  initialPaidAmount: figure,
  initialCustomerId: text,
  initialCustomerName: text,
  initialCustomerPhone: text,
})

/** Null when there is nothing to begin an order with. */
export function buildSalesHandoffFromAiParams(input: unknown): SalesHandoffPayload | null {
  // The fields catch their own errors, so this fails only where the input as a whole is no object.
  const { data: params } = paramsSchema.safeParse(input)
  if (!params) return null
  const items = params.initialItems.flatMap(toHandoffItem)
  const settlement = unlessEmpty({
    paymentMethod: params.initialPaymentMethod,
    remark: params.initialRemark,
    discount: params.initialDiscount,
    total: params.initialTotal,
    due: params.initialDue,
    paidAmount: params.initialPaidAmount,
  })
  const { initialCustomerId: id, initialCustomerName: name, initialCustomerPhone: phone } = params
  // Only an id makes a customer. A name without one goes on as unknownCustomerName, and a phone
  // without one is dropped, so a phone alone begins no order.
  const customer = id ? { id, name, phone } : undefined
  const unknownCustomerName = id ? undefined : name
  if (items.length === 0 && !settlement && !customer && !unknownCustomerName) return null
  return { source: 'ai', mode: 'append', items, settlement, customer, unknownCustomerName }
}

function toHandoffItem(item: z.infer<typeof itemSchema> | null): SalesHandoff['items'] {
  if (!item) return []
  const { productBusinessId, pendingProductCode, ...line } = item
  // The business id wins where both are given, and the pending code is then left out. A line with
  // neither gives an empty list, which flatMap removes.
  if (productBusinessId) return [{ ...line, productBusinessId }]
  return pendingProductCode ? [{ ...line, pendingProductCode }] : []
}

function unlessEmpty<Fields extends object>(fields: Fields): Fields | undefined {
  // Zero counts as a value: a discount of 0 is enough to keep the settlement, and with it the
  // handoff.
  return Object.values(fields).some((value) => value !== undefined) ? fields : undefined
}
