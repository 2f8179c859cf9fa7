/** For tests: what shops do with products, colours and sizes, by the functions that the screens call. */

import { allCells, generateId } from '@corvane/shared/catalog'
import { type Database, Q } from '@nozbe/watermelondb'
import { createEventStore } from '../../../bookkeeping/eventStore'
import {
  createProductEditCommandService,
  type ProductCommand,
} from '../../../bookkeeping/product/commands'
import type { ProductUpdate } from '../../../bookkeeping/product/update'
import { createInventoryService } from '../../../bookkeeping/services/inventory'
import { createPurchaseOrderService } from '../../../bookkeeping/services/purchaseOrder'
import { createPurchaseReturnService } from '../../../bookkeeping/services/purchaseReturn'
import { createSalesExchangeService } from '../../../bookkeeping/services/salesExchange'
import { createSalesOrderService } from '../../../bookkeeping/services/salesOrder'
import { addExistingProductToItems } from '../../../cart/adding/addProduct'
import { buildCartAddRequest } from '../../../cart/adding/request'
import type { CartItem } from '../../../cart/line'
import type { CartScene } from '../../../cart/scenes'
import { applyAddColor, applyAddSize, applyUpdateSkuQuantity } from '../../../cart/spec/matrixEdits'
import { generateTempId } from '../../../cart/tempIds'
import { writeLineDealPrice } from '../../../cart/ui/stores/linePrices'
import { SCENE_DOCUMENTS } from '../../../cart/ui/stores/writtenCarts'
import { recordsOf } from '../../../database/models'
import { fetchSkuQuantitiesFromMovements } from '../../../database/projections/stockFromMovements'
import { latest } from '../../../database/queries/versionedRows'
import { prepareCartItemsForSubmit } from '../../../documents/entry/submit/cartChecks'
import { ProductSearchService } from '../../../queries/search/ProductSearchService'
import {
  addMasterData,
  masterDataQuery,
  removeMasterData,
  renameMasterData,
} from '../../../screens/settings/masterData'
import { generateOrderBillNo } from './billNumber'
import { clerkOf } from './testOrders'
import { servicesOf } from './testShelf'

/** Pieces, by colour and size: { '红/M': 2 }. Goods without colours have theirs under '/'. */
export type Pieces = Readonly<Record<string, number>>

type Word = 'color' | 'size' | 'category'

/** Answers its business id. */
export async function createGoods(
  database: Database,
  code: string,
  opening: Pieces,
  prices: { readonly costPrice?: number; readonly retailPrice?: number } = { costPrice: 20 },
): Promise<string> {
  const businessId = generateId()
  // The key '/' decides: { '/': 5 } makes a product of mode 'single', { '红/M': 2 } one of mode
  // 'multi'.
  const specMode = '/' in opening ? 'single' : 'multi'
  // Prices that a caller passes replace the default as a whole: { retailPrice: 80 } leaves the
  // product without the cost price of 20.
  const spu = { businessId, code, specMode, ...prices } as const
  const skus = skusOf(opening)
  await execute(database, { type: 'CREATE_PRODUCT', payload: { spu, skus } })
  return businessId
}

/**
 * The product is found by its present code, so a change of the code itself still starts from the
 * old one.
 */
export async function changeGoods(
  database: Database,
  code: string,
  {
    added = {},
    ...changes
  }: Omit<ProductUpdate, 'productBusinessId'> & { readonly added?: Pieces },
): Promise<void> {
  const productBusinessId = await findProduct(database, code)
  // With nothing added, skuUpserts is an empty list. The changes are spread last, so skuUpserts
  // given there take the place of those made from the pieces.
  const payload = { productBusinessId, skuUpserts: skusOf(added), ...changes }
  await execute(database, { type: 'UPDATE_PRODUCT', payload })
}

function skusOf(pieces: Pieces) {
  return Object.entries(pieces).map(([cell, initialQty]) => {
    // '红/M' gives 红 and M, while '/' gives two empty names.
    const [colorName, sizeName] = cell.split('/')
    return { colorName, sizeName, initialQty }
  })
}

async function execute(
  database: Database,
  command: {
    /**
     * Takes the context off each command separately, so that a type stays tied to its own payload.
     * Omit on the whole union would keep just the keys that the commands share and lose that tie.
     */
    [Type in ProductCommand['type']]: Omit<Extract<ProductCommand, { type: Type }>, 'context'>
  }[ProductCommand['type']],
): Promise<void> {
  // The clerk's operatedBy is what the command calls userId; the remaining fields go over as they
  // are.
  const { operatedBy: userId, ...clerk } = clerkOf(database)
  const service = createProductEditCommandService(servicesOf(database))
  const answer = await service.execute({ ...command, context: { ...clerk, userId } })
  // The service reports a refusal in its answer. Thrown here, it stops the test at the command
  // that failed.
  if (!answer.success) throw new Error(answer.error.message)
}

export async function renameWord(
  database: Database,
  type: Word,
  from: string,
  to: string,
): Promise<void> {
  await renameMasterData(
    database,
    contextOf(database),
    type,
    await findWord(database, type, from),
    to,
  )
}

export async function removeWord(database: Database, type: Word, name: string): Promise<void> {
  await removeMasterData(database, contextOf(database), type, await findWord(database, type, name))
}

export async function addWord(database: Database, type: Word, name: string): Promise<void> {
  await addMasterData(database, contextOf(database), type, name)
}

export async function findWord(database: Database, type: Word, name: string) {
  // A name that isn't in the list comes back with a temporary id and not with an error.
  return { id: await findOrMakeUp(database, type, name), name }
}

function contextOf(database: Database) {
  const { operatedBy: userId, ...clerk } = clerkOf(database)
  return { ...clerk, userId }
}

/** A line as the cart has it after a tap on the product, with so many pieces of its colours and sizes. */
export async function pickGoods(
  database: Database,
  scene: CartScene,
  code: string,
  pieces: Pieces,
): Promise<CartItem> {
  const { tenantId, shopId } = clerkOf(database)
  const search = new ProductSearchService(database, tenantId)
  const [product] = await search.searchByBusinessIds([await findProduct(database, code)], shopId)
  if (!product) throw new Error(`${code} can't be found`)
  // No colours or sizes are offered from outside, so the line starts with what the product itself
  // brings.
  const attributes = { globalColors: [], globalSizes: [] }
  const request = { scene, lines: [], product, options: {}, attributes }
  const { payload } = buildCartAddRequest(request)
  // Starts from an empty cart, so the first item is the line for this product.
  const { items } = addExistingProductToItems([], scene, payload, attributes)
  const [picked] = items
  if (!picked) throw new Error(`${code} doesn't come into the cart`)
  // A shallow copy: the quantity set below doesn't reach the picked item, but nested objects such
  // as skuState are still shared with it.
  const line = { ...picked }
  for (const [cell, quantity] of Object.entries(pieces)) {
    // Goods without colours carry their pieces on the line itself. If the line has a cell with
    // empty names too, that cell gets the same quantity below; if it has none, '/' is no error,
    // unlike any other cell that can't be found.
    if (cell === '/') line.quantity = quantity
    const wanted = allCells(line.skuState).find(
      ({ colorName, sizeName }) => `${colorName}/${sizeName}` === cell,
    )
    if (wanted) applyUpdateSkuQuantity(line, wanted.colorId, wanted.sizeId, quantity)
    else if (cell !== '/') throw new Error(`The cart shows no ${cell} of ${code}`)
  }
  // Fixed at 50 whatever the product's own prices are, so a test can reckon with one deal price.
  writeLineDealPrice(line, 50)
  return line
}

/** The same with colours and sizes that were typed: from the shop's list, or made up. */
export async function typeGoods(
  database: Database,
  scene: CartScene,
  code: string,
  pieces: Pieces,
): Promise<CartItem> {
  // Picked without pieces, because pickGoods throws for a cell that the product doesn't have, and
  // such cells are the point here.
  const line = await pickGoods(database, scene, code, {})
  for (const [cell, quantity] of Object.entries(pieces)) {
    const [colorName = '', sizeName = ''] = cell.split('/')
    // Read again in each round, since the round before may have added a colour or a size. With 红/M
    // and then 红/L, the second round should find 红 on the line and not add it twice.
    const cells = allCells(line.skuState)
    const color = cells.find((one) => one.colorName === colorName)?.colorId
    const size = cells.find((one) => one.sizeName === sizeName)?.sizeId
    // The line's own id goes first, then that of the shop's list, and last a made-up one.
    const colorId = color ?? (await findOrMakeUp(database, 'color', colorName))
    const sizeId = size ?? (await findOrMakeUp(database, 'size', sizeName))
    if (!color) applyAddColor(line, { id: colorId, name: colorName })
    if (!size) applyAddSize(line, { id: sizeId, name: sizeName })
    // Comes after the colour and the size were added, because the quantity is addressed by their
    // two ids.
    applyUpdateSkuQuantity(line, colorId, sizeId, quantity)
  }
  writeLineDealPrice(line, 50)
  return line
}

async function findOrMakeUp(database: Database, type: Word, name: string): Promise<string> {
  const words = await masterDataQuery(database, type, clerkOf(database).tenantId).fetch()
  // The name must match exactly. The temporary id isn't stored here, so a second call for an
  // unknown name makes another one.
  return words.find((word) => word.name === name)?.id ?? generateTempId()
}

/** Writes the document of the scene, with the partner that was entered last, and answers its number. */
export async function submit(
  database: Database,
  scene: CartScene,
  ...lines: readonly CartItem[]
): Promise<string> {
  // The same check that a cart passes before it is submitted; the services below get the items
  // that it prepared and not the lines as given.
  const prepared = prepareCartItemsForSubmit(lines, scene)
  if (!prepared.ok) throw new Error('A line has no quantity')
  const { items } = prepared
  const store = createEventStore(database)
  // Made before the document is written, so it can be answered without reading anything back.
  const billNo = generateOrderBillNo(SCENE_DOCUMENTS[scene])
  const input = { ...clerkOf(database), billNo, items }
  // Asked for inside the branches that need a partner. Takes the last row that the query gives, or
  // an empty id when the table has none.
  const partner = async (table: 'customers' | 'suppliers') => {
    const partners = await recordsOf(database, table).query().fetch()
    return partners.at(-1)?.id ?? ''
  }
  switch (scene) {
    case 'sales':
      await createSalesOrderService(store).create({
        ...input,
        customerId: await partner('customers'),
      })
      break
    case 'purchase':
      await createPurchaseOrderService(store).create({
        ...input,
        purchasePricingConfig: { markupRatePercent: 50, tailDigit: null },
        supplierId: await partner('suppliers'),
      })
      break
    case 'purchaseReturn':
      await createPurchaseReturnService(store).createPurchaseReturn({
        ...input,
        supplierId: await partner('suppliers'),
      })
      break
    // An inventory check has no partner and no second shop, so the common input is enough.
    case 'inventoryCheck':
      await createInventoryService(store).createInventoryCheck(input)
      break
    case 'inventoryTransfer':
      await createInventoryService(store).createInventoryTransfer({
        ...input,
        targetShopId: await otherShop(database),
      })
      break
    case 'salesExchangeReturn':
      await createSalesExchangeService(store).create({
        ...input,
        customerId: await partner('customers'),
        returnItems: items,
        exchangeItems: [],
      })
      break
    default:
      // Without this, a scene that has no branch would answer a number under which nothing was
      // written.
      throw new Error(`No test writes ${scene}`)
  }
  return billNo
}

async function otherShop(database: Database): Promise<string> {
  const shops = await recordsOf(database, 'shops').query().fetch()
  // The first shop that isn't the clerk's own, or an empty id when there is no other.
  return shops.find(({ id }) => id !== clerkOf(database).shopId)?.id ?? ''
}

/** The pieces of every SKU that the product has on this device, under the present names. */
export async function shelfOf(database: Database, code: string): Promise<Pieces> {
  const { tenantId, shopId } = clerkOf(database)
  const productId = await findProduct(database, code)
  const skus = await latest(
    database,
    'product_skus',
    Q.where('product_business_id', productId),
  ).fetch()
  // Counted from the stock movements of the clerk's shop, so goods in another shop don't show up
  // here.
  const stock = await fetchSkuQuantitiesFromMovements(
    database,
    tenantId,
    shopId,
    skus.map(({ businessId }) => businessId),
  )
  // Colours and sizes share one map by id. A deleted one stays in it with its name in brackets, so
  // a test sees '(红)/M' when a SKU still points to a removed colour.
  const names = new Map(
    [
      ...(await recordsOf(database, 'colors').query().fetch()),
      ...(await recordsOf(database, 'sizes').query().fetch()),
    ].map(({ id, name, isDeleted }) => [id, isDeleted ? `(${name})` : name]),
  )
  // A missing or unknown id becomes '?'. A SKU with neither colour nor size therefore reads '?/?'
  // and not '/' as in the pieces that went in.
  const nameOf = (id: string | null) => names.get(id ?? '') ?? '?'
  // A SKU without an entry in the stock counts as 0 and is still listed. Two SKUs that end up
  // under one name share a key, and the later one in the sorted order stays.
  return Object.fromEntries(
    skus
      .map(
        ({ businessId, colorId, sizeId }) =>
          [`${nameOf(colorId)}/${nameOf(sizeId)}`, stock[businessId] ?? 0] as const,
      )
      .sort(([one], [other]) => one.localeCompare(other)),
  )
}

export async function findProduct(database: Database, code: string): Promise<string> {
  // Looks among the latest versions, so a product goes by the code it has now. If several share
  // the code, the first is taken.
  const [product] = await latest(database, 'products', Q.where('code', code)).fetch()
  if (!product) throw new Error(`${code} isn't there`)
  return product.businessId
}
