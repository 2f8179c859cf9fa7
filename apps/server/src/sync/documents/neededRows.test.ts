/*
 * Pushes sales as a clerk whose one right is to create them, and checks which rows get in on the
 * strength of the sale. The first test mixes a new customer, which the sale needs, with opening
 * figures for goods and a customer that were there before. The second sends a whole chain of new
 * goods that must all be accepted.
 */
import { afterAll, beforeAll, expect, it } from 'vitest'
import { openTestDatabase, type TestDatabase } from '../testDatabase'
import {
  makeCaller,
  makeColleague,
  makeCustomer,
  makeFlow,
  makeMovement,
  makeProduct,
  makeRow,
  makeSale,
  makeSku,
  pushOf,
} from '../testRows'

let server: TestDatabase

beforeAll(async () => {
  server = await openTestDatabase()
})
afterAll(() => server.close())

it('a sale opens the door to what it stands on, and to nothing else', async () => {
  const owner = makeCaller()
  const clerk = makeColleague(owner, ['sales.create'])
  const oldCustomer = makeCustomer(owner)
  const oldProduct = makeProduct(owner)
  const oldSku = makeSku(owner, oldProduct)
  // Stored by the owner beforehand, so that for the clerk's push these are old rows that the sale
  // does not bring along.
  const known = { customers: [oldCustomer], products: [oldProduct], product_skus: [oldSku] }
  await server.push(owner, pushOf(known))

  const customer = makeCustomer(clerk, { phone: '13800000002' })
  const sale = makeSale(clerk, { customerId: customer.id })
  // The remark holds the new customer's id although the debt is the old customer's: being linked
  // to something new must not let it in.
  const opening = { referenceType: 'adjustment', referenceNo: 'OPEN', remark: customer.id }
  const debt = makeFlow(clerk, oldCustomer.id, { ...opening, amount: 100 })
  const pieces = makeMovement(clerk, customer.id, {
    type: 'init',
    referenceType: 'product_init',
    skuBusinessId: oldSku.businessId,
    quantity: 9,
  })
  const { conflicts } = await server.push(
    clerk,
    pushOf({
      ...sale,
      customers: [customer],
      partner_ar_flows: [...(sale.partner_ar_flows ?? []), debt],
      stock_movements: [...(sale.stock_movements ?? []), pieces],
    }),
  )
  // The order counts here, and a conflict without a record id would show up as `false` and fail
  // the comparison.
  expect(conflicts.map((conflict) => 'recordId' in conflict && conflict.recordId)).toEqual([
    pieces.id,
    debt.id,
  ])
  // The two refusals don't take the sale down: the old and the new customer are there, and so is
  // the order.
  expect(await server.readTable(owner, 'customers')).toHaveLength(2)
  expect(await server.readTable(owner, 'sales_orders')).toHaveLength(1)
})

it('a sale brings its new goods along, with the category in which theirs lies', async () => {
  const clerk = makeColleague(makeCaller(), ['sales.create'])
  // The product names only the trousers, so their parent is reached one step later: sale, SKU,
  // product, trousers, clothes.
  const clothes = makeRow(clerk, { name: '男装' })
  const trousers = makeRow(clerk, { name: '裤子', parentId: clothes.id })
  const product = makeProduct(clerk, { code: 'B200', categoryId: trousers.id })
  const sku = makeSku(clerk, product)
  const customer = makeCustomer(clerk)
  const sale = makeSale(clerk, {
    customerId: customer.id,
    skuBusinessId: String(sku.businessId),
    productBusinessId: String(product.businessId),
  })
  const things = {
    product_categories: [clothes, trousers],
    products: [product],
    product_skus: [sku],
    customers: [customer],
  }
  const answer = await server.push(clerk, pushOf({ ...things, ...sale }))
  expect(answer).toMatchObject({ conflicts: [], heldIds: {} })
})
