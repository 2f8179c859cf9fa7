/** Colours, sizes, packs and codes change while carts, documents and other devices still know the old ones. */

import { generateId } from '@corvane/shared/catalog'
import { DEFAULT_SPEC_AXIS_LABELS, SYSTEM_ROLE_PERMISSIONS } from '@corvane/shared/records'
import { Q } from '@nozbe/watermelondb'
import { afterAll, afterEach, beforeAll, beforeEach, describe, expect, it, vi } from 'vitest'
import {
  openTestDatabase as openServer,
  type TestDatabase,
} from '../../../../server/src/sync/testDatabase'
import { createEventStore } from '../../bookkeeping/eventStore'
import { findOfflineSalesInvalidSkuLines } from '../../bookkeeping/offlineSalesChecks'
import { createPurchaseOrderService } from '../../bookkeeping/services/purchaseOrder'
import { createSalesOrderService } from '../../bookkeeping/services/salesOrder'
import type { CartItem } from '../../cart/line'
import { resolveCartLineUnitPrice } from '../../cart/pricing/amounts'
import { createEmptyPurchaseProductDraft } from '../../cart/purchaseDraft/draft'
import { salesDraftLine } from '../../cart/salesDraft/testDrafts'
import type { CartScene } from '../../cart/scenes'
import {
  applyAddColor,
  applyAddSize,
  applySetItemSpecMode,
  applyUpdateSkuQuantity,
} from '../../cart/spec/matrixEdits'
import { lineOf } from '../../cart/testLines'
import { cartActionsOf } from '../../cart/ui/stores/cartActions'
import { getCartSceneItems, useCartStore } from '../../cart/ui/stores/cartStore'
import { connectCarts } from '../../cart/ui/stores/connectCarts'
import { setDatabaseInstance } from '../../database/instance'
import { recordsOf } from '../../database/models'
import { latest } from '../../database/queries/versionedRows'
import { readLinesToWrite } from '../../documents/entry/frame/linesToWrite'
import { loadPrefillItemsToCart, NO_GAPS } from '../../documents/entry/prefill/load'
import { parkSale, restoreParkedOrder } from '../../documents/entry/sales/parkedOrders'
import { buildProductUpdate, type StoredProductToSave } from '../../products/form/save'
import { readStoredProduct, type StoredProduct } from '../../products/form/storedProduct'
import { masterDataQuery } from '../../screens/settings/masterData'
import { setCachedIsOffline } from '../offline/offlineFlag'
import {
  addWord,
  changeGoods,
  createGoods,
  findProduct,
  findWord,
  type Pieces,
  pickGoods,
  removeWord,
  renameWord,
  shelfOf,
  submit,
  typeGoods,
} from './orders/testGoods'
import { clerkOf } from './orders/testOrders'
import { addCustomer, edit, removeProducts } from './orders/testShelf'
import {
  addFirstRecords,
  type Network,
  openDevice,
  openShop,
  type StockedShop,
  type TestDevice,
} from './testDevices'
import { expectAgreement } from './testOutcome'

vi.mock('../../platform/alert', () => ({ showAlert: vi.fn() }))

let server: TestDatabase
let shop: StockedShop
let a: TestDevice
let b: TestDevice

beforeAll(async () => {
  connectCarts()
  server = await openServer()
})
afterAll(() => server.close())
beforeEach(async () => {
  shop = await openShop(server)
  await addFirstRecords(server, shop, [shop.shopId, generateId()])
  a = await openDevice(server, shop)
  b = await openDevice(server, shop)
  await syncAll()
  setDatabaseInstance(a.database)
  useCartStore.getState().setShopContext(shop.shopId, shop.tenantId)
})
afterEach(() => {
  useCartStore.getState().leaveShop()
  setDatabaseInstance(undefined)
})

async function syncAll(): Promise<void> {
  for (const device of [a, b, a, b]) await device.sync()
}

async function expectShelf(expected: Pieces, code = 'K1'): Promise<void> {
  await syncAll()
  const shelves = [await shelfOf(a.database, code), await shelfOf(b.database, code)]
  expect(shelves).toEqual([expected, expected])
  await expectAgreement(server, a, b)
}

const buy = async ({ database }: TestDevice, pieces: Pieces, code = 'K1') =>
  submit(database, 'purchase', await typeGoods(database, 'purchase', code, pieces))

const pick = ({ database }: TestDevice, scene: CartScene, pieces: Pieces, code = 'K1') =>
  pickGoods(database, scene, code, pieces)

/** On the first device, as the button on the document does. */
async function copySale(billNo: string): Promise<readonly CartItem[]> {
  const { database } = a
  const [sale] = await recordsOf(database, 'sales_orders').query().fetch()
  if (sale?.billNo !== billNo) throw new Error(`${billNo} isn't the only sale`)
  const orders = createSalesOrderService(createEventStore(database))
  const { items } = await orders.getPrefillData(sale.id)
  await loadPrefillItemsToCart(
    items,
    cartActionsOf('sales'),
    { database, ...shop },
    {
      collapseMultiSkuByProduct: true,
    },
  )
  return getCartSceneItems('sales')
}

describe('names that change', () => {
  interface Situation {
    readonly start?: Pieces
    readonly happens: () => Promise<unknown>
    readonly shelf: Pieces
  }

  const TWELVE = Array.from({ length: 12 }, (_, place) => `色${place}`)
  const situations: Readonly<Record<string, Situation>> = {
    '玫红 becomes 枣红, and a new 玫红 is bought': {
      happens: async () => {
        await renameWord(a.database, 'color', '玫红', '枣红')
        await buy(a, { '玫红/L': 3 })
      },
      shelf: { '枣红/L': 5, '玫红/L': 3 },
    },
    'the same, bought on the other device': {
      happens: async () => {
        await renameWord(a.database, 'color', '玫红', '枣红')
        await syncAll()
        await buy(b, { '玫红/L': 3 })
      },
      shelf: { '枣红/L': 5, '玫红/L': 3 },
    },
    'a size, too': {
      happens: async () => {
        await renameWord(a.database, 'size', 'L', '大')
        await syncAll()
        await buy(b, { '玫红/L': 3 })
      },
      shelf: { '玫红/大': 5, '玫红/L': 3 },
    },
    'twelve colours hand their names on without a network, which is more than one push takes': {
      start: Object.fromEntries(TWELVE.map((name, pieces) => [`${name}/L`, pieces])),
      happens: async () => {
        await renameWord(a.database, 'color', '色0', '空')
        for (const name of TWELVE.slice(1)) {
          await renameWord(a.database, 'color', name, `色${Number(name.slice(1)) - 1}`)
        }
        await renameWord(a.database, 'color', '空', '色11')
      },
      shelf: Object.fromEntries(TWELVE.map((name, place) => [`${name}/L`, (place + 1) % 12])),
    },
    'an open cart, 玫红 gets another name here': {
      happens: async () => {
        const line = await pick(a, 'sales', { '玫红/L': 2 })
        await renameWord(a.database, 'color', '玫红', '枣红')
        await submit(a.database, 'sales', line)
      },
      shelf: { '枣红/L': 3 },
    },
    'an open cart, 玫红 gets another name elsewhere, and another colour has the old one': {
      happens: async () => {
        const line = await pick(a, 'sales', { '玫红/L': 2 })
        await renameWord(b.database, 'color', '玫红', '枣红')
        await buy(b, { '玫红/L': 4 })
        await syncAll()
        await submit(a.database, 'sales', line)
      },
      shelf: { '枣红/L': 3, '玫红/L': 4 },
    },
    'an open count': {
      happens: async () => {
        const line = await pick(a, 'inventoryCheck', { '玫红/L': 7 })
        await renameWord(b.database, 'color', '玫红', '枣红')
        await buy(b, { '玫红/L': 4 })
        await syncAll()
        await submit(a.database, 'inventoryCheck', line)
      },
      shelf: { '枣红/L': 7, '玫红/L': 4 },
    },
    'without a network, a cart from before': {
      happens: async () => {
        const line = await pick(a, 'sales', { '玫红/L': 2 })
        await renameWord(b.database, 'color', '玫红', '枣红')
        await buy(b, { '玫红/L': 4 })
        await syncAll()
        setCachedIsOffline(true)
        const invalid = await findOfflineSalesInvalidSkuLines(a.database, shop.tenantId, [line])
        expect(invalid).toEqual([])
        await submit(a.database, 'sales', line).finally(() => setCachedIsOffline(false))
      },
      shelf: { '枣红/L': 3, '玫红/L': 4 },
    },
    'one device buys 玫红/M meaning 枣红, another the new 玫红/M': {
      happens: async () => {
        await renameWord(a.database, 'color', '玫红', '枣红')
        await buy(a, { '玫红/M': 3 })
        const line = await pick(b, 'purchase', { '玫红/L': 1 })
        await submit(b.database, 'purchase', line)
        await buy(b, { '玫红/M': 2 })
      },
      shelf: { '枣红/L': 6, '枣红/M': 2, '玫红/M': 3 },
    },
    'renamed to what another device creates': {
      happens: async () => {
        await renameWord(a.database, 'color', '玫红', '枣红')
        await buy(b, { '枣红/L': 3 })
      },
      shelf: { '枣红/L': 8 },
    },
    'both devices create 绿': {
      happens: async () => {
        await buy(a, { '绿/L': 1 })
        await buy(b, { '绿/L': 2 })
      },
      shelf: { '玫红/L': 5, '绿/L': 3 },
    },
    '绿 is removed, bought without a network, and made again': {
      happens: async () => {
        await addWord(a.database, 'color', '绿')
        await syncAll()
        await removeWord(a.database, 'color', '绿')
        await buy(b, { '绿/L': 2 })
        await syncAll()
        await addWord(a.database, 'color', '绿')
        await buy(a, { '绿/L': 1 })
      },
      shelf: { '玫红/L': 5, '绿/L': 3 },
    },
    '绿 is removed and made again, and meanwhile bought without a network': {
      happens: async () => {
        await addWord(a.database, 'color', '绿')
        await syncAll()
        await removeWord(a.database, 'color', '绿')
        await a.sync()
        await addWord(a.database, 'color', '绿')
        await buy(a, { '绿/L': 1 })
        await a.sync()
        await buy(b, { '绿/L': 2, '绿/M': 3 })
      },
      shelf: { '玫红/L': 5, '绿/L': 3, '绿/M': 3 },
    },
    '绿 is removed after another device has bought it': {
      happens: async () => {
        await addWord(a.database, 'color', '绿')
        await syncAll()
        await buy(b, { '绿/L': 2 })
        await b.sync()
        await removeWord(a.database, 'color', '绿')
      },
      shelf: { '玫红/L': 5, '绿/L': 2 },
    },
  }

  it.each(Object.entries(situations))('%s', async (_, { start, happens, shelf }) => {
    await createGoods(a.database, 'K1', start ?? { '玫红/L': 5 })
    await syncAll()
    await happens()
    await expectShelf(shelf)
  })

  it.each([
    ['renamed', false],
    ['renamed, and another has the old name', true],
  ])('an old sale is copied after its colour was %s', async (_, isTaken) => {
    await createGoods(a.database, 'K1', { '玫红/L': 5 })
    const billNo = await submit(a.database, 'sales', await pick(a, 'sales', { '玫红/L': 1 }))
    await syncAll()
    await renameWord(b.database, 'color', '玫红', '枣红')
    if (isTaken) await buy(b, { '玫红/L': 4 })
    await syncAll()
    await submit(a.database, 'sales', ...(await copySale(billNo)))
    await expectShelf({ '枣红/L': 3, ...(isTaken && { '玫红/L': 4 }) })
  })
})

describe('goods without colours', () => {
  beforeEach(async () => {
    await createGoods(a.database, 'K1', { '/': 10 })
    await syncAll()
  })

  const split = ({ database }: TestDevice) =>
    changeGoods(database, 'K1', { spu: { specMode: 'multi' }, added: { '玫红/M': 0 } })

  it.each<[CartScene, Pieces, Pieces]>([
    ['sales', { '不分色/不分码': 4 }, { '均色/均码': 6, '玫红/M': 0 }],
    ['inventoryCheck', { '玫红/M': 10, '不分色/不分码': 0 }, { '均色/均码': 0, '玫红/M': 10 }],
    ['inventoryTransfer', { '不分色/不分码': 4 }, { '均色/均码': 6, '玫红/M': 0 }],
  ])('that get some later keep theirs for %s', async (scene, pieces, shelf) => {
    await split(a)
    await syncAll()
    await submit(b.database, scene, await pick(b, scene, pieces))
    await expectShelf(shelf)
  })

  it('are sold out of one stock as 玫红/M, also when that sale is copied', async () => {
    const billNo = await submit(
      a.database,
      'sales',
      await typeGoods(a.database, 'sales', 'K1', { '玫红/M': 2 }),
    )
    await syncAll()
    const copied = await copySale(billNo)
    await submit(a.database, 'sales', ...copied)
    await expectShelf({ '均色/均码': 6 })
    const lines = await recordsOf(b.database, 'sales_order_details').query().fetch()
    expect(lines.map(({ colorName, sizeName }) => colorName + sizeName)).toEqual(['玫红M', '玫红M'])
  })
})

it('a count of an incomplete grid makes no SKU', async () => {
  await createGoods(a.database, 'K1', { '红/S': 1, '蓝/M': 2 })
  await syncAll()
  await submit(
    b.database,
    'inventoryCheck',
    await pick(b, 'inventoryCheck', { '红/S': 3, '蓝/M': 2 }),
  )
  await expectShelf({ '红/S': 3, '蓝/M': 2 })
})

it('a product whose code changes below an open cart is sold under its present one', async () => {
  await createGoods(a.database, 'K1', { '红/S': 5 })
  await syncAll()
  const line = await pick(a, 'sales', { '红/S': 1 })
  await changeGoods(b.database, 'K1', { rename: { newCode: 'K2' } })
  await createGoods(b.database, 'K1', { '红/S': 7 })
  await syncAll()
  await submit(a.database, 'sales', line)
  await expectShelf({ '红/S': 4 }, 'K2')
  await expectShelf({ '红/S': 7 })
  const lines = await recordsOf(b.database, 'sales_order_details').query().fetch()
  expect(lines.map(({ productCode, sku }) => [productCode, sku])).toEqual([['K2', 'K2__红__S']])
})

it("a clerk's late sale of renamed goods keeps the name that it was written with", async () => {
  const permissions = SYSTEM_ROLE_PERMISSIONS.salesperson
  const clerk = await openDevice(server, shop, { permissions })
  await createGoods(a.database, 'K1', { '红/S': 5 })
  await a.sync()
  await clerk.sync()
  await submit(clerk.database, 'sales', await pick(clerk, 'sales', { '红/S': 1 }))
  await changeGoods(a.database, 'K1', { rename: { newCode: 'K2' } })
  await a.sync()
  await clerk.sync()
  await expectShelf({ '红/S': 4 }, 'K2')
  await expectAgreement(server, clerk)
  const lines = await recordsOf(clerk.database, 'sales_order_details').query().fetch()
  expect(lines.map(({ productCode, sku }) => [productCode, sku])).toEqual([['K1', 'K1__红__S']])
})

it('a product that was removed and made again is another than the old one, bought elsewhere', async () => {
  const old = await createGoods(a.database, 'K1', { '红/S': 0 })
  await syncAll()
  const line = await pick(b, 'purchase', { '红/S': 2 })
  await removeProducts(a.database, [old], [shop.shopId])
  await createGoods(a.database, 'K1', { '红/S': 7 })
  await a.sync()
  await submit(b.database, 'purchase', line)
  await expectShelf({ '红/S': 7 })
  await expectShelf({ '红/S': 2 }, 'K1-2')
})

it.each([false, true])(
  'a removed product that is counted elsewhere has its colour again, also when that was made anew: %s',
  async (isAnew) => {
    const old = await createGoods(a.database, 'K1', { '绿/S': 0 })
    await syncAll()
    const line = await pick(b, 'inventoryCheck', { '绿/S': 2 })
    await removeProducts(a.database, [old], [shop.shopId])
    await removeWord(a.database, 'color', '绿')
    await a.sync()
    if (isAnew) await addWord(a.database, 'color', '绿')
    await a.sync()
    await submit(b.database, 'inventoryCheck', line)
    await expectShelf({ '绿/S': 2 })
    const greens = await masterDataQuery(b.database, 'color', shop.tenantId).fetch()
    expect(greens.filter(({ name }) => name === '绿')).toHaveLength(1)
  },
)

it.each([
  ['sales', 'product'],
  ['purchase', 'product'],
  ['sales', 'colour'],
  ['purchase', 'colour'],
] as const)(
  'a document is written anew with goods that were removed meanwhile, and they are back: %s, %s',
  async (scene, removed) => {
    const product = await createGoods(a.database, 'K1', { '红/S': 0, '蓝/S': 0 })
    await syncAll()
    const bought = await buy(a, { '红/S': 2 })
    const sold = await submit(a.database, 'sales', await pick(a, 'sales', { '红/S': 2 }))
    await syncAll()
    const [red] = await latest(b.database, 'product_skus', Q.where('sku', Q.like('%红%'))).fetch()
    if (removed === 'product') await removeProducts(b.database, [product], [shop.shopId])
    else await edit(b.database, 'product_skus', red?.id ?? '', { isDeleted: true })
    await syncAll()
    const store = createEventStore(a.database)
    const [orders, billNo] =
      scene === 'sales'
        ? [createSalesOrderService(store), sold]
        : [createPurchaseOrderService(store), bought]
    const table = scene === 'sales' ? 'sales_orders' : 'purchase_orders'
    const [order] = await latest(a.database, table, Q.where('bill_no', billNo)).fetch()
    await orders.cancel({ ...clerkOf(a.database), billNo })
    const { items } = await orders.getPrefillData(order?.id ?? '')
    const context = { ...shop, database: a.database }
    const loaded = await loadPrefillItemsToCart(items, cartActionsOf(scene), context, {
      skipUnavailableLines: true,
      collapseMultiSkuByProduct: true,
      areTraded: true,
    })
    expect(loaded).toEqual(NO_GAPS)
    await submit(a.database, scene, ...getCartSceneItems(scene))
    await expectShelf({ '红/S': 0, '蓝/S': 0 })
  },
)

it('a new colour of a removed product is there with the sale that had to wait for its customer', async () => {
  const product = await createGoods(a.database, 'K1', { '红/S': 0 })
  await syncAll()
  const customer = { name: '李姐', phone: '13911112222' }
  await addCustomer(a.database, customer)
  await removeProducts(a.database, [product], [shop.shopId])
  await addCustomer(b.database, customer)
  await submit(b.database, 'sales', await typeGoods(b.database, 'sales', 'K1', { '绿/S': 1 }))
  // The other device is faster, by a moment.
  const network: Network = async (deliver, url) => {
    if (url.endsWith('push')) await a.sync()
    return deliver()
  }
  await b.sync({ network })
  await expectShelf({ '红/S': 0, '绿/S': -1 })
})

describe('a category that is removed', () => {
  const giveK1 = async ({ database }: TestDevice, name: string) =>
    changeGoods(database, 'K1', {
      spu: { categoryId: (await findWord(database, 'category', name)).id },
    })
  const readCategories = async () => {
    const live = await masterDataQuery(b.database, 'category', shop.tenantId).fetch()
    return live.map(({ name }) => name)
  }

  beforeEach(async () => {
    await createGoods(a.database, 'K1', { '红/S': 0 })
    await addWord(a.database, 'category', '衬衫')
    await syncAll()
  })

  it('stays when another device has given it to a product', async () => {
    await removeWord(a.database, 'category', '衬衫')
    await giveK1(b, '衬衫')
    await syncAll()
    expect(await readCategories()).toContain('衬衫')
  })

  it('is gone when its products have got another one just before', async () => {
    await addWord(a.database, 'category', '裤子')
    await giveK1(a, '衬衫')
    await syncAll()
    await giveK1(a, '裤子')
    await removeWord(a.database, 'category', '衬衫')
    await syncAll()
    expect(await readCategories()).not.toContain('衬衫')
    await expectAgreement(server, a, b)
  })
})

it.each<[CartScene, (ids: { productBusinessId: string; productCode: string }) => CartItem]>([
  ['sales', salesDraftLine],
  [
    'purchase',
    (ids) => {
      const purchaseNewProductDraft = createEmptyPurchaseProductDraft({ ...ids, spuCostPrice: 20 })
      return lineOf({ ...ids, scene: 'purchase', isNewProductDraft: true, purchaseNewProductDraft })
    },
  ],
])(
  'a new product has the colour that was chosen for it on its %s, whatever it is called by now',
  async (scene, draft) => {
    await createGoods(a.database, 'K1', { '玫红/L': 5 })
    const line = draft({ productBusinessId: generateId(), productCode: 'N1' })
    const [color, size] = [
      await findWord(a.database, 'color', '玫红'),
      await findWord(a.database, 'size', 'L'),
    ]
    applySetItemSpecMode(line, 'multi')
    applyAddColor(line, color)
    applyAddSize(line, size)
    applyUpdateSkuQuantity(line, color.id, size.id, 2)
    await syncAll()
    await renameWord(b.database, 'color', '玫红', '枣红')
    await syncAll()
    await submit(a.database, scene, line)
    await expectShelf({ '枣红/L': scene === 'sales' ? -2 : 2 }, 'N1')
  },
)

describe('a product form that is open meanwhile', () => {
  const read = async () => {
    const { database } = a
    const product = await readStoredProduct(database, shop, await findProduct(database, 'K1'))
    if (!product) throw new Error('K1 is gone')
    return product
  }
  const save = async (product: StoredProduct, changes: Partial<StoredProductToSave>) => {
    const { productBusinessId: _, ...update } = buildProductUpdate(product, {
      values: product.values,
      pack: { resolvedIsPackPrice: false, packConversion: HAND, draftPackFields: NO_PACK },
      skus: product.skus,
      pricedKeys: [],
      ...changes,
    })
    await changeGoods(a.database, 'K1', update)
  }
  const HAND = { packUnitName: '手', packRatio: 5 }
  const NO_PACK = {
    isPackPrice: false,
    packRatio: null,
    packUnitName: null,
    productIsPackPrice: false,
  }

  beforeEach(async () => {
    await createGoods(a.database, 'K1', { '玫红/L': 5, '玫红/M': 1 })
    await changeGoods(a.database, 'K1', { packConversion: HAND })
    await syncAll()
  })

  it('adds the colour that was chosen, whatever it is called by now', async () => {
    const product = await read()
    await renameWord(b.database, 'color', '玫红', '枣红')
    await buy(b, { '玫红/L': 3 })
    await syncAll()
    const [sku] = product.skus
    if (!sku) throw new Error('K1 has no SKU')
    const added = { ...sku, skuBusinessId: undefined, sizeId: 'tmp_size_1', sizeName: 'S' }
    await save(product, { skus: [...product.skus, added] })
    await expectShelf({ '枣红/L': 5, '枣红/M': 1, '枣红/S': 0, '玫红/L': 3 })
  })

  it('leaves the pack at the size that it got elsewhere', async () => {
    const product = await read()
    await changeGoods(b.database, 'K1', { packConversion: { ...HAND, packRatio: 6 } })
    await syncAll()
    await save(product, { values: { ...product.values, retailPrice: 99 } })
    await syncAll()
    const packs = await recordsOf(b.database, 'product_unit_conversions').query().fetch()
    expect(packs.map(({ packRatio }) => packRatio)).toEqual([6])
  })
})

it.each([
  ['resized', { packUnitName: '手', packRatio: 6 }],
  ['removed', null],
])(
  'as many pieces leave the shop as the cart showed, though the pack was %s',
  async (_, packConversion) => {
    await createGoods(a.database, 'K1', { '红/S': 50 })
    await changeGoods(a.database, 'K1', { packConversion: { packUnitName: '手', packRatio: 5 } })
    await syncAll()
    const line = { ...(await pick(a, 'sales', { '红/S': 10 })), isPackPrice: true }
    expect(line.packRatio).toBe(5)
    await changeGoods(b.database, 'K1', { packConversion })
    await syncAll()
    await submit(a.database, 'sales', line)
    await expectShelf({ '红/S': 40 })
  },
)

it('SKUs take the cost that the product gets later, but for those that have their own', async () => {
  const { database } = b
  await createGoods(a.database, 'K1', { '红/S': 1, '蓝/S': 1 }, {})
  await syncAll()
  const product = await findProduct(database, 'K1')
  const readCosts = async () => {
    const skus = await latest(
      database,
      'product_skus',
      Q.where('product_business_id', product),
    ).fetch()
    return skus.map(({ sku, costPrice }) => [sku, costPrice]).sort()
  }
  expect(await readCosts()).toEqual([
    ['K1__红__S', null],
    ['K1__蓝__S', null],
  ])
  const [blue] = await latest(database, 'product_skus', Q.where('sku', 'K1__蓝__S')).fetch()
  const skuPriceUpdates = [{ skuBusinessId: blue?.businessId ?? '', costPrice: 9 }]
  await changeGoods(b.database, 'K1', { skuPriceUpdates })
  await syncAll()
  await changeGoods(a.database, 'K1', { spu: { costPrice: 12 } })
  await syncAll()
  expect(await readCosts()).toEqual([
    ['K1__红__S', 12],
    ['K1__蓝__S', 9],
  ])
})

it('a purchase offers what goods cost where their supplier has named no price', async () => {
  await createGoods(a.database, 'K1', { '红/S': 1 })
  const [supplier] = await recordsOf(a.database, 'suppliers').query().fetch()
  await changeGoods(a.database, 'K1', { suppliers: [{ supplierId: supplier?.id ?? '' }] })
  const productBusinessId = await findProduct(a.database, 'K1')
  const options = { supplierId: supplier?.id }
  await cartActionsOf('purchase').addProductToCart({ productBusinessId, options })
  const [line] = getCartSceneItems('purchase')
  expect(line && resolveCartLineUnitPrice(line)).toBe(20)
})

it('goods without colours are sold at two prices on two lines', async () => {
  await createGoods(a.database, 'K1', { '/': 10 })
  const productBusinessId = await findProduct(a.database, 'K1')
  const tagOcrHint = { colorName: '不分色', sizeName: '不分码' }
  for (const unitPrice of [50, 45]) {
    const options = { unitPrice, tagOcrHint }
    await cartActionsOf('sales').addProductToCart({ productBusinessId, options })
  }
  const { sales = [] } = readLinesToWrite(['sales'], DEFAULT_SPEC_AXIS_LABELS) ?? {}
  expect(sales.map(({ unitPrice }) => unitPrice)).toEqual([50, 45])
  await submit(a.database, 'sales', ...sales)
  await expectShelf({ '均色/均码': 8 })
})

describe('what both devices have entered, and a cart holds', () => {
  const clerk = () => ({ ...shop, userId: a.caller.userId, permissions: ['*'] })
  const enter = async ({ database }: TestDevice) => createGoods(database, 'K1', { '绿/L': 5 })

  it('is in an open cart what it has become, also when that gets another name', async () => {
    await enter(b)
    await b.sync()
    await createGoods(a.database, 'K2', { '绿/L': 5 })
    useCartStore.getState().takeLines('sales', [await pick(a, 'sales', { '绿/L': 2 }, 'K2')])
    await syncAll()
    await renameWord(b.database, 'color', '绿', '墨绿')
    await buy(b, { '绿/L': 4 }, 'K2')
    await syncAll()
    await submit(a.database, 'sales', ...getCartSceneItems('sales'))
    await expectShelf({ '墨绿/L': 3, '绿/L': 4 }, 'K2')
  })

  it.each(['before', 'while'])(
    'can be sold from a parked sale, on the other device, too, when that was faster %s the first sent it',
    async (time) => {
      await enter(b)
      if (time === 'before') await b.sync()
      await enter(a)
      useCartStore.getState().takeLines('sales', [await pick(a, 'sales', { '绿/L': 2 })])
      await parkSale(a.database, clerk())
      let isOvertaken = false
      const beOvertaken: Network = async (deliver, url) => {
        if (url.endsWith('push') && !isOvertaken) {
          isOvertaken = true
          await b.sync()
        }
        return deliver()
      }
      await a.sync({ network: beOvertaken })
      await syncAll()
      const parked = await recordsOf(b.database, 'sales_drafts')
        .query(Q.where('is_deleted', false))
        .fetch()
      expect(parked).toHaveLength(1)
      setDatabaseInstance(b.database)
      const id = parked[0]?.id ?? ''
      expect(await restoreParkedOrder(b.database, clerk(), id)).toBeUndefined()
      await submit(b.database, 'sales', ...getCartSceneItems('sales'))
      await expectShelf({ '绿/L': 3 })
    },
  )
})
