/**
 * From a product and what is known of the wish for it (a tap, a barcode, a hang tag, a copied row, a spoken
 * sentence) to what the cart adds. Every entry screen goes this way.
 */

import {
  allCells,
  isMatrixSkuState,
  isPrintedInPacks,
  normalizeSkuRefinementHint,
  type PackFields,
  type PartnerQuoteLookup,
  type SkuHint,
  type SkuState,
  type SpecMode,
} from '@corvane/shared/catalog'
import { withoutZeroPrices } from '@corvane/shared/money'
import { findColorAttributeByName, type SkuAttributeRow } from '@corvane/shared/recognition'
import { getProductColors, getProductSizes } from '../../queries/products/searchProduct'
import type { CartItem } from '../line'
import {
  convertMatrixSkuStateScreenToBase,
  getPackQuantityStepDelta,
  type QuantityDenomination,
  resolveIncomingCartBaseQuantity,
  resolveIncomingCartPackFields,
  shouldConvertMatrixScreenQuantitiesToBase,
} from '../packs'
import { policyOf } from '../policies/policies'
import type { TagLabels } from '../policies/tagSale'
import { mergeCartLinePricingLayers } from '../pricing/layers'
import { findAllocationByAttributeNames } from '../pricing/skuLookup'
import type { CartScene } from '../scenes'
import { breakdownWithLeftovers } from '../skuRows'
import type { TenantAttributes } from '../specFillers'
import { joinLine } from './joinLine'
import type { CartAddPayload, ProductSearchRow } from './payload'

export interface CartAddOptions
  extends Pick<
    CartAddPayload,
    | 'hintMatchPolicy'
    | 'unitPrice'
    | 'linePricing'
    | 'skuBusinessId'
    | 'isPackPrice'
    | 'isNewProduct'
    | 'isOfSale'
    | 'supplierId'
    | 'supplierName'
    | CommandField
  > {
  readonly quantity?: number | undefined
  readonly quantityDenomination?: QuantityDenomination | undefined
  readonly fromBarcode?: boolean | undefined
  readonly spokenUnit?: string | undefined
  /** Of goods that an earlier document had: they come in its packs, and even if they were removed since. */
  readonly tradedIn?: Pick<PackFields, 'packRatio' | 'packUnitName'> | undefined
  /** Cells with the pieces to add. */
  readonly skuState?: SkuState | undefined
  readonly tagOcrHint?: SkuHint | null | undefined
  /** For the product that stands for all unnamed stock: what the goods are, as their hang tag says. */
  readonly tagSale?: TagLabels | undefined
  /** What the copied row of a document calls its goods. */
  readonly rowLabels?: TagLabels | undefined
}

/** A product with its packs, as `searchByBusinessIds` gives it. */
export interface CartAddProduct extends ProductSearchRow {
  readonly specMode: SpecMode
  readonly readPack?: PackFields | undefined
}

export interface CartAddRequest {
  readonly payload: CartAddPayload
  readonly hint: SkuHint | undefined
  readonly attributes: TenantAttributes
}

/** What only the agent says of a product; it goes on as it is. */
type CommandField =
  | 'targetItemId'
  | 'quantityMode'
  | 'plannedMatrix'
  | 'unresolvedMatrixFallback'
  | 'initialQuantityPlan'

export function buildCartAddRequest({
  scene,
  lines,
  product: found,
  options,
  partnerHistory,
  attributes,
  countsFromZero,
}: {
  readonly scene: CartScene
  readonly lines: readonly CartItem[]
  readonly product: CartAddProduct
  readonly options: CartAddOptions
  readonly partnerHistory?: PartnerQuoteLookup | undefined
  readonly attributes: TenantAttributes
  readonly countsFromZero?: boolean | undefined
}): CartAddRequest {
  const policy = policyOf(scene)
  const known = withKnownPrices(found)
  const product = known.specMode === 'single' ? withOneSku(known, options.skuBusinessId) : known
  const { specMode, productBusinessId } = product
  const readPack = { ...product.readPack, ...options.tradedIn }
  const line = lines.find((other) => other.productBusinessId === productBusinessId)
  const named = resolveHint(product, options)
  const isToldApart =
    specMode === 'multi' || (policy.allowSingleSpecRefinement && maySplit(line, named))
  const hint = isToldApart ? named : undefined
  const productIsPackPrice = readPack.isPackPrice === true
  const pack = keepPieces(
    resolveIncomingCartPackFields({
      catalog: { ...readPack, productIsPackPrice },
      // Who has turned a line to pieces adds another piece.
      requestedIsPackPrice: options.isPackPrice ?? line?.isPackPrice,
      spokenUnit: options.spokenUnit,
    }),
    options,
  )
  const { unitPrice, skuBusinessId, supplierId, supplierName, hintMatchPolicy } = options
  const searched = policy.buildSearchPayload({
    ...pack,
    productIsPackPrice,
    product,
    specMode,
    enteredUnitPrice: unitPrice,
    skuBusinessId,
    supplierId,
    supplierName,
    hintMatchPolicy,
    refinementColorName: hint?.colorName,
    refinementSizeName: hint?.sizeName,
    requestedQuantity: resolveQuantity(options, pack, specMode === 'multi' && !hint),
    preset: {
      skuState: resolveWantedCells(options, pack, specMode),
      skuBreakdown: breakdownWithLeftovers(product.skus),
    },
    partnerHistory,
  })
  const payload: CartAddPayload = {
    ...searched,
    ...pack,
    ...commandsOf(options),
    productIsPackPrice,
    countsFromZero,
    unitPrice,
    isNewProduct: options.isNewProduct,
    isOfSale: options.isOfSale,
    // Of goods that were removed, the line has nowhere else to read the stock.
    ...(options.tradedIn && {
      wasTraded: true,
      inventory: searched.inventory ?? product.inventory,
    }),
    linePricing: mergeCartLinePricingLayers(searched.linePricing, options.linePricing ?? {}),
  }
  const isCopied = options.quantityDenomination === 'base'
  const joins = line && policy.autoMerge && !hasCommand(options)
  return {
    payload:
      scene === 'inventoryCheck'
        ? countOnLine(payload, hint, line)
        : joins
          ? joinLine(payload, { line, hint, isCopied })
          : payload,
    hint,
    attributes: withOwnAttributes(product, attributes),
  }
}

/** Goods that nobody has priced must not be given away unnoticed: their line has no price until one is typed. */
function withKnownPrices(product: CartAddProduct): CartAddProduct {
  const { skus } = product
  return { ...withoutZeroPrices(product), ...(skus && { skus: skus.map(withoutZeroPrices) }) }
}

/** Colours that a product once had are no longer its own: neither their prices nor their stock count. */
function withOneSku(product: CartAddProduct, skuBusinessId: string | undefined): CartAddProduct {
  const { skus = [], skuId } = product
  const sku = skus.find(({ id }) => id === skuBusinessId) ?? skus.find(({ id }) => id === skuId)
  return sku ? { ...product, skuId: sku.id, skus: [sku], inventory: sku.inventory } : product
}

/** Goods without colours: five belts and another are six, whatever its tag says, and a colour alone counts none. */
function maySplit(line: CartItem | undefined, { colorName, sizeName }: SkuHint = {}): boolean {
  const isCountedPlainly = line !== undefined && !isMatrixSkuState(line.skuState)
  return Boolean(colorName && sizeName) && !isCountedPlainly
}

/** Named as the product names them: a tag that says 红 means the 红色 that there is. */
function resolveHint(
  { specMode, skus = [] }: CartAddProduct,
  { tagOcrHint, skuState, skuBusinessId, hintMatchPolicy }: CartAddOptions,
): SkuHint | undefined {
  if (skuState) return undefined
  const sku = specMode === 'multi' ? skus.find(({ id }) => id === skuBusinessId) : undefined
  const hint = namesOf(tagOcrHint) ?? namesOf(sku)
  if (!hint?.colorName || hintMatchPolicy === 'spoken') return hint
  const own = findColorAttributeByName(hint.colorName, getProductColors(skus))
  return own ? { ...hint, colorName: own.name } : hint
}

function namesOf(source: SkuAttributeRow | null | undefined): SkuHint | undefined {
  const { colorName, sizeName } = source ?? {}
  const names = { colorName: colorName ?? undefined, sizeName: sizeName ?? undefined }
  return normalizeSkuRefinementHint(names).hint ?? undefined
}

/** A pack of which a part came back, or that holds more today, is no longer a whole one. */
function keepPieces<Pack extends PackFields>(
  pack: Pack,
  { quantityDenomination, skuState, quantity = 0 }: CartAddOptions,
): Pack {
  const pieces = [quantity, ...allCells(skuState).map((cell) => cell.quantity)]
  return quantityDenomination !== 'base' || isPrintedInPacks(pack, pieces)
    ? pack
    : { ...pack, isPackPrice: false }
}

/** One piece, or one pack, unless it takes a colour and a size to count anything. */
function resolveQuantity(
  { quantity, quantityDenomination, fromBarcode }: CartAddOptions,
  pack: PackFields,
  waitsForCells: boolean,
): number {
  const { isPackPrice, packRatio } = pack
  if (quantity === undefined) {
    return waitsForCells ? 0 : getPackQuantityStepDelta(isPackPrice, packRatio)
  }
  return resolveIncomingCartBaseQuantity({
    quantity,
    denomination: quantityDenomination,
    fromBarcode,
    isPackPrice,
    packRatio,
  })
}

function resolveWantedCells(
  { skuState, quantityDenomination, plannedMatrix }: CartAddOptions,
  { isPackPrice, packRatio }: PackFields,
  specMode: SpecMode,
): SkuState | undefined {
  if (!skuState) return plannedMatrix?.skuState
  const pieces = shouldConvertMatrixScreenQuantitiesToBase({
    quantityDenomination,
    explicitSkuState: skuState,
  })
    ? convertMatrixSkuStateScreenToBase(skuState, isPackPrice, packRatio)
    : skuState
  return isMatrixSkuState(pieces) && specMode === 'single'
    ? { ...pieces, policy: 'optional' }
    : pieces
}

function commandsOf(options: CartAddOptions): Pick<CartAddPayload, CommandField> {
  const { targetItemId, quantityMode, plannedMatrix } = options
  const { unresolvedMatrixFallback, initialQuantityPlan } = options
  return {
    targetItemId,
    quantityMode,
    plannedMatrix,
    unresolvedMatrixFallback,
    initialQuantityPlan,
  }
}

function hasCommand(options: CartAddOptions): boolean {
  return Object.values(commandsOf(options)).some(Boolean)
}

/**
 * A tag that is scanned in an inventory check finds the goods; how many there are is for the user to say. Goods that
 * are found again stay as they were counted: each has one line, or its book stock would count twice.
 */
function countOnLine(
  payload: CartAddPayload,
  hint: SkuHint | undefined,
  line: CartItem | undefined,
): CartAddPayload {
  const { skuState, specMode, inventory = 0 } = payload
  if (line) return { ...payload, quantity: 0 }
  // Nobody counts 0.5833 packs.
  const stocks = [inventory, ...allCells(skuState).map((cell) => cell.inventory)]
  const counted = { ...payload, isPackPrice: isPrintedInPacks(payload, stocks) }
  if (specMode === 'single' || !hint || !skuState) return counted
  const cell = findAllocationByAttributeNames(skuState, hint.colorName, hint.sizeName)
  return { ...counted, quantity: cell?.quantity ?? 0 }
}

/** Colours are looked for among the product's own first: one that was made again would come twice. */
function withOwnAttributes(
  { skus }: CartAddProduct,
  { globalColors, globalSizes }: TenantAttributes,
): TenantAttributes {
  return {
    globalColors: [...getProductColors(skus), ...globalColors],
    globalSizes: [...getProductSizes(skus), ...globalSizes],
  }
}
