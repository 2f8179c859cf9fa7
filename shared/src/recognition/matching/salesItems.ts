/**
 * Turns what was said for a sale into the first contents of the sales screen, or into a card that asks
 * the one question that has to be answered first.
 */

import {
  AI_DECISION_CREATE_NEW_OPTION_ID,
  SALES_CUSTOMER_DECISION_CARD_ID,
  SALES_PRODUCT_LINES_DECISION_CARD_ID,
} from '../../ai/sales/decisionIds'
import type { AiHandoffItem } from '../../ai/sales/handoffSchema'
import { resolveCustomerEntity, type SalesCustomer, type SalesCustomerInput } from './salesCustomer'
import {
  buildProductResolveItem,
  type ResolvedSalesLine,
  type SalesLineItem,
  type SalesLineReply,
  type SalesLineRules,
  type SalesOption,
  type SalesProductLine,
} from './salesLine'

/**
 * A sale without product lines leads to a question, while one without a customer can still open
 * the sales screen.
 */
export interface SalesItemsInput {
  readonly customer?: SalesCustomerInput | undefined
  readonly productLines?: readonly SalesProductLine[] | undefined
  /** What the user chose on an earlier product card. */
  readonly resolvedItems?: readonly SalesLineReply[] | undefined
}

/** What the sales screen opens with. */
export type SalesInitialParams = {
  readonly initialItems?: readonly AiHandoffItem[]
  readonly initialCustomerId?: string
  readonly initialCustomerName?: string
  readonly initialCustomerPhone?: string
}

/**
 * The part that both cards share. Their mode tells them apart, and with it what items holds:
 * product lines for 'resolve', customers for 'select'.
 */
interface DecisionCard {
  readonly action: 'card'
  readonly cardType: 'decision'
  readonly cardId: string
  readonly title: string
  readonly interactionMode: 'blocking'
}

export interface SalesProductCard extends DecisionCard {
  readonly mode: 'resolve'
  readonly items: readonly SalesLineItem[]
  readonly confirmLabel: string
}

export interface SalesCustomerCard extends DecisionCard {
  readonly mode: 'select'
  readonly items: readonly SalesOption[]
}

export type SalesItemsResult =
  | { readonly kind: 'card'; readonly output: SalesProductCard | SalesCustomerCard }
  | { readonly kind: 'navigate'; readonly output: SalesInitialParams }

/**
 * Gives the card one entry when no line was heard, as its list would otherwise be empty. The
 * status 'not_found' brings no options with it.
 */
const MISSING_PRODUCT: SalesLineItem = {
  itemId: '__missing_product__',
  keyword: '商品',
  quantity: 1,
  status: 'not_found',
}

/** Asks about one thing at a time: what was to be sold, then to whom, then which of the products. */
export function resolveSalesItems(
  input: SalesItemsInput,
  options: Partial<SalesLineRules> = {},
): SalesItemsResult {
  const { allowPendingProductDrafts = true } = options
  // Follows the rule above unless it is set: no options give true for both, and
  // allowPendingProductDrafts false alone gives false for both.
  const { useVoiceProductIdentity = allowPendingProductDrafts } = options
  const rules = { allowPendingProductDrafts, useVoiceProductIdentity }
  const customer = resolveCustomerEntity(input.customer)
  // Each line is worked out before anything is asked, because a product card shows them all, the
  // clear ones too.
  const lines = (input.productLines ?? []).map((line) =>
    buildProductResolveItem(line, input.resolvedItems ?? [], rules),
  )
  const items = lines.map(({ item }) => item)
  // Lines that are unclear or not found have no resolved part and drop out here. They stay in
  // items.
  const resolved = lines.flatMap((line) => (line.resolved ? [line.resolved] : []))

  // These returns stand in the order of the questions. With two customers and no product heard,
  // the product is asked for first.
  if (items.length === 0) return askForProducts('没听清商品，请重新说一次', [MISSING_PRODUCT])
  if (customer.status === 'multiple') return askForCustomer(customer.options)
  // One unclear line holds back the whole sale, even when the others are resolved.
  if (items.some(({ status }) => status === 'multiple')) {
    const title = items.some(isOfSeveral) ? '找到多个相似商品，请选择' : '找到一个相似商品，请确认'
    return askForProducts(title, items)
  }
  // From here on each line is either matched or not found. It takes one that is matched to go on;
  // those not found are left out of the sales screen.
  if (resolved.length === 0) return askForProducts('没找到这件商品，请重新说一次', items)
  return {
    kind: 'navigate',
    output: buildWorkflowParamsFromResolvedEntities(resolved, {
      customer: customer.status === 'resolved' ? customer.customer : undefined,
    }),
  }
}

/** To enter a new one is no match. */
function isOfSeveral(item: SalesLineItem): boolean {
  if (item.status !== 'multiple') return false
  // K123 and the entry for a new product count as one, so the title asks to confirm; K12 and K123
  // with that entry count as two.
  return item.options.filter(({ id }) => id !== AI_DECISION_CREATE_NEW_OPTION_ID).length > 1
}

/**
 * Takes the lines as a plain list or inside an object. What is absent gets no key at all, so no
 * lines and no customer give an empty object.
 */
export function buildWorkflowParamsFromResolvedEntities(
  lines: readonly ResolvedSalesLine[] | { readonly productLines: readonly ResolvedSalesLine[] },
  { customer }: { readonly customer?: SalesCustomer | undefined },
): SalesInitialParams {
  // An array has no property of this name, so the test tells the two forms apart.
  const resolved = 'productLines' in lines ? lines.productLines : lines
  return {
    ...(resolved.length > 0 && { initialItems: resolved.map(toAiPrefillItem) }),
    ...(customer && { initialCustomerId: customer.id, initialCustomerName: customer.label }),
    ...(customer?.phone && { initialCustomerPhone: customer.phone }),
  }
}

/**
 * A line brings either a business id, from takeProduct, or a pending code, from createNew. Empty
 * ids and units are left out, while colour, size and price keep their keys even when undefined.
 */
function toAiPrefillItem(line: ResolvedSalesLine): AiHandoffItem {
  return {
    ...(line.productBusinessId && { productBusinessId: line.productBusinessId }),
    ...(line.pendingProductCode && { pendingProductCode: line.pendingProductCode }),
    quantity: line.quantity,
    ...(line.unit && { unit: line.unit }),
    colorName: line.color,
    sizeName: line.size,
    unitPrice: line.unitPrice,
  }
}

/**
 * Serves three questions: nothing heard, something unclear, nothing found. Only the title and the
 * status of the items differ.
 */
function askForProducts(title: string, items: readonly SalesLineItem[]): SalesItemsResult {
  const card = buildCard(SALES_PRODUCT_LINES_DECISION_CARD_ID, title)
  return { kind: 'card', output: { ...card, mode: 'resolve', items, confirmLabel: '确认商品' } }
}

function askForCustomer(items: readonly SalesOption[]): SalesItemsResult {
  const card = buildCard(SALES_CUSTOMER_DECISION_CARD_ID, '找到多个客户，请先确认')
  return { kind: 'card', output: { ...card, mode: 'select', items } }
}

function buildCard(cardId: string, title: string): DecisionCard {
  return { action: 'card', cardType: 'decision', cardId, title, interactionMode: 'blocking' }
}
