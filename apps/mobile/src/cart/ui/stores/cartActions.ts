/** What a screen does with the cart of its scene: puts products and drafts of new ones into it. */

import {
  createSingleSkuState,
  readPackDisplayRatio,
  type SkuState,
  type SpecMode,
  toPiecePrice,
} from '@corvane/shared/catalog'
import { matchesPermission, SENSITIVE_INVENTORY_VIEW_PERMISSION } from '@corvane/shared/records'
import { getDatabase } from '../../../database/instance'
import { ProductSearchService } from '../../../queries/search/ProductSearchService'
import { getCurrentShopPermissions } from '../../../services/rights/currentShop'
import { getSessionUser } from '../../../services/session/authState'
import { addExistingProductToItems } from '../../adding/addProduct'
import { addNamedGoods } from '../../adding/namedGoods'
import { buildCartAddRequest, type CartAddOptions } from '../../adding/request'
import { addedTo, type CartAddOutcome, type CartAddResult, rejected } from '../../addResult'
import type { CartItem, SpecEditStash } from '../../line'
import {
  convertMatrixSkuStateScreenToBase,
  type QuantityDenomination,
  resolveIncomingCartBaseQuantity,
} from '../../packs'
import { policyOf } from '../../policies/policies'
import { buildCartLinePricingLayers } from '../../pricing/layers'
import type { PartnerQuotePatch } from '../../pricing/partnerQuotes'
import {
  applyPurchaseDraftToCartItem,
  purchaseDraftFromCartItem,
} from '../../purchaseDraft/cartLine'
import type { PurchaseDraftAddParams } from '../../purchaseDraft/handoff'
import type { SalesDraftHandoff } from '../../salesDraft/editor'
import { buildSalesDraftHandoffCandidate, finalizeSalesDraftEdit } from '../../salesDraft/lineEdits'
import type { SalesNewProductDraft } from '../../salesDraft/record'
import { ALL_CART_SCENES, type CartScene } from '../../scenes'
import { generateShortId, generateTempId } from '../../tempIds'
import { useAttributeStore } from './attributeStore'
import { getCartSceneItems, useCartStore } from './cartStore'
import { readOpenDocument } from './writtenCarts'

export interface CartActions {
  /** Fails when the catalogue can't be read. `index` is the place to scroll to, also when the line only opens. */
  readonly addProductToCart: (wish: {
    readonly productBusinessId: string
    /**
     * Left out, it counts as empty: no hint, no trade-in, no tag sale.
     */
    readonly options?: CartAddOptions | undefined
    /** By its `readOpenDocument`, otherwise the open one: goods that come too late for it are refused. */
    readonly document?: string | undefined
  }) => Promise<CartAddOutcome>
  /** Of a product, on all its lines. */
  readonly countPieces: (productBusinessId: string) => number
  /**
   * The lines go, but the form of the scene stays.
   */
  readonly clearCart: () => void
  readonly applyPartnerQuotePatch: (itemId: string, patch: PartnerQuotePatch) => void
  /** The purchase cart takes it, whichever scene the actions are for. */
  readonly addNewProductDraftToCart: (params: PurchaseDraftAddParams) => CartAddOutcome
  /**
   * Each call makes a line of its own; no existing line is looked for to merge with.
   */
  readonly addSalesProductDraftToCart: (params: SalesDraftAddParams) => CartAddOutcome
  /** False when the line has gone or can't take what was edited. */
  readonly applySalesProductDraftHandoff: (handoff: SalesDraftHandoff) => boolean
}

export interface SalesDraftAddParams {
  readonly productBusinessId: string
  readonly productCode: string
  /**
   * Counted in the unit that `quantityDenomination` names; the line itself holds base pieces.
   */
  readonly quantity: number
  readonly quantityDenomination: QuantityDenomination
  /**
   * Per pack when the denomination is 'screen' and the draft shows packs, otherwise per piece.
   * Left out, the line gets no entered price.
   */
  readonly salePrice?: number | undefined
  readonly initialSpecMode: SpecMode
  /**
   * Left out, the line begins with a fresh single-SKU state.
   */
  readonly skuState?: SkuState | undefined
  readonly specEditStash?: SpecEditStash | undefined
  readonly salesNewProductDraft: SalesNewProductDraft
}

/**
 * Built once when the module loads, so screens can rely on the identity of the actions. That works
 * because the actions hold nothing but their scene and ask the stores when they are called.
 */
const actionsByScene = new Map(ALL_CART_SCENES.map((scene) => [scene, createActions(scene)]))

/** Always the same record for a scene. */
export function cartActionsOf(scene: CartScene): CartActions {
  return actionsByScene.get(scene) ?? createActions(scene)
}

/**
 * Subscribes to nothing: a component that calls it isn't redrawn when the cart changes.
 */
export const useCartActions = cartActionsOf

function createActions(scene: CartScene): CartActions {
  return {
    addProductToCart: ({ productBusinessId, options = {}, document }) =>
      addStoredProduct(scene, productBusinessId, options, document),
    // Adds up base pieces, whatever unit a line shows; 0 when the product is on no line.
    countPieces: (id) =>
      getCartSceneItems(scene).reduce(
        (sum, line) => sum + (line.productBusinessId === id ? line.quantity : 0),
        0,
      ),
    clearCart: () => useCartStore.getState().clearScene(scene),
    applyPartnerQuotePatch: (itemId, patch) =>
      useCartStore.getState().applyPartnerQuotePatch(scene, itemId, patch),
    addNewProductDraftToCart: addPurchaseDraft,
    addSalesProductDraftToCart: addSalesDraft,
    applySalesProductDraftHandoff,
  }
}

/**
 * Notes the user and the document, searches the catalogue, and then checks that both are still the
 * same before the cart is touched. A product that isn't found, a document that is no longer open
 * and a changed shop context all end in a rejection that leaves the cart as it is. Errors of the
 * search are passed on to the caller.
 */
async function addStoredProduct(
  scene: CartScene,
  productBusinessId: string,
  options: CartAddOptions,
  wishedFor: string | undefined,
): Promise<CartAddOutcome> {
  const { shopContext, takeLines } = useCartStore.getState()
  if (!shopContext) return rejected([]).result
  // Read before the search, so that there is something to compare with afterwards.
  const document = wishedFor ?? (await readOpenDocument(scene))
  const { tenantId, shopId } = shopContext
  const catalogue = new ProductSearchService(getDatabase(), tenantId)
  const [product] = options.tradedIn
    ? await catalogue.findTradedGoods([productBusinessId], shopId)
    : await catalogue.searchByBusinessIds([productBusinessId], shopId)
  // The last await of the function. From reading the lines below to `takeLines` everything runs in
  // one go; an await in between would let another add slip in, and its line would be overwritten.
  const isStillOpen = (await readOpenDocument(scene)) === document
  // Meanwhile other lines may have come, or somebody else.
  const lines = getCartSceneItems(scene)
  // Comparing the record is enough: the store keeps it while shop, tenant and user are the same.
  // Somebody who has left and come back has a new one and is refused as well.
  const isSameUser = useCartStore.getState().shopContext === shopContext
  if (!product || !isStillOpen || !isSameUser) return rejected(lines).result
  // A sale by tag takes a path of its own and never reaches the named goods or the ordinary add.
  if (options.tagSale) {
    const request = {
      kind: 'inventorySale',
      inventoryProduct: { productBusinessId, defaultSkuId: product.skuId ?? '' },
      payload: options.tagSale,
    } as const
    // The policy of a scene may lack this operation; the sale is then rejected.
    const sold = policyOf(scene).addNonSearchLine?.(lines, request) ?? rejected(lines)
    takeLines(scene, sold.items)
    return sold.result
  }
  // Attributes are read after the search too, so colours made up by an add that finished meanwhile
  // are known.
  const request = {
    scene,
    lines,
    product,
    options,
    attributes: useAttributeStore.getState(),
    countsFromZero: scene === 'inventoryCheck' && !maySeeStock(),
  }
  // Named goods get the first chance; only when that gives nothing is the product added in the
  // ordinary way.
  const { items, result } = addNamedGoods(request) ?? addProduct(request)
  takeLines(scene, items)
  return result
}

function addProduct(request: Parameters<typeof buildCartAddRequest>[0]): CartAddResult {
  const { scene, lines } = request
  const { payload, attributes, hint } = buildCartAddRequest(request)
  return addExistingProductToItems(lines, scene, payload, attributes, hint)
}

/**
 * Without a session user the answer is yes, so counting from zero applies only to a signed-in user
 * who lacks the permission.
 */
function maySeeStock(): boolean {
  const user = getSessionUser()
  const rights = getCurrentShopPermissions(user)
  return !user || matchesPermission(rights, SENSITIVE_INVENTORY_VIEW_PERMISSION)
}

/**
 * The denomination is taken out so that it doesn't end up as a field of the line; the quantity
 * goes in unconverted. The scene is set after the other fields and therefore wins over them.
 */
function addPurchaseDraft({
  initialSpecMode: specMode,
  quantityDenomination: _pieces,
  ...fields
}: PurchaseDraftAddParams): CartAddOutcome {
  const line: CartItem = { ...newDraftLine(), ...fields, scene: 'purchase', specMode }
  // Changes the line in place, which is possible here because the store doesn't hold it yet.
  applyPurchaseDraftToCartItem(line, purchaseDraftFromCartItem(line))
  return append(line)
}

/**
 * Turns what was typed on the screen into base pieces and piece prices. Two boxes of 6 at 60 a box
 * become 12 pieces at 10 each. Matrix cells go through the same conversion, so cells and line stay
 * in one unit.
 */
function addSalesDraft(params: SalesDraftAddParams): CartAddOutcome {
  const { productBusinessId, productCode, quantityDenomination: denomination } = params
  const { salesNewProductDraft, specEditStash, salePrice } = params
  const { isPackPrice, packRatio } = salesNewProductDraft
  // Null for base quantities: the price is then already one per piece and isn't divided.
  const shownRatio = denomination === 'screen' ? readPackDisplayRatio(salesNewProductDraft) : null
  const line = finalizeSalesDraftEdit({
    ...newDraftLine(),
    scene: 'sales',
    productBusinessId,
    productCode,
    specMode: params.initialSpecMode,
    quantity: resolveIncomingCartBaseQuantity({ ...params, denomination, isPackPrice, packRatio }),
    skuState: convertMatrixSkuStateScreenToBase(
      params.skuState ?? createSingleSkuState(),
      isPackPrice,
      packRatio,
      denomination,
    ),
    linePricing: buildCartLinePricingLayers({
      entered: salePrice === undefined ? undefined : toPiecePrice(salePrice, shownRatio),
    }),
    specEditStash,
    salesNewProductDraft,
  })
  // When the draft can't be finished into a line, nothing is appended and the cart stays as it
  // was.
  return line ? append(line) : rejected([]).result
}

function applySalesProductDraftHandoff(handoff: SalesDraftHandoff): boolean {
  const { carts, commitLines } = useCartStore.getState()
  const itemId = handoff.cartItemId ?? ''
  const candidate = buildSalesDraftHandoffCandidate(carts.sales.byId[itemId], handoff)
  // No `expected` is passed, as the line was read just above with no await in between.
  // `commitLines` only has to find it still there, and it keeps the line's id and scene.
  return candidate !== undefined && commitLines([{ scene: 'sales', itemId, candidate }])
}

/**
 * Both ids are new on each call, so two drafts with the same product code remain two lines.
 */
function newDraftLine() {
  return { id: generateShortId(10), skuBusinessId: generateTempId(), isNewProductDraft: true }
}

/**
 * The line goes to the end: with two lines in the cart its index is 2.
 */
function append(line: CartItem): CartAddOutcome {
  const lines = [...getCartSceneItems(line.scene), line]
  useCartStore.getState().takeLines(line.scene, lines)
  return addedTo(lines, lines.length - 1, false).result
}
