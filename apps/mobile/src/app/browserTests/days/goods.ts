/** For browser tests: the two shops of a busy day, as they open in the morning. */

import type { Member } from '../signInSteps'
import { addSupplier, stock } from '../stockOnServer'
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

export const ALL_GOODS = [SHIRT, HOODIE, BELT]

const PIECES = 20

export async function openShops(owner: Member): Promise<DayBook> {
  const book = openDayBook()
  const products = ALL_GOODS.map(({ code, name, price, cost, ...more }) => {
    book.enter({ [`${code} here`]: PIECES })
    const prices = { retailPrice: price / 100, costPrice: cost / 100 }
    return { code: `${code}__${name}`, pieces: PIECES, ...prices, ...more }
  })
  await stock(owner, ...products)
  await addSupplier(owner, SUPPLIER)
  await owner.ask('POST', 'system/shops', { name: BRANCH })
  await owner.ask('PUT', 'system/hangtag-capture-settings', { enabled: true })
  return book
}
