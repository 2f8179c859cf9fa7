/** What each kind of document does differently with the lines of its cart. */

import type { PriceKind } from '@corvane/shared/money'
import { ownValue } from '@corvane/shared/sync'
import type { SearchPayload, SearchPayloadContext } from '../adding/payload'
import {
  buildInventoryCheckSearchPayload,
  buildSearchPayloadDefault,
} from '../adding/searchPayload'
import {
  resolveCostUnitPrice,
  resolveRetailUnitPrice,
  resolveSupplierUnitPrice,
  type UnitPriceResolver,
} from '../adding/searchPrices'
import type { CartAddResult } from '../addResult'
import type { CartItem } from '../line'
import type { CartScene } from '../scenes'
import {
  type InventoryCheckSummary,
  type NewItemContext,
  type NewItemOverrides,
  startAtBookStock,
  sumInventoryCheck,
} from './inventoryCheck'
import {
  customerPartnerQuotePolicy,
  type PartnerQuotePolicy,
  SUPPLIER_PARTNER_QUOTE_POLICY,
} from './partnerQuotePolicy'
import {
  defaultProductSelection,
  type ProductSelectionPreset,
  purchaseProductSelection,
  purchaseReturnProductSelection,
  salesExchangeOutProductSelection,
  salesProductSelection,
} from './productSelection'
import { addInventorySaleLine, type InventorySaleRequest } from './tagSale'

/**
 * One complete set of rules for a scene, reached through policyOf or tryPolicyOf. An optional
 * member that a scene does not set is undefined, so callers have to check it before use;
 * addNonSearchLine, for instance, exists only for sales.
 */
export interface CartScenePolicy {
  /**
   * Repeats the key under which the entry stands in POLICIES. The types do not tie the two
   * together, so an entry copied for another scene needs both changed.
   */
  readonly scene: CartScene
  /**
   * Reaches further than the selection screen: isListingLocked reads its listingFilter, and
   * "activeOnly" also limits the product search to active products.
   */
  readonly productSelection: ProductSelectionPreset
  /** A product that has a line joins it; otherwise it gets another line. */
  readonly autoMerge: boolean
  /** A product may arrive with what was counted of it. */
  readonly allowInitialQuantityPlan?: boolean | undefined
  /** In packs on a line shown in packs. At 0 a line may stand for nothing. */
  readonly minQuantity: 0 | 1
  readonly showInventoryRow: boolean
  /** Goods without colours and sizes in the catalogue may be told apart on the line. */
  readonly allowSingleSpecRefinement: boolean
  readonly allowUnallocatedCatalogEntries: boolean
  /**
   * False for the inventory check and the transfer, whose lines may go without a price.
   */
  readonly requiresPricedSubmitLines: boolean
  /** What a SKU costs that the document creates. */
  readonly newSkuCostSource?: 'lineUnitPrice' | 'lineUnitPriceIfPositive' | undefined
  /**
   * Left out by the inventory check and the transfer, which set no partner.
   */
  readonly partnerQuote?: PartnerQuotePolicy | undefined
  /**
   * Has to be the same resolver that buildSearchPayload uses, or a line and its search payload
   * could be priced by different rules.
   */
  readonly resolveUnitPrice: UnitPriceResolver
  readonly buildSearchPayload: (context: SearchPayloadContext) => SearchPayload
  /**
   * Hands back a result rather than changing the lines it was given, which are readonly.
   */
  readonly addNonSearchLine?:
    | ((lines: readonly CartItem[], request: InventorySaleRequest) => CartAddResult)
    | undefined
  readonly computeNewItemOverrides?: ((context: NewItemContext) => NewItemOverrides) | undefined
  readonly extendStats?: ((lines: readonly CartItem[]) => InventoryCheckSummary) | undefined
}

/**
 * The three omitted members have no shared default. Leaving them out here makes the compiler
 * demand them of each entry in POLICIES, so a scene cannot silently inherit another's prices.
 */
type CommonRules = Omit<CartScenePolicy, 'scene' | 'resolveUnitPrice' | 'buildSearchPayload'>

/**
 * Spread first in each entry, so whatever the entry names after it wins: purchase turns autoMerge
 * off this way, and the inventory check lowers minQuantity to 0.
 */
const COMMON: CommonRules = {
  productSelection: defaultProductSelection,
  autoMerge: true,
  minQuantity: 1,
  showInventoryRow: true,
  allowSingleSpecRefinement: false,
  allowUnallocatedCatalogEntries: true,
  requiresPricedSubmitLines: true,
}

/**
 * The Record type makes a new CartScene without an entry a compile error. The entries are built
 * once, when the module loads, and shared by all callers.
 */
const POLICIES: Readonly<Record<CartScene, CartScenePolicy>> = {
  sales: {
    ...COMMON,
    ...tradesAt(resolveRetailUnitPrice, 'retail'),
    scene: 'sales',
    productSelection: salesProductSelection,
    allowSingleSpecRefinement: true,
    partnerQuote: customerPartnerQuotePolicy({ showTradedBadge: true }),
    addNonSearchLine: addInventorySaleLine,
  },
  purchase: {
    ...COMMON,
    ...tradesAt(resolveSupplierUnitPrice, 'cost'),
    scene: 'purchase',
    productSelection: purchaseProductSelection,
    autoMerge: false,
    newSkuCostSource: 'lineUnitPrice',
    partnerQuote: SUPPLIER_PARTNER_QUOTE_POLICY,
  },
  purchaseReturn: {
    ...COMMON,
    ...tradesAt(resolveSupplierUnitPrice, 'cost'),
    scene: 'purchaseReturn',
    productSelection: purchaseReturnProductSelection,
    partnerQuote: SUPPLIER_PARTNER_QUOTE_POLICY,
  },
  salesExchangeOut: {
    ...COMMON,
    ...tradesAt(resolveRetailUnitPrice, 'retail'),
    scene: 'salesExchangeOut',
    productSelection: salesExchangeOutProductSelection,
    partnerQuote: customerPartnerQuotePolicy({ showTradedBadge: true }),
  },
  salesExchangeReturn: {
    ...COMMON,
    ...tradesAt(resolveRetailUnitPrice, 'retail'),
    scene: 'salesExchangeReturn',
    partnerQuote: customerPartnerQuotePolicy({ showTradedBadge: false }),
  },
  inventoryCheck: {
    ...COMMON,
    scene: 'inventoryCheck',
    allowInitialQuantityPlan: true,
    minQuantity: 0,
    showInventoryRow: false,
    requiresPricedSubmitLines: false,
    newSkuCostSource: 'lineUnitPriceIfPositive',
    resolveUnitPrice: resolveCostUnitPrice,
    // Built by hand instead of through tradesAt, because this builder takes no price kind. The
    // resolver is the one named just above; change both together.
    buildSearchPayload: (context) =>
      buildInventoryCheckSearchPayload(context, resolveCostUnitPrice),
    computeNewItemOverrides: startAtBookStock,
    extendStats: sumInventoryCheck,
  },
  inventoryTransfer: {
    ...COMMON,
    ...tradesAt(resolveRetailUnitPrice, 'retail'),
    scene: 'inventoryTransfer',
    requiresPricedSubmitLines: false,
  },
}

/**
 * For scenes already typed as CartScene. A string that was cast to the type can still miss at run
 * time, and then this throws instead of handing on undefined.
 */
export function policyOf(scene: CartScene): CartScenePolicy {
  const policy = tryPolicyOf(scene)
  if (!policy) throw new Error(`[cart/scenes] unknown scene: ${scene}`)
  return policy
}

/** For names that come from outside. */
export function tryPolicyOf(scene: string): CartScenePolicy | undefined {
  return ownValue<CartScenePolicy>(POLICIES, scene)
}

/**
 * Binds one resolver into both members so that they cannot drift apart. With
 * resolveSupplierUnitPrice and "cost", a purchase resolves its unit price and builds its search
 * payload by the same supplier rule.
 */
function tradesAt(
  resolveUnitPrice: UnitPriceResolver,
  kind: PriceKind,
): Pick<CartScenePolicy, 'resolveUnitPrice' | 'buildSearchPayload'> {
  return {
    resolveUnitPrice,
    buildSearchPayload: (context) => buildSearchPayloadDefault(context, resolveUnitPrice, kind),
  }
}
