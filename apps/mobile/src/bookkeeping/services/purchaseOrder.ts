/** Buys what is in the cart, and lets the catalogue know what it cost. */

import {
  assertPurchaseOrderForPersistence,
  type PurchasePricingConfig,
} from '@corvane/shared/records'
import type { Model } from '@nozbe/watermelondb'
import { hasCartItemImageOverride, toCartItemImageFields } from '../../cart/images'
import type { CartItem } from '../../cart/line'
import { assertCanWriteSyncTable, hasSyncWritePermission } from '../../services/rights/writeOptions'
import type { EventStore } from '../eventStore'
import { purchaseOrderEvents } from '../events'
import { withPresentNames } from '../materialise/presentNames'
import { analyseSubmitLines, prepareGoods } from '../materialise/submitLines'
import type { Entry } from '../moneyRows'
import { newProductsBought, withStoredProductCode } from '../newProducts'
import { readPricesBefore, watchPrices } from '../product/pricesBefore'
import {
  addCostChanges,
  assertSuppliable,
  type CatalogChanges,
  change,
  type PurchasedGoods,
  prepareCatalogChanges,
  prepareSupplierPrices,
} from '../product/purchasePrices'
import { addRetailChanges } from '../product/purchaseRetail'
import { type DatedPurchase, isBoughtSince, readPurchases } from '../product/purchasesOfGoods'
import { readRemovedGoods, readStoredGoods } from '../product/storedGoods'
import { buildPurchaseCreateIntent } from '../purchaseIntent'
import { readVoidedVersion } from '../reopening'
import { type Purchase, preparePurchase } from '../rows/purchase'
import { type CancelDocumentInput, cancelDocument } from './cancelDocument'
import { type PrefillData, readPrefill } from './prefill'
import {
  authorOf,
  type DocumentInput,
  readPartner,
  type WrittenDocument,
  writeDocument,
} from './writeDocument'

/**
 * Leaves out `supplier` and `lines` because the caller can't give them: `buy` reads the supplier
 * by `supplierId` and makes the lines from `items`.
 */
export interface PurchaseOrderInput extends DocumentInput, Omit<Purchase, 'supplier' | 'lines'> {
  readonly supplierId: string
  readonly supplierName?: string | undefined
  readonly items: readonly CartItem[]
  /** As the user has seen it, to be refused if it isn't what the lines come to. */
  readonly finalAmount?: number | undefined
  /** Without it the catalogue keeps its prices. */
  readonly purchasePricingConfig?: PurchasePricingConfig | null | undefined
}

export interface PurchaseOrderService {
  create(input: PurchaseOrderInput): Promise<WrittenDocument>
  cancel(input: CancelDocumentInput): Promise<void>
  getPrefillData(orderId: string): Promise<PrefillData<'purchase_orders'>>
}

/**
 * Holds no state besides the store, so every call reads what it needs from the database again.
 */
export function createPurchaseOrderService(store: EventStore): PurchaseOrderService {
  const { database } = store
  return {
    create: (input) => buy(store, input),
    // The callback given to `cancelDocument` reads the earlier prices only if the user may update
    // products. Otherwise it yields a function that returns an empty list, and the cancellation
    // adds no catalogue rows through it.
    cancel: (input) =>
      cancelDocument(store, purchaseOrderEvents, input, undefined, async (purchase) =>
        mayChangeCatalog(input) ? readPricesBefore(database, purchase) : () => [],
      ),
    getPrefillData: (orderId) =>
      readPrefill(database, 'purchase_orders', 'purchase_order_details', orderId),
  }
}

/**
 * Asks without throwing, since a user without this right may still get through a cancellation;
 * only the catalogue part falls away.
 */
function mayChangeCatalog({ permissions }: Pick<CancelDocumentInput, 'permissions'>): boolean {
  return hasSyncWritePermission(permissions, { table: 'products', operation: 'update' })
}

/**
 * Checks and analyses the cart first, then does the rest inside the callback of `writeDocument`,
 * which supplies the `entry` that the rows are prepared with. The callback returns the rows of the
 * purchase, of the goods and of the catalogue in one list, so a throw in any step leaves
 * `writeDocument` with no list at all.
 */
async function buy(store: EventStore, given: PurchaseOrderInput): Promise<WrittenDocument> {
  const { database } = store
  // Everything below takes `items` from this copy and not from `given`, so the lines, the new
  // products and the pictures are all worked out from the same names.
  const input = { ...given, items: await withPresentNames(database, given.tenantId, given.items) }
  const { tenantId, permissions, items, supplierId, supplierName: name } = input
  assertCanWriteSyncTable(permissions, { table: 'purchase_orders', label: '进货开单' })
  const { writebackEnabled, pricingConfig } = buildPurchaseCreateIntent(input, permissions)
  const submitted = analyseSubmitLines('purchase', items.map(withStoredProductCode))
  // Kept apart from `submitted` and handed to `prepareGoods` as its last argument; a return or an
  // exchange passes no such argument.
  const products = newProductsBought(input)
  return writeDocument(store, input, async (entry) => {
    // This result, not the `originalOrderId` of the input, goes into both the purchase rows and
    // the search for other purchases. That is why it is spread after `...input` further down.
    const originalOrderId = await readVoidedVersion(
      database,
      'purchase_orders',
      input.originalOrderId,
    )
    const supplier = await readPartner(store, 'purchase_orders', tenantId, { id: supplierId, name })
    const goods = await prepareGoods(database, authorOf(input), [submitted], products)
    const lines = goods.linesOf(submitted)
    // Checks the lines as they will be stored, with the supplier name that was read, and not the
    // cart or the name the caller sent. It has to come after `prepareGoods`, which makes those
    // lines.
    assertPurchaseOrderForPersistence({ ...input, supplierName: supplier.name, items: lines })
    const purchased = { tenantId, supplierId, lines, originalOrderId }
    // A pricing config alone isn't enough: with `writebackEnabled` off it becomes null, and
    // `readCatalogChanges` then leaves prices alone and writes just the pictures.
    const pricing = writebackEnabled ? pricingConfig : null
    // Does the catalogue reads now and hands back a function, because the price log needs the id
    // of the purchase, which exists only once `preparePurchase` has run.
    const prepareCatalog = await readCatalogChanges(store, entry, purchased, items, pricing)
    const document = preparePurchase(store, entry, { ...input, originalOrderId, supplier, lines })
    // The first row of `document` must be the purchase itself, as its id is what the catalogue
    // rows and the log refer to.
    return [...document, ...goods.ops, ...prepareCatalog(document[0].id, goods.ops)]
  })
}

/**
 * Works in two steps: the reads and the collecting of changes happen here, the rows are prepared
 * when the returned function is called. With no pricing config and no picked picture it reads
 * nothing and the function gives an empty list.
 */
async function readCatalogChanges(
  { database }: EventStore,
  entry: Entry,
  purchased: PurchasedGoods & Pick<DatedPurchase, 'originalOrderId'>,
  items: readonly CartItem[],
  /** Without it only pictures are written. */
  pricingConfig: PurchasePricingConfig | null,
): Promise<(purchaseId: string, created: readonly Model[]) => readonly Model[]> {
  // Filled in turn by the pictures, the costs and the retail prices, then turned into rows once.
  // Collecting first lets several changes to one product meet under one key.
  const changes: CatalogChanges = { products: new Map(), skus: new Map() }
  addPickedImages(items, changes)
  if (!pricingConfig && changes.products.size === 0) return () => []
  const { tenantId, lines } = purchased
  const ids = lines.map(({ productBusinessId }) => productBusinessId)
  const present = await readStoredGoods(database, tenantId, ids)
  // The way for pictures alone: removed goods aren't read, the supplier isn't checked and no price
  // log is made.
  if (!pricingConfig) return () => prepareCatalogChanges(present, changes)
  // Looks at the present goods by themselves, so it stands before the removed ones are joined to
  // them.
  await assertSuppliable(database, present, purchased)
  const removed = await readRemovedGoods(database, tenantId, ids)
  // They come back with the purchase, and cost what was paid now.
  const stored = {
    products: [...present.products, ...removed.products],
    skus: [...present.skus, ...removed.skus],
    suppliers: [...present.suppliers, ...removed.suppliers],
    skuSuppliers: [...present.skuSuppliers, ...removed.skuSuppliers],
  }
  const { billNo, occurredAt: billDate } = entry
  const purchases = await readPurchases(database, { ...purchased, billNo, billDate }, lines)
  // Costs come just from lines whose SKU has no later purchase, so that a purchase entered late
  // doesn't put an old cost over a newer one. If the second of three lines was bought since,
  // `newest` holds the first and third, while the retail changes and supplier prices still get the
  // whole purchase.
  const newest = lines.filter(({ skuBusinessId }) => !isBoughtSince(purchases.get(skuBusinessId)))
  addCostChanges(stored, newest, changes)
  addRetailChanges(stored, { items, lines, pricingConfig }, changes)
  // Has to be called before `prepareCatalogChanges` runs: WatermelonDB sets new values on a record
  // as soon as an update is prepared, and the old prices could then no longer be read from it.
  const prepareLog = watchPrices(database, stored, entry, pricingConfig)
  return (purchaseId, created) => {
    const ops = [
      ...prepareCatalogChanges(stored, changes),
      ...prepareSupplierPrices(database, stored, purchased, purchases),
    ]
    // The log is given the `created` rows too, but they aren't returned, since `buy` already has
    // them in its list and a row must not go into a batch twice.
    return [...ops, ...prepareLog(purchaseId, [...created, ...ops])]
  }
}

/** Of two lines of one product, the picture of the later one counts. */
function addPickedImages(items: readonly CartItem[], { products }: CatalogChanges): void {
  for (const line of items) {
    const { productBusinessId, isNewProductDraft, draftProductMeta } = line
    // Drafts of new products are passed over, as there is no stored product to change yet; a line
    // without a picture of its own leaves the stored pictures alone.
    if (isNewProductDraft || !hasCartItemImageOverride(toCartItemImageFields(line))) continue
    // Pictures are stored as JSON text, so a list with one entry `a` becomes the string `["a"]`.
    change(products, productBusinessId, { images: JSON.stringify(draftProductMeta?.images) })
  }
}
