/** A clothes shop that has traded for three months, to look around in. */

import { randomInt } from 'node:crypto'
import type { Database, Sql } from '../database/database'
import { type Asset, createAsset, keyOf, storePicture } from '../media/assets'
import { type Books, createBooks } from './books'
import { openBusiness, type Product } from './business'
import { firstDayBefore, openingTime, planArrivals, trade } from './diary'
import { meetPartners } from './partners'
import { drawPictures } from './pictures'
import {
  addProduct,
  type CatalogueIds,
  nameGoods,
  type PlannedProduct,
  planProducts,
} from './products'
import { createRandom, type Random } from './random'
import { type OpenedShops, openShops } from './staff'

/** Those that were there when the shop began to keep books; the others came with later deliveries. */
const FIRST_PRODUCTS = 210

export interface DemoShop {
  readonly tenantId: string
  /** Of everybody who works there. */
  readonly password: string
}

/**
 * Draws the pictures first, writes all rows in one transaction and stores the files last. Drawing
 * needs no database, so the transaction doesn't stay open for it, and a failure inside it leaves
 * no rows and no files behind.
 */
export async function createDemoShop(
  database: Database,
  mediaFolder: string,
  now = Date.now(),
): Promise<DemoShop> {
  // A fixed start, and one generator for planning and trading alike. An extra draw anywhere shifts
  // everything drawn after it.
  const random = createRandom(1)
  const drawn = await drawPictures(planProducts(random))
  // Eight digits, from 10000000 to 99999999. They come from the crypto module and not from the
  // fixed generator, so each demo shop gets its own password.
  const password = `shop${randomInt(1e7, 1e8)}`
  const { tenantId, products } = await database.transaction(async (sql) => {
    const shops = await openShops(sql, password)
    const ids = await nameGoods(sql, shops.tenantId)
    const products = await announcePictures(sql, shops.tenantId, drawn)
    // The books gather three months of rows in memory. That lets keepBooks run without waiting for
    // the database, and store writes them once trading is over.
    const books = createBooks()
    keepBooks(books, { random, shops, ids, products, now })
    await books.store(sql, shops.tenantId)
    return { tenantId: shops.tenantId, products }
  })
  // Runs after the commit, because it goes through the database and not through the transaction,
  // whose asset rows must be visible by then.
  await Promise.all(
    products.map(({ asset, bytes }) => storePicture(database, mediaFolder, asset, bytes)),
  )
  return { tenantId, password }
}

/**
 * A plan grows step by step: the drawing adds its bytes, and announcing adds the asset that refers
 * to them.
 */
interface DrawnProduct extends PlannedProduct {
  readonly bytes: Buffer
}

interface PicturedProduct extends DrawnProduct {
  readonly asset: Asset
}

/** One after the other: a transaction takes one statement at a time. */
async function announcePictures(
  sql: Sql,
  tenantId: string,
  drawn: readonly DrawnProduct[],
): Promise<readonly PicturedProduct[]> {
  const announced: PicturedProduct[] = []
  for (const product of drawn) {
    const picture = { scope: 'product', mimeType: 'image/jpeg' } as const
    const sizeBytes = product.bytes.length
    // Creates the asset record with the true size of the file, while the bytes travel on beside it
    // until they are stored.
    const asset = await createAsset(sql, { tenantId, ...picture, sizeBytes })
    announced.push({ ...product, asset })
  }
  return announced
}

interface Beginning {
  readonly random: Random
  readonly shops: OpenedShops
  readonly ids: CatalogueIds
  readonly products: readonly PicturedProduct[]
  readonly now: number
}

/**
 * Fills the books in the order in which things depend on each other: partners, then products with
 * their suppliers, then the trade that needs both.
 */
function keepBooks(books: Books, { random, shops, ids, products, now }: Beginning): void {
  const userId = shops.ownerId
  const period = { firstDay: firstDayBefore(now), now }
  const openedAt = openingTime(period.firstDay)
  const { customers, suppliers, rows } = meetPartners(random, openedAt, userId)
  const business = openBusiness({ ...shops, customers, suppliers }, random, books)
  business.record(rows)

  // Each delivery gets a list of its own, empty for now. The loop below fills it, and trade hands
  // it to the stockroom when the day comes.
  const arrivals = planArrivals(suppliers, period).map((arrival) => {
    const brought: Product[] = []
    return { ...arrival, brought }
  })
  // This is the business's own product list, not a copy, so whatever is pushed here belongs to the
  // range from the first morning.
  const opening = { at: openedAt, brought: business.products }
  for (const [place, plan] of products.entries()) {
    // Later products are dealt out to the deliveries in turn: with 20 deliveries, place 215 goes
    // to number 15. Without any delivery the lookup finds nothing, and the product joins the
    // opening range.
    const arrival = place < FIRST_PRODUCTS ? undefined : arrivals[place % arrivals.length]
    // A delivered product has the supplier who brings it; only the first products draw one at
    // random.
    const supplier = arrival?.supplier ?? random.pick(suppliers)
    const { at, brought } = arrival ?? opening
    const origin = { supplierId: supplier.id, userId, createdAt: at }
    const { goods, rows } = addProduct({ plan, images: referTo(plan.asset), ...origin }, ids)
    business.record(rows)
    brought.push({ goods, supplier })
  }
  // Has to come last, since all lists of brought goods must be full before the first delivery is
  // received.
  trade(business, { ...period, arrivals })
}

/**
 * The images field holds JSON text: a list with a single entry that names the asset and the keys
 * of its two sizes.
 */
function referTo(asset: Asset): string {
  const originalKey = keyOf(asset, 'original')
  const thumbnailKey = keyOf(asset, 'thumbnail')
  return JSON.stringify([{ assetId: asset.id, originalKey, thumbnailKey }])
}
