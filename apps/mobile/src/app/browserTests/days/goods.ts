/** For browser tests: the two shops of a busy day, as they open in the morning. */

import {
  makeCaller,
  makeCustomer,
  makeMovement,
  makeProduct,
  makeRow,
  makeSku,
  pushOf,
} from '../../../../../server/src/sync/testRows'
import type { Member } from '../signInSteps'
import { type DayBook, openDayBook } from './dayBook'

export interface Goods {
  readonly code: string
  readonly name: string
  /** In cents, as all money of the day. */
  readonly price: number
  readonly cost: number
  readonly barcode?: string
}

export const SHIRT: Goods = { code: 'A100', name: '短袖', price: 3990, cost: 1650 }
export const HOODIE: Goods = { code: 'K1008', name: '卫衣', price: 5990, cost: 2580 }
export const BELT = { code: 'B200', name: '皮带', price: 1550, cost: 630, barcode: '6901234567892' }
export const CUSTOMER = '王芳'
export const SUPPLIER = '华美服饰'
export const BRANCH = '南街店'

const PIECES = 20

export async function openShops({ user, ask }: Member): Promise<DayBook> {
  const { id: userId, tenantId, shopId } = user
  const caller = makeCaller({ userId, tenantId, shopId })
  const book = openDayBook()
  const rows = [SHIRT, HOODIE, BELT].map(({ code, name, price, cost, ...more }) => {
    const prices = { retailPrice: price / 100, costPrice: cost / 100 }
    const fields = { code: `${code}__${name}`, specMode: 'single', ...prices, ...more }
    const product = makeProduct(caller, fields)
    const sku = makeSku(caller, product, prices)
    const opening = { skuBusinessId: sku.businessId, quantity: PIECES, type: 'init' }
    book.enter({ [`${code} here`]: PIECES })
    return {
      product,
      sku,
      movement: makeMovement(caller, '', { ...opening, referenceType: 'product_init' }),
    }
  })
  await ask('POST', 'system/shops', { name: BRANCH })
  await ask('PUT', 'system/hangtag-capture-settings', { enabled: true })
  await ask(
    'POST',
    'sync/push',
    pushOf({
      customers: [makeCustomer(caller, { name: CUSTOMER })],
      suppliers: [makeRow(caller, { name: SUPPLIER })],
      products: rows.map(({ product }) => product),
      product_skus: rows.map(({ sku }) => sku),
      stock_movements: rows.map(({ movement }) => movement),
    }),
  )
  return book
}
