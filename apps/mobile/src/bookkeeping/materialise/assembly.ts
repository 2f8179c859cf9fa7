/** Turns cart lines into the lines of a document, once all their SKUs are known. */

import { type CartItem, deriveVisibleBreakdown } from '../../cart/line'
import type { CartScene } from '../../cart/scenes'
import { createLogger } from '../../log/logger'
import {
  buildSkuMaterializationKey,
  findSkuInRegistry,
  lookupDefaultSku,
  type RegisteredSku,
  type SkuRegistry,
} from '../skuRegistry'
import type { MaterializedItem } from '../submitLine'
import type { MaterializationEntry, MaterializationRequirement } from './requirement'
import {
  requirePricedMaterializedUnitPrice,
  resolveCartItemSubmitUnitPrice,
  resolveMaterializedLineUnitPrice,
} from './unitPrice'

/**
 * Picks the member of the union with this `type`, so that each assembler sees only the fields of
 * its own case.
 */
type Requirement<Type extends MaterializationRequirement['type']> = Extract<
  MaterializationRequirement,
  { readonly type: Type }
>

const log = createLogger('SkuMaterializer')

/** The requirements are those of the lines, in their order. */
export function assembleMaterializedItems(
  lines: readonly CartItem[],
  requirements: readonly MaterializationRequirement[],
  registry: SkuRegistry,
  scene: CartScene,
): readonly MaterializedItem[] {
  // Line and requirement are paired by index alone. Filtering or sorting either list beforehand
  // would give a line the requirement of another. One line may yield several items or none, hence
  // flatMap.
  return lines.flatMap((line, index) => {
    const requirement = requirements[index]
    if (!requirement) throw new Error(`No materialization requirement for line ${line.id}`)
    // A line without a product is logged and left out, and the others go on. It still needs a
    // requirement in its place, because that is checked first.
    if (line.productBusinessId) return assembleLine(line, requirement, registry, scene)
    const { id: itemId, productCode } = line
    log.warn('Skipping item without productBusinessId in assembly', { itemId, productCode })
    return []
  })
}

function assembleLine(
  line: CartItem,
  requirement: MaterializationRequirement,
  registry: SkuRegistry,
  scene: CartScene,
): readonly MaterializedItem[] {
  // The cases cover the whole union, so under strict checks a new requirement type doesn't compile
  // until it is handled here.
  switch (requirement.type) {
    case 'breakdown':
      return assembleBreakdownItems(line, requirement, registry, scene)
    case 'default-breakdown':
      return assembleDefaultBreakdownItems(line, requirement, registry, scene)
    case 'resolved':
      return [assembleResolvedItem(line, requirement, registry, scene)]
    case 'default':
      return [assembleDefaultItem(line, registry, scene)]
  }
}

/**
 * One item for each entry, with the SKU of its own colour and size: entries of 2 in M and 3 in L
 * become two items of 2 and 3.
 */
function assembleBreakdownItems(
  line: CartItem,
  { productBusinessId, entries }: Requirement<'breakdown'>,
  registry: SkuRegistry,
  scene: CartScene,
): readonly MaterializedItem[] {
  return entries.map((entry) => {
    const { colorName, sizeName } = entry
    const key = buildSkuMaterializationKey(productBusinessId, colorName, sizeName)
    const sku = findSkuInRegistry(registry, key, productBusinessId)
    // No default SKU stands in here: the pieces would be booked on goods other than those chosen.
    // The throw ends the assembly of all lines.
    if (!sku) {
      log.error(`SKU not found in registry during assembly: ${key}`)
      throw new Error(`实体化失败：找不到 SKU ${colorName}/${sizeName}`)
    }
    // Passes the catalogue's code as the shown one, so `displaySku` has no effect on these items.
    return entryItem(line, entry, sku, sku.sku, scene)
  })
}

/**
 * The entries share the product's default SKU but keep their own colour, size and quantity.
 * Several items may so have the same `skuBusinessId`, told apart by their names only.
 */
function assembleDefaultBreakdownItems(
  line: CartItem,
  { productBusinessId, entries }: Requirement<'default-breakdown'>,
  registry: SkuRegistry,
  scene: CartScene,
): readonly MaterializedItem[] {
  const sku = lookupDefaultSku(registry, productBusinessId, line.productCode)
  return entries.map((entry) => entryItem(line, entry, sku, shownSku(line, sku), scene))
}

function assembleResolvedItem(
  line: CartItem,
  { skuBusinessId }: Requirement<'resolved'>,
  registry: SkuRegistry,
  scene: CartScene,
): MaterializedItem {
  const sku = registry.get(skuBusinessId)
  if (sku) return wholeLineItem(line, sku, scene)
  const { productCode, productBusinessId } = line
  log.warn('Resolved SKU not found in registry; falling back to default SKU', {
    skuBusinessId,
    productCode,
    productBusinessId,
  })
  // The line keeps its whole quantity and its price rules; only the SKU it is booked on changes.
  return assembleDefaultItem(line, registry, scene)
}

function assembleDefaultItem(
  line: CartItem,
  registry: SkuRegistry,
  scene: CartScene,
): MaterializedItem {
  const sku = lookupDefaultSku(registry, line.productBusinessId, line.productCode)
  return wholeLineItem(line, sku, scene)
}

/**
 * Colour, size and quantity come from the entry, identity and cost from the SKU. The price is
 * looked up for this colour and size, then has to pass the check for the scene.
 */
function entryItem(
  line: CartItem,
  { colorName, sizeName, quantity, inventory }: MaterializationEntry,
  sku: RegisteredSku,
  shown: string,
  scene: CartScene,
): MaterializedItem {
  const price = resolveMaterializedLineUnitPrice(line, colorName, sizeName, scene)
  // A count of 0 is kept: an entry with 0 gives 0 even if the line's snapshot says 12. Only a
  // missing count falls back to the line.
  const bookQuantity = inventory ?? line.bookQuantitySnapshot
  return {
    ...identityOf(line, sku, shown),
    colorName,
    sizeName,
    quantity,
    unitPrice: requirePricedMaterializedUnitPrice(line, price, colorName, sizeName, scene),
    bookQuantitySnapshot: bookQuantity,
    inventory: bookQuantity,
    skuBreakdown: deriveVisibleBreakdown(line),
  }
}

/** The line's whole quantity in one SKU, under the names that this has in the catalogue. */
function wholeLineItem(line: CartItem, sku: RegisteredSku, scene: CartScene): MaterializedItem {
  const { colorName, sizeName } = sku
  // The price is that of the line as a whole; colour and size are only handed to the check below.
  const price = resolveCartItemSubmitUnitPrice(line, scene)
  // `inventory` falls back to the line's own figure, but the snapshot doesn't: a line with
  // inventory 7 and no snapshot gives 7 and leaves `bookQuantitySnapshot` empty.
  return {
    ...identityOf(line, sku, shownSku(line, sku)),
    colorName,
    sizeName,
    quantity: line.quantity,
    unitPrice: requirePricedMaterializedUnitPrice(line, price, colorName, sizeName, scene),
    bookQuantitySnapshot: line.bookQuantitySnapshot,
    inventory: line.bookQuantitySnapshot ?? line.inventory,
  }
}

/**
 * The id is the line's, so items split from one line share it and it can't serve as a unique key.
 * `skuCode` keeps the catalogue's code, whatever `sku` shows.
 */
function identityOf(line: CartItem, sku: RegisteredSku, shown: string) {
  const { id, productCode, customFields, isNewProduct, isPackPrice, packRatio, packUnitName } = line
  return {
    id,
    productBusinessId: sku.productBusinessId,
    skuId: sku.id,
    skuBusinessId: sku.businessId,
    skuCode: sku.sku,
    sku: shown,
    costPrice: sku.costPrice,
    productCode,
    customFields,
    isNewProduct,
    isPackPrice,
    packRatio,
    packUnitName,
  }
}

/** Goods sold from stock are called what their hang tag says. */
function shownSku({ customFields }: CartItem, { sku }: RegisteredSku): string {
  // The tag's text counts only if `inventorySale` is exactly true; without it, or with an empty
  // `displaySku`, the catalogue's code is shown.
  return (customFields?.inventorySale === true && customFields.displaySku) || sku
}
