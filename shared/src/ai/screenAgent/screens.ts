/** Which tools, lists and edits each screen offers to the language model. */

import { isPlainRecord, type PlainRecord } from '../../records/keyCase'
import { SCREEN_AGENT_CONTEXT_SCHEMAS, type ScreenAgentContextSchema } from './contexts'
import { DRAFT_REF } from './lineRefs'
import type { ScreenAgentCollectionRef, ScreenAgentScreenId } from './protocol'
import {
  PRODUCT_LINE_EDIT_CAPABILITIES,
  type ProductLineEditCapabilities,
} from './screenCapabilities'
import type { ScreenAgentToolName } from './toolNames'

/**
 * One entry tells the step checks which tools, lists and edits a screen has. Optional fields are
 * left out where they don't apply, and their absence has a meaning of its own.
 */
export interface ScreenAgentDefinition {
  readonly capabilities: {
    /** The screen works with the two spec axes. */
    readonly productSpecs: boolean
    /** On the lines of a list, on the one new product of the screen, or not at all. */
    readonly specEditing: 'lines' | 'draft' | 'none'
    readonly productLine: ProductLineEditCapabilities
  }
  readonly contextSchema: ScreenAgentContextSchema
  /**
   * The upper bound for the screen. A snapshot may offer fewer tools, and a step needs its tool in
   * both lists.
   */
  readonly allowedToolNames: readonly ScreenAgentToolName[]
  /**
   * Its presence switches on two rules for planned steps: a tool that uses a collection must name
   * one of these, and taps that save, confirm, check out or settle in the footer are refused.
   */
  readonly collections?: readonly ScreenAgentCollectionRef[]
  /**
   * Either `true` or left out; `screenAgentStopsOnFailure` turns the absence into false.
   */
  readonly stopOnFailure?: true
}

/**
 * Shared by the four screens that have `collections`; each adds its own tools to these.
 */
const LIST_TOOLS: readonly ScreenAgentToolName[] = [
  'addExistingProduct',
  'setLineQuantities',
  'removeLines',
  'clearCollection',
  'configureProductLine',
]

/**
 * The keys are also the runtime list of screen ids. `screenParts` is called while this table is
 * being built, which works because function declarations are hoisted; a `const` arrow function
 * further down would throw on load.
 */
export const SCREEN_AGENT_DEFINITIONS: Readonly<
  Record<ScreenAgentScreenId, ScreenAgentDefinition>
> = {
  inventoryTransfer: {
    ...screenParts('inventoryTransfer', 'lines'),
    allowedToolNames: [...LIST_TOOLS, 'resolveTransferShop', 'fillTransferQuantitiesFromStock'],
    collections: ['inventoryTransfer'],
    stopOnFailure: true,
  },
  inventoryCheck: {
    ...screenParts('inventoryCheck', 'lines'),
    allowedToolNames: [...LIST_TOOLS, 'restoreInventoryCheckBookQuantities'],
    collections: ['inventoryCheck'],
    stopOnFailure: true,
  },
  purchaseReturn: {
    ...screenParts('purchaseReturn', 'lines'),
    allowedToolNames: [...LIST_TOOLS, 'changeDealPrices', 'resolvePurchaseReturnSupplier'],
    collections: ['purchaseReturn'],
    stopOnFailure: true,
  },
  salesReturnExchange: {
    ...screenParts('salesReturnExchange', 'lines'),
    allowedToolNames: [...LIST_TOOLS, 'changeDealPrices', 'resolveSalesCustomer'],
    collections: ['salesExchangeReturn', 'salesExchangeOut'],
    stopOnFailure: true,
  },
  purchase: {
    ...screenParts('purchase', 'lines'),
    allowedToolNames: ['changeCostPrices', 'addProduct', 'configureProductLine'],
  },
  purchaseOcr: {
    ...screenParts('purchaseOcr', 'none'),
    allowedToolNames: ['rematchOcrProduct'],
  },
  purchaseDraft: {
    ...screenParts('purchaseDraft', 'draft'),
    allowedToolNames: ['configureProductLine'],
  },
  sales: {
    ...screenParts('sales', 'lines'),
    allowedToolNames: [
      'changeSalePrices',
      'addSalesProduct',
      'resolveSalesCustomer',
      'configureProductLine',
    ],
  },
  salesDraft: {
    ...screenParts('salesDraft', 'draft'),
    allowedToolNames: ['configureProductLine'],
  },
}

export function isScreenAgentScreenId(value: unknown): value is ScreenAgentScreenId {
  // Looks at own keys only, so an inherited name such as 'toString' is refused. Once this guard
  // has passed, a lookup in the table always finds a definition.
  return typeof value === 'string' && Object.hasOwn(SCREEN_AGENT_DEFINITIONS, value)
}

export function allowedScreenAgentTools(
  screenId: ScreenAgentScreenId,
): readonly ScreenAgentToolName[] {
  return SCREEN_AGENT_DEFINITIONS[screenId].allowedToolNames
}

export function screenAllowsTool(screenId: ScreenAgentScreenId, toolName: string): boolean {
  // Compares one by one because `toolName` is any string, which `includes` on a list of
  // `ScreenAgentToolName` wouldn't accept as its argument.
  return allowedScreenAgentTools(screenId).some((allowed) => allowed === toolName)
}

export function screenAgentCollections(
  screenId: ScreenAgentScreenId,
): readonly ScreenAgentCollectionRef[] | undefined {
  return SCREEN_AGENT_DEFINITIONS[screenId].collections
}

export function screenAgentStopsOnFailure(screenId: ScreenAgentScreenId): boolean {
  return SCREEN_AGENT_DEFINITIONS[screenId].stopOnFailure === true
}

/** Why the screen refuses arguments that the tool itself would take; nothing when it doesn't. */
export function validateScreenAgentToolForDefinition(
  { capabilities }: ScreenAgentDefinition,
  toolName: string,
  args: PlainRecord,
): string | undefined {
  const { productLine, specEditing } = capabilities
  if (toolName === 'addExistingProduct') {
    // Which role the price belongs to isn't asked here: purchaseReturn has one role and takes `{
    // unitPrice: 5 }`, while inventoryCheck has none and refuses it.
    const isRefused = productLine.priceRoles.length === 0 && namesUnitPrice(args)
    return isRefused ? 'price_role_unavailable' : undefined
  }
  // Other tools pass without a look at whether the screen offers them, so callers ask
  // `screenAllowsTool` first, as `refuseInvoke` does.
  if (toolName !== 'configureProductLine') return undefined
  if (specEditing === 'none') return 'spec_editing_unavailable'
  // Runs before the draft rules, so a `quantityPlan` on salesDraft gives
  // 'transaction_quantity_unavailable' and not 'draft_forbids_quantityPlan'.
  const refusal = findUnavailableEdit(productLine, args)
  if (refusal) return refusal
  return specEditing === 'draft' ? validateDraftSpecParams(args) : undefined
}

/** A product that is still being created has no quantity in the document, and one line only. */
export function validateDraftSpecParams(args: PlainRecord): string | undefined {
  if (args.quantityPlan !== undefined) return 'draft_forbids_quantityPlan'
  // A missing `lineRef` is refused like a wrong one.
  return args.lineRef === DRAFT_REF ? undefined : 'draft_requires_lineRef_draft'
}

/**
 * Returns the first refusal in the order quantity, opening stock, product fields, prices, so
 * arguments that break several rules yield one code. For the first three, null counts as given and
 * only `undefined` as left out.
 */
function findUnavailableEdit(
  allowed: ProductLineEditCapabilities,
  { quantityPlan, openingStockPlan, productFields, pricingPlan }: PlainRecord,
): string | undefined {
  if (quantityPlan !== undefined && !allowed.transactionQuantity) {
    return 'transaction_quantity_unavailable'
  }
  if (openingStockPlan !== undefined && !allowed.openingStock) return 'opening_stock_unavailable'
  if (productFields !== undefined && !allowed.productFields) return 'product_fields_unavailable'
  // One role outside the list refuses the whole plan. On sales, archiveRetail passes but
  // purchaseCost beside it doesn't; an entry without a role matches nothing and is refused as
  // well.
  const asksForOtherPrice = recordsOf(pricingPlan).some(
    ({ role }) => !allowed.priceRoles.some((allowedRole) => allowedRole === role),
  )
  return asksForOtherPrice ? 'price_role_unavailable' : undefined
}

/**
 * A price in a single matrix cell counts as much as one for the whole product.
 */
function namesUnitPrice({ unitPrice, matrixQuantities }: PlainRecord): boolean {
  return (
    unitPrice !== undefined ||
    recordsOf(matrixQuantities).some((cell) => cell.unitPrice !== undefined)
  )
}

/**
 * Arguments are untyped here. Anything but an array counts as an empty list, and entries that
 * aren't plain records are dropped, so callers can read fields without a further check.
 */
function recordsOf(list: unknown): readonly PlainRecord[] {
  return Array.isArray(list) ? list.filter(isPlainRecord) : []
}

/**
 * The id must be the same as the key that the result is spread under. The compiler doesn't compare
 * them, and a mismatch would give a screen the edits and context schema of another.
 */
function screenParts(
  screenId: ScreenAgentScreenId,
  specEditing: ScreenAgentDefinition['capabilities']['specEditing'],
) {
  const productLine = PRODUCT_LINE_EDIT_CAPABILITIES[screenId]
  return {
    capabilities: { productSpecs: true, specEditing, productLine },
    contextSchema: SCREEN_AGENT_CONTEXT_SCHEMAS[screenId],
  }
}
