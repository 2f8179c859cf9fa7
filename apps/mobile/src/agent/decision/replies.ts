/** What a decision card shows of its options and what it answers once the user has chosen. */

import {
  AI_DECISION_CREATE_NEW_OPTION_ID,
  AI_DECISION_NO_MATCH_OPTION_ID,
  type AiCardAction,
  type CardReplyTurn,
  type DecisionCardPayload,
  type DecisionOption,
  type DecisionResolveItem,
  decisionCardPayloadSchema,
} from '@corvane/shared/ai'
import { parseProductCode } from '@corvane/shared/catalog'
import { ownValue } from '@corvane/shared/sync'

export const NO_MATCH_OPTION_ID = AI_DECISION_NO_MATCH_OPTION_ID
export const NO_MATCH_OPTION_LABEL = '都不对'
/**
 * An ordinary option, so it can be kept among the selections and answered with like any product.
 */
export const NO_MATCH_OPTION: DecisionOption = {
  id: NO_MATCH_OPTION_ID,
  label: NO_MATCH_OPTION_LABEL,
}
export const SALES_NEW_PRODUCT_OPTION_ID = '__sales_new_product__'
export const PURCHASE_NEW_PRODUCT_OPTION_ID = '__new__'
export const TOOLBAR_ADD_PRODUCT_OPTION_ID = 'toolbar/addProduct'
export const NEW_PRODUCT_OPTION_LABEL = '新建商品'

/**
 * An id that is not listed here keeps its own label and subtitle in presentSelectOption.
 */
const NEW_PRODUCT_OPTION_IDS: readonly string[] = [
  SALES_NEW_PRODUCT_OPTION_ID,
  TOOLBAR_ADD_PRODUCT_OPTION_ID,
  AI_DECISION_CREATE_NEW_OPTION_ID,
  PURCHASE_NEW_PRODUCT_OPTION_ID,
]

type ResolvedItem = NonNullable<CardReplyTurn['resolvedItems']>[number]
type MaybeText = string | null | undefined

/**
 * The chosen id is given twice, alone and as a list of one, so that selectedOptionIds can be read
 * from select and resolve replies alike.
 */
export interface SelectReply extends Pick<DecisionOption, 'entityType' | 'resolvedKey'> {
  readonly cardId: string
  readonly decisionMode: 'select'
  readonly selectedId: string
  readonly selectedLabel: string
  readonly selectedOptionIds: readonly string[]
  readonly intent: 'select' | 'no_match'
}

/**
 * selectedOptionIds runs parallel to resolvedItems: same order, same length, repeated ids kept.
 */
export interface ResolveReply {
  readonly cardId: string
  readonly decisionMode: 'resolve'
  readonly resolvedItems: readonly ResolvedItem[]
  readonly selectedOptionIds: readonly string[]
  readonly intent: 'resolve' | 'resolve_with_no_match'
}

/**
 * There is no reply for a refusal: confirmed can't be false.
 */
export interface ConfirmReply {
  readonly cardId: string
  readonly decisionMode: 'confirm'
  readonly confirmed: true
  readonly intent: 'confirm'
}

/**
 * Told apart by decisionMode.
 */
export type DecisionReply = SelectReply | ResolveReply | ConfirmReply

/** By the id of the spoken line. */
export type ResolveSelections = Readonly<Record<string, DecisionOption>>

/**
 * An open line whose keyword nobody shares still becomes a multiple-group, with one item.
 */
export type ResolveSection =
  | { readonly kind: 'single'; readonly item: DecisionResolveItem }
  | {
      readonly kind: 'multiple-group'
      readonly keyword: string
      readonly items: readonly DecisionResolveItem[]
    }

/**
 * A payload that doesn't fit the schema gives undefined instead of throwing, so callers must
 * handle its absence.
 */
export function readDecision({
  payload,
}: Pick<AiCardAction, 'payload'>): DecisionCardPayload | undefined {
  return decisionCardPayloadSchema.safeParse(payload).data
}

export function buildSelectReply(cardId: string, option: DecisionOption): SelectReply {
  const { id, label, entityType, resolvedKey } = option
  // The two optional keys are left out altogether when the option lacks them, rather than sent as
  // undefined.
  return {
    cardId,
    decisionMode: 'select',
    selectedId: id,
    selectedLabel: label,
    selectedOptionIds: [id],
    intent: isNoMatchOption(option) ? 'no_match' : 'select',
    ...(entityType && { entityType }),
    ...(resolvedKey && { resolvedKey }),
  }
}

/**
 * Lines without a chosen option are silently dropped, open ones too. Ask areResolveItemsReady
 * first, or the reply may lack lines the user has yet to settle.
 */
export function buildResolveReply(
  cardId: string,
  items: readonly DecisionResolveItem[],
  selections: ResolveSelections,
): ResolveReply {
  const resolvedItems = items.flatMap((item) => {
    const option = chosenOptionOf(item, selections)
    return option ? [toResolvedItem(item, option)] : []
  })
  const selectedOptionIds = resolvedItems.map(({ selectedOptionId }) => selectedOptionId)
  // One line without a match is enough to change the intent; the other lines are still sent with
  // their products.
  const hasNoMatch = selectedOptionIds.includes(NO_MATCH_OPTION_ID)
  const intent = hasNoMatch ? 'resolve_with_no_match' : 'resolve'
  return { cardId, decisionMode: 'resolve', resolvedItems, selectedOptionIds, intent }
}

export function buildConfirmReply(cardId: string): ConfirmReply {
  return { cardId, decisionMode: 'confirm', confirmed: true, intent: 'confirm' }
}

/**
 * Matched and not_found lines need no choice, so a card without open lines is ready at once, as is
 * an empty one. Looking for own keys keeps an itemId such as "toString" from passing as chosen.
 */
export function areResolveItemsReady(
  items: readonly DecisionResolveItem[],
  selections: ResolveSelections,
): boolean {
  return items.every(
    ({ status, itemId }) => status !== 'multiple' || Object.hasOwn(selections, itemId),
  )
}

/** Lines that were spoken of by the same words are settled by one choice. */
export function buildResolveSections(
  items: readonly DecisionResolveItem[],
): readonly ResolveSection[] {
  const isOpen = ({ status }: DecisionResolveItem) => status === 'multiple'
  return items.flatMap((item): readonly ResolveSection[] => {
    if (!isOpen(item)) return [{ kind: 'single', item }]
    const keyword = item.keyword.trim()
    // Keywords are compared without outer spaces but otherwise exactly, case included.
    const alike = items.filter((other) => isOpen(other) && other.keyword.trim() === keyword)
    // The group appears where its first line stands, and its later lines yield nothing. Open lines
    // with keywords A, B, A give a group of two for A, then one for B.
    return alike[0] === item ? [{ kind: 'multiple-group', keyword, items: alike }] : []
  })
}

export function buildSectionSummaryLine(
  keyword: string,
  sectionItems: readonly Pick<DecisionResolveItem, 'quantity'>[],
): string {
  // A set keeps the order of first appearance: quantities 2, 3, 2 read as 2/3.
  const quantities = new Set(sectionItems.map(({ quantity }) => quantity))
  return `搜索依据 ${keyword}，数量 ${[...quantities].join('/')}`
}

export function isNoMatchOption(option: Pick<DecisionOption, 'id'> | undefined): boolean {
  return option?.id === NO_MATCH_OPTION_ID
}

export function isNewProductOption({ id }: Pick<DecisionOption, 'id'>): boolean {
  return NEW_PRODUCT_OPTION_IDS.includes(id)
}

/** Whoever offers to create a product calls it differently; users read one wording. */
export function presentSelectOption(option: DecisionOption): DecisionOption {
  // Other options pass through unchanged. For a new product the id is kept, so the reply still
  // names the offer that was chosen.
  if (!isNewProductOption(option)) return option
  const subtitle =
    normalizeNewProductSubtitle(option.subtitle) ??
    newProductSubtitle(deriveNewProductIdentity(option.label))
  return { ...option, label: NEW_PRODUCT_OPTION_LABEL, subtitle }
}

/**
 * Without a name there is no subtitle, rather than one with empty quotes.
 */
export function newProductSubtitle(identity: string | undefined): string | undefined {
  return identity ? `使用“${identity}”创建并加入列表` : undefined
}

export function getOptionDisplay({ label, subtitle }: Pick<DecisionOption, 'label' | 'subtitle'>): {
  readonly productCode: string
  readonly categoryLabel?: string
} {
  // The label wins; if it is blank, the subtitle serves without its leading 款号, so "款号 B72" is
  // read as B72.
  const text = label.trim() || (subtitle ?? '').replace(/^款号\s+/, '').trim()
  const { primary, secondary } = parseProductCode(text)
  const categoryLabel = secondary?.trim()
  // If the parser finds no primary part, the whole text stands in for the item number.
  return { productCode: primary.trim() || text, ...(categoryLabel && { categoryLabel }) }
}

/** Null for a customer, a supplier or a line. Cards of the sales resolver don't say what their options are. */
export function resolveOptionProductBusinessId(option: DecisionOption | undefined): string | null {
  if (!option?.id) return null
  const { id, entityType, resolvedKey } = option
  // An option with neither mark counts as a product; one marked as something else does not.
  const isProduct = isTypedAsProduct(option) || (!entityType && !resolvedKey)
  return isProduct ? id : null
}

export function collectProductBusinessIdsFromCard(
  card: Pick<AiCardAction, 'payload'>,
): readonly string[] {
  const decision = readDecision(card)
  if (!decision || decision.mode === 'confirm') return []
  // Select cards count options marked as products alone, since their untyped ones may be anything.
  // Resolve cards go through the function above, which accepts untyped ones.
  const ids =
    decision.mode === 'select'
      ? decision.items.filter(isTypedAsProduct).map(({ id }) => id)
      : decision.items
          .flatMap(({ matchedOption, options }) => [matchedOption, ...(options ?? [])])
          .map((option) => resolveOptionProductBusinessId(option))
  // Drops the nulls, then repeats; the first appearance sets the order, a line's match before its
  // other options.
  return [...new Set(ids.filter((id) => id !== null))]
}

/**
 * Blank text and null are sorted out because Number would turn both into 0, a price nobody named.
 * "12.5" gives 12.5 and "贵" gives undefined, while a real 0 stays.
 */
export function coerceFinitePrice(value: number | MaybeText): number | undefined {
  if (typeof value === 'string' && value.trim() === '') return undefined
  const price = Number(value ?? undefined)
  return Number.isFinite(price) ? price : undefined
}

function normalizeNewProductSubtitle(subtitle: MaybeText): string | undefined {
  // "使用 “K305” 创建商品草稿" first loses the spaces around its quotes, then its ending becomes 创建并加入列表.
  // A subtitle with another ending keeps it.
  const text = (subtitle ?? '')
    .trim()
    .replace(/\s*([“”])\s*/g, '$1')
    .replace(/\s*创建商品\s*(?:草稿)?\s*$/, '创建并加入列表')
  // Blank becomes undefined so that the caller's ?? falls back to the label.
  return text || undefined
}

function deriveNewProductIdentity(label: string): string | undefined {
  const text = label.trim()
  // Without this, the bare wording 新建商品 would yield 商品 as a name.
  if (text === NEW_PRODUCT_OPTION_LABEL) return undefined
  // "新建 「K305」" gives K305: the lazy group leaves the closing bracket to the class after it. A
  // label that doesn't begin with 新建 gives undefined.
  return /^新建[\s「]*(.*?)[\s」]*$/.exec(text)?.[1]?.trim() || undefined
}

/**
 * A matched line keeps its match even if a selection exists under its id; selections are consulted
 * for open lines alone.
 */
function chosenOptionOf(
  { status, matchedOption, itemId }: DecisionResolveItem,
  selections: ResolveSelections,
): DecisionOption | undefined {
  if (status === 'not_found') return undefined
  if (status === 'matched') return matchedOption
  return ownValue(selections, itemId)
}

/** Quantity and price are what was said, whatever the option has. */
function toResolvedItem(item: DecisionResolveItem, option: DecisionOption): ResolvedItem {
  const { itemId, quantity, unit, color, size } = item
  const unitPrice = coerceFinitePrice(item.unitPrice)
  // Empty texts are left out, but the price is compared with undefined, so that a price of 0 is
  // still sent.
  return {
    itemId,
    selectedOptionId: option.id,
    selectedLabel: option.label,
    quantity,
    ...(unit && { unit }),
    ...(color && { color }),
    ...(size && { size }),
    ...(unitPrice !== undefined && { unitPrice }),
  }
}

/**
 * Either mark is enough.
 */
function isTypedAsProduct({ entityType, resolvedKey }: DecisionOption): boolean {
  return entityType === 'product' || resolvedKey === 'productBusinessId'
}
