/** The three hundred products: first as they are planned, then as rows of the catalogue. */

import {
  composeSkuCode,
  composeSpuCode,
  DEFAULT_SKU_IDENTIFIERS,
  generateId,
} from '@corvane/shared/catalog'
import { deriveProductNamePinyin } from '@corvane/shared/recognition'
import { insertRows } from '../accounts/sharedRows'
import type { Sql } from '../database/database'
import type { Goods } from '../documents/lines'
import type { Row, Rows } from '../documents/rows'
import { COLORS, type Color, LOOKS, PRINTED_FABRICS, STYLES, type Style } from './assortment'
import type { PictureOrder } from './pictures'
import type { Random } from './random'
import { type IdOf, readIds } from './storedIds'

export interface PlannedProduct {
  readonly code: string
  readonly style: Style
  readonly colors: readonly Color[]
  readonly sizes: readonly string[]
  readonly cost: number
  readonly price: number
  readonly picture: PictureOrder
}

/** In the order in which the shop took them in. */
export function planProducts(random: Random): readonly PlannedProduct[] {
  const styles = STYLES.flatMap((style) => Array.from({ length: style.count }, () => style))
  // Picking as many as there are is a shuffle. The numbers are given after it, from 26001 on, so
  // they follow the order of arrival and not that of the styles.
  return random
    .pickSome(styles, styles.length)
    .map((style, place) => planProduct(random, style, String(26001 + place)))
}

function planProduct(random: Random, style: Style, styleNumber: string): PlannedProduct {
  // Each draw moves the chance on for all that follow, so adding, removing or reordering draws
  // here gives a different assortment for the same seed.
  const fabric = random.pick(style.fabrics)
  const colors = random.pickSome(COLORS, random.between(2, 4))
  const firstSize = random.between(0, 1)
  const cost = random.between(...style.cost)
  // The sizes are a run that begins at the first or second size, and slice ends it early when the
  // list is short: from the second of four sizes, three remain at most. The price is 2 to 2.5
  // times the cost: a cost of 60 and a draw of 0.5 want 135, and pricedAt makes that 139.
  return {
    code: composeSpuCode(styleNumber, random.pick(LOOKS) + fabric + random.pick(style.names)),
    style,
    colors: style.sizes.length > 0 ? colors : [],
    sizes: style.sizes.slice(firstSize, firstSize + random.between(3, 5)),
    cost,
    price: pricedAt(cost * (2 + random.next() / 2)),
    picture: {
      garment: style.garment,
      hexCodes: colors.map(({ hexCode }) => hexCode),
      pattern: PRINTED_FABRICS[fabric] ?? 'plain',
    },
  }
}

/** 129 sells better than 130. */
function pricedAt(wanted: number): number {
  // Below 20 there is just rounding, so 8.4 becomes 8. From 20 on it goes to the nearest ten and
  // one below: 126 gives 129, and 20 gives 19.
  return wanted < 20 ? Math.round(wanted) : Math.round(wanted / 10) * 10 - 1
}

export interface CatalogueIds {
  readonly category: IdOf
  readonly color: IdOf
  readonly size: IdOf
}

/** The names by which products are sorted and told apart. */
export async function nameGoods(sql: Sql, tenantId: string): Promise<CatalogueIds> {
  const sizes = new Set(STYLES.flatMap((style) => style.sizes))
  await insertRows(sql, tenantId, 'sizes', inOrder([...sizes].map((name) => ({ name }))))
  const categories = STYLES.map(({ category }) => ({ name: category }))
  await insertRows(sql, tenantId, 'product_categories', inOrder(categories))
  const colors = COLORS.map(({ name, hexCode }) => ({ name, hex_code: hexCode }))
  await insertRows(sql, tenantId, 'colors', inOrder(colors))
  // Read after the inserts, so that the new names are found. The default colour and size, which
  // addProduct asks for when a style has no sizes, must be found here too.
  return {
    category: await readIds(sql, tenantId, 'product_categories', 'name'),
    color: await readIds(sql, tenantId, 'colors', 'name'),
    size: await readIds(sql, tenantId, 'sizes', 'name'),
  }
}

/** After the names that every business has. */
function inOrder<Named extends object>(rows: readonly Named[]) {
  return rows.map((row, place) => ({ ...row, sort_order: place + 10 }))
}

export interface NewProduct {
  readonly plan: PlannedProduct
  readonly supplierId: string
  readonly userId: string
  readonly createdAt: number
  /** The stored picture, as the product refers to it. */
  readonly images: string
}

/** One product with its SKUs and its supplier's price. */
export function addProduct(
  { plan, supplierId, userId, createdAt, images }: NewProduct,
  ids: CatalogueIds,
): { readonly goods: readonly Goods[]; readonly rows: Rows } {
  const { code, style, cost, price } = plan
  // A SKU row refers to its product by both ids; the supplier's row and the pack conversion know
  // just the business id.
  const productId = generateId()
  const productBusinessId = generateId()
  const isPackPrice = style.pack !== undefined
  // Spread into the product and into each SKU, so no colour or size has a price of its own.
  const prices = { costPrice: cost, retailPrice: price, isPackPrice }
  const product: Row<'products'> = {
    id: productId,
    businessId: productBusinessId,
    code,
    ...firstVersion(createdAt),
    pinyin: deriveProductNamePinyin(code) ?? '',
    categoryId: ids.category(style.category),
    ...prices,
    images,
    status: 'active',
    specMode: style.sizes.length > 0 ? 'multi' : 'single',
    createdBy: userId,
  }
  // The ids of the SKUs are made here, and the rows below take them over. Documents written with
  // these goods thus point at the stored SKUs.
  const goods = listGoods(plan, productBusinessId)
  const skus = goods.map(
    ({ skuBusinessId, sku, colorName, sizeName }): Row<'product_skus'> => ({
      id: generateId(),
      productId,
      businessId: skuBusinessId,
      productBusinessId,
      sku,
      ...firstVersion(createdAt),
      colorId: ids.color(colorName),
      sizeId: ids.size(sizeName),
      ...prices,
    }),
  )
  const supplied: Row<'product_suppliers'> = {
    id: generateId(),
    businessId: generateId(),
    productBusinessId,
    supplierId,
    ...firstVersion(createdAt),
    supplierPrice: cost,
    isPackPrice,
    ...style.pack,
    isDefault: true,
  }
  const conversions = style.pack
    ? [{ id: generateId(), createdAt, productBusinessId, ...style.pack }]
    : []
  return {
    goods,
    rows: {
      products: [product],
      product_skus: skus,
      product_suppliers: [supplied],
      product_unit_conversions: conversions,
    },
  }
}

function listGoods(
  { code, style, colors, sizes, cost, price }: PlannedProduct,
  productBusinessId: string,
): readonly Goods[] {
  // Three colours in four sizes make twelve variants, colour by colour. With no colours or no
  // sizes the list is empty.
  const variants = colors.flatMap(({ name }) => sizes.map((sizeName) => [name, sizeName] as const))
  // UNSPLIT then stands in, so a product has at least one SKU to sell and to count.
  return (variants.length > 0 ? variants : [UNSPLIT]).map(([colorName, sizeName]) => ({
    skuBusinessId: generateId(),
    productBusinessId,
    productCode: code,
    sku: composeSkuCode(code, colorName, sizeName),
    colorName,
    sizeName,
    isPackPrice: style.pack !== undefined,
    ...style.pack,
    cost,
    price,
  }))
}

const UNSPLIT = [DEFAULT_SKU_IDENTIFIERS.COLOR_NAME, DEFAULT_SKU_IDENTIFIERS.SIZE_NAME] as const

/**
 * Called anew for each row, because each call makes a new eventId; sharing one result would give
 * several rows the same event.
 */
function firstVersion(createdAt: number) {
  return { createdAt, sequence: 1, eventType: 'created', isLatest: true, eventId: generateId() }
}
