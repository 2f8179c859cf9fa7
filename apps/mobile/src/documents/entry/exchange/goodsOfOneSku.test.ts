/*
 * Checks that goods sharing one product or one SKU stay apart when a sale is copied and when it is
 * returned piece by piece. Each case sells two goods through the real cart and bookkeeping
 * services on a test database, loads the sale back into the cart, and then returns the goods in
 * two rounds. Every round books an exchange that the next one has to take into account, so their
 * order matters.
 */
import { allCells, isMatrixSkuState, mapCells } from '@corvane/shared/catalog'
import { matrixOf } from '@corvane/shared/catalog/testMatrix'
import { afterAll, beforeAll, beforeEach, expect, it } from 'vitest'
import { createEventStore } from '../../../bookkeeping/eventStore'
import { createSalesExchangeService } from '../../../bookkeeping/services/salesExchange'
import { createSalesOrderService } from '../../../bookkeeping/services/salesOrder'
import { CUSTOMER, openTestShop, SHOP } from '../../../bookkeeping/testShop'
import { buildPrefillItems } from '../../../cart/prefill'
import type { CartScene } from '../../../cart/scenes'
import { calculateCartStats } from '../../../cart/stats'
import { cartActionsOf } from '../../../cart/ui/stores/cartActions'
import { getCartSceneItems, useCartStore } from '../../../cart/ui/stores/cartStore'
import { setDatabaseInstance } from '../../../database/instance'
import { storeRows } from '../../../database/testDatabase'
import { readLinesLeftToReturn } from '../../../screenData/details/returnsOfSale'
import { loadPrefillItemsToCart } from '../prefill/load'
import { RETURN_SCENE } from './form'
import { applyExchangeHandoff } from './handoff'
import { findOverReturns } from './overReturns'

const { tenantId, shopId } = SHOP
/**
 * What findOverReturns gives when there is nothing to object to.
 */
const NOTHING = { pieces: [], prices: [] }
const STOCK = '51000000-0000-4000-8000-000000000001'
const VEST = '51000000-0000-4000-8000-000000000002'

/**
 * One database serves all cases and keeps their documents, so each case derives its bill numbers
 * from its own labels.
 */
const database = await openTestShop()
const store = createEventStore(database)
const sales = createSalesOrderService(store)
const exchanges = createSalesExchangeService(store)
const context = { database, tenantId, shopId }

beforeAll(async () => {
  // Registers the database for code that looks it up globally instead of receiving it; afterAll
  // takes it away again.
  setDatabaseInstance(database)
  const head = { tenant_id: tenantId, sequence: 1, event_type: 'created', is_latest: true }
  // One id serves as row, event and business id, and below also links each SKU to its product. So
  // STOCK and VEST are enough to address either.
  const plain = (id: string, code: string) => ({ ...head, id, event_id: id, business_id: id, code })
  await storeRows(database, {
    products: [plain(STOCK, '库存'), plain(VEST, 'K2')].map((product) => ({
      ...product,
      status: 'active',
      spec_mode: 'single',
    })),
    product_skus: [plain(STOCK, '库存'), plain(VEST, 'K2')].map(({ code, ...sku }) => ({
      ...sku,
      product_id: sku.id,
      product_business_id: sku.id,
      sku: `${code}__均色__均码`,
    })),
  })
})
afterAll(() => setDatabaseInstance(undefined))
beforeEach(() => {
  useCartStore.getState().leaveShop()
  useCartStore.getState().setShopContext(shopId, tenantId)
})

/**
 * Both tagged goods of a case point to the same STOCK product. Only the tag's code and colour tell
 * them apart, so a match by product alone would merge them.
 */
const tagged = (productCode: string, colorName: string) => ({
  productBusinessId: STOCK,
  options: { tagSale: { productCode, colorName } },
})
/**
 * One piece in each colour. Here the two goods are cells of a single line, not two lines.
 */
const colors = matrixOf({ '红/均码': 1, '蓝/均码': 1 })
const vests = {
  productBusinessId: VEST,
  options: { skuState: { ...colors, policy: 'optional' as const } },
}
/**
 * Names a line by its code and the colours of its cells, such as "T7 红". A line without cells
 * gives the code alone.
 */
const labelsOf = (scene: CartScene) =>
  getCartSceneItems(scene).map(({ productCode, skuState }) =>
    [productCode, ...allCells(skuState).map(({ colorName }) => colorName)].join(' '),
  )

it.each([
  ['sold by their tags', [tagged('T100', ''), tagged('T30', '')], ['T100', 'T30']],
  ['of a tag in two colours', [tagged('T7', '红'), tagged('T7', '蓝')], ['T7 红', 'T7 蓝']],
  ['whose colours only their line has', [vests], ['K2 红', 'K2 蓝']],
])(
  'goods %s are copied and come back each at its own price, and once',
  async (_, added, labels) => {
    const cart = cartActionsOf('sales')
    for (const wish of added) await cart.addProductToCart(wish)
    const prices = [100, 30]
    // Sets 100 and 30 by hand. Lines are priced by position, cells by looking up their label: "K2
    // 蓝" is the second label, so that cell gets 30 although it shares its line with the red one at
    // 100.
    const items = getCartSceneItems('sales').map((line, index) => ({
      ...line,
      unitPrice: prices[index],
      skuState:
        line.skuState &&
        isMatrixSkuState(line.skuState) &&
        mapCells(line.skuState, (cell) => ({
          ...cell,
          entered: prices[labels.indexOf(`${line.productCode} ${cell.colorName}`)],
        })),
    }))
    const document = { ...SHOP, customerId: CUSTOMER.id }
    const billNo = `SO-${labels[0]}`
    // The && chain above yields false for a skuState that is not a matrix; this turns it into
    // undefined before the sale is written.
    const sold = items.map((line) => ({ ...line, skuState: line.skuState || undefined }))
    // A discount of a half: the dearer goods come back at less than the others were sold for.
    const sale = await sales.create({ ...document, billNo, items: sold, discountAmount: 65 })

    cart.clearCart()
    // A copy takes the goods at their prices before the discount, so the total is 100 + 30 = 130
    // and not 65.
    const { items: copied } = await sales.getPrefillData(sale.id)
    await loadPrefillItemsToCart(copied, cart, context, { collapseMultiSkuByProduct: true })
    expect(labelsOf('sales')).toEqual(labels)
    expect(calculateCartStats(getCartSceneItems('sales'), 'sales').totalAmount).toBe(130)

    // The discount takes 65 of 130, so each good is returned at half: 30 becomes 15 and 100
    // becomes 50. The second good goes first, which shows that the remaining one is still
    // recognised.
    for (const [index, price] of [
      [1, 15],
      [0, 50],
    ] as const) {
      const { details } = await sales.getSalesExchangePrefillData(sale.id)
      const lines = details.map(({ id }) => ({ id: String(id) }))
      const left = await readLinesLeftToReturn(database, { tenantId, billNo }, lines)
      // In the first round index is 1 and both lines are left. In the second it is 0 and only the
      // first line remains, as the other has been booked back.
      expect(left.map(({ line }) => line)).toEqual(lines.slice(0, index + 1))
      // Hands over a single line, and the label check below makes sure that its sibling does not
      // come along.
      const returnItems = buildPrefillItems(details.slice(index, index + 1))
      const handoff = { handoffId: '1', source: 'detail', mode: 'replace', returnItems } as const
      await applyExchangeHandoff(handoff, context)
      const inCart = getCartSceneItems(RETURN_SCENE)
      expect(labelsOf(RETURN_SCENE)).toEqual([labels[index]])
      expect(calculateCartStats(inCart, RETURN_SCENE).totalAmount).toBe(price)
      // The same cart is checked twice. Before booking there is nothing against it; afterwards the
      // piece is used up and the message says that 0 can still come back.
      expect(await findOverReturns(database, SHOP, billNo, inCart)).toEqual(NOTHING)
      const exchange = { ...document, billNo: `EX-${labels[index]}`, originalOrderId: sale.id }
      await exchanges.create({ ...exchange, returnItems: inCart, exchangeItems: [] })
      expect(await findOverReturns(database, SHOP, billNo, inCart)).toEqual({
        ...NOTHING,
        pieces: [expect.stringContaining('原单还可退0件')],
      })
    }
  },
)
