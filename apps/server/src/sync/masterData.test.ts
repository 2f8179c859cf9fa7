/*
 * Pushes products, customers and other master data to a test database as several devices and
 * callers would, and checks both the answer and what is stored afterwards. One database serves all
 * tests, while each test begins with an owner of its own. Most tests first push a row that
 * everybody knows and then a second push that edits, repeats, deletes or rivals it. Lists of
 * conflicts and rows are compared by length and order, so an expected list also says that there is
 * nothing else in it.
 */
import { generateId } from '@corvane/shared/catalog'
import type { SyncPushRequest, SyncRecord, SyncTableName } from '@corvane/shared/sync'
import { afterAll, beforeAll, beforeEach, describe, expect, it } from 'vitest'
import type { Caller } from '../accounts/caller'
import { openTestDatabase, type TestDatabase } from './testDatabase'
import {
  changed,
  makeCaller,
  makeCheck,
  makeColleague,
  makeCustomer,
  makeFlow,
  makeMovement,
  makeProduct,
  makeRow,
  makeSale,
  makeSku,
  pushOf,
} from './testRows'

let server: TestDatabase
/**
 * Made anew for each test: many of them expect a table to hold just the rows that they pushed
 * themselves, so an owner with older rows would break them.
 */
let owner: Caller

beforeAll(async () => {
  server = await openTestDatabase()
})
beforeEach(() => {
  owner = makeCaller()
})
afterAll(() => server.close())

/**
 * A function and not server.push itself, because server has no value until beforeAll has run.
 */
const push = (caller: Caller, request: SyncPushRequest) => server.push(caller, request)

/**
 * What an answer looks like when nothing was refused, merged or recognised as a repetition: the
 * empty lists match only empty lists.
 */
const stored = { conflicts: [], replays: [], heldIds: {} }

describe('two devices that edit the same row', () => {
  // Both edits start from the same first customer, as on two devices that have not seen each
  // other's work. The second one still carries the old name, so storing it as a whole row would
  // undo the first.
  it('both keep what they changed', async () => {
    const customer = makeCustomer(owner, { remark: '' })
    await push(owner, pushOf({ customers: [customer] }))
    await push(owner, pushOf({}, { customers: [changed(customer, { name: '王方' })] }))
    await push(owner, pushOf({}, { customers: [changed(customer, { remark: '老客户' })] }))
    expect(await server.readTable(owner, 'customers')).toMatchObject([
      { name: '王方', remark: '老客户' },
    ])
  })

  it('lose nothing when one of them sends its new row again, having missed the answer', async () => {
    const customer = makeCustomer(owner)
    await push(owner, pushOf({ customers: [customer] }))
    await push(owner, pushOf({}, { customers: [changed(customer, { remark: '老客户' })] }))
    // The row comes as a new one under an id that is stored already, and _changed names the name
    // alone. The remark that it carries is older than the stored one and must not win.
    const sentAgain = { ...customer, name: '王方', _changed: 'name' }
    await push(owner, pushOf({ customers: [sentAgain] }))
    expect(await server.readTable(owner, 'customers')).toMatchObject([
      { name: '王方', remark: '老客户' },
    ])
  })

  it('do not bring back what one of them has deleted', async () => {
    const customer = makeCustomer(owner)
    const created = pushOf({ customers: [customer] })
    await push(owner, created)
    await push(owner, pushOf({}, {}, { customers: [customer.id] }))
    // Neither the repeated creation nor a later edit may clear the deletion. The row itself stays
    // in the table, marked as deleted, which is why one row is expected and not none.
    await push(owner, created)
    await push(owner, pushOf({}, { customers: [changed(customer, { name: '王方' })] }))
    expect(await server.readTable(owner, 'customers')).toMatchObject([{ isDeleted: true }])
  })
})

it.each<[SyncTableName, Readonly<Record<string, unknown>>]>([
  ['products', { costPrice: 30, retailPrice: 99, categoryId: generateId() }],
  ['product_suppliers', { packRatio: 6, packUnitName: '包', supplierProductCode: 'W1' }],
  ['customers', { creditLimit: 500, memberNo: 'V1', birthday: 1_000 }],
  ['suppliers', { bankName: '工商银行', bankAccount: '6222' }],
])('a field of %s that somebody empties stays empty', async (table, fields) => {
  // One row serves all four tables: it has the fields of a product, and a name and phone for the
  // partners. The fields under test are spread last, so they win over the defaults.
  const product = { ...makeProduct(owner), supplierId: generateId(), supplierPrice: 30 }
  const row = { ...product, name: '王芳', phone: '', ...fields }
  await push(owner, pushOf({ [table]: [row] }))
  expect(await server.readTable(owner, table)).toMatchObject([fields])
  // Each field is sent as null and not left out, for example costPrice, retailPrice and categoryId
  // for products. Null has to arrive as a value of its own; taken for a missing field, it would
  // leave the 30 and the 99 in place.
  const emptied = Object.fromEntries(Object.keys(fields).map((field) => [field, null]))
  await push(owner, pushOf({}, { [table]: [changed(row, emptied)] }))
  expect(await server.readTable(owner, table)).toMatchObject([emptied])
})

it('whoever may take a product off sale changes nothing else of it', async () => {
  const product = makeProduct(owner, { retailPrice: 99 })
  await push(owner, pushOf({ products: [product] }))
  // The spread keeps the tenant and user of the owner, and the list replaces all of the owner's
  // permissions with a single one.
  const keeper = { ...owner, permissions: ['goods.product.disable'] }
  const offSale = { status: 'inactive', sequence: 2, eventType: 'updated' }
  // The allowed change and a new price travel in one row. The row is refused as a whole, whereas
  // the same change without the price is accepted below.
  const cheap = changed(product, { ...offSale, retailPrice: 1 })
  const refused = await push(keeper, pushOf({}, { products: [cheap] }))
  expect(refused.conflicts).toMatchObject([{ code: 'E_SYNC_PERMISSION_DENIED' }])
  const accepted = await push(keeper, pushOf({}, { products: [changed(product, offSale)] }))
  expect(accepted).toMatchObject(stored)
})

describe('a phone number, name or code that is taken', () => {
  it('makes a new customer the one that is there, and leaves two known ones apart', async () => {
    const [first, second] = [makeCustomer(owner), makeCustomer(owner, { phone: '13800000002' })]
    await push(owner, pushOf({ customers: [first, second] }))
    const twin = makeCustomer(owner, { name: '小王' })
    const edited = changed(second, { phone: first.phone })
    // Both rows want the phone of the first customer. The new one can be joined to its owner,
    // because nobody else knows its id yet; the second is known under its own id, so its edit is
    // refused and the answer returns its old phone.
    const { conflicts } = await push(owner, pushOf({ customers: [twin] }, { customers: [edited] }))
    expect(conflicts).toMatchObject([
      {
        type: 'rejected_mutation',
        operation: 'update',
        recordId: second.id,
        serverRecord: { phone: '13800000002' },
      },
      { type: 'unique_constraint_merge', localId: twin.id, serverRecord: { id: first.id } },
    ])
  })

  it.each([
    ['+86 138 0000 1004', '13800001004'],
    ['13800001004', '138-0000-1004'],
  ])('is the same one stored as %s and as %s', async (older, newer) => {
    // The two spellings differ only in country code, spaces and hyphens, and have to count as one
    // number. The stored customer keeps the spelling that it was first given.
    const customer = makeCustomer(owner, { phone: older })
    await push(owner, pushOf({ customers: [customer] }))
    const twin = makeCustomer(owner, { phone: newer })
    const { conflicts } = await push(owner, pushOf({ customers: [twin] }))
    expect(conflicts).toMatchObject([{ localId: twin.id, serverRecord: { phone: older } }])
  })

  it('changes hands between two known customers, unless the one who has it keeps it', async () => {
    const customers = ['1', '2', '3'].map((phone) => makeCustomer(owner, { phone }))
    await push(owner, pushOf({ customers }))
    // Takes one edit for each customer by position; a customer without one is sent unchanged.
    // Edits are always built on the rows as first created, not on what an earlier call stored.
    const edit = async (...edits: readonly Readonly<Record<string, string>>[]) => {
      const updated = customers.map((row, place) => changed(row, edits[place] ?? {}))
      const { conflicts } = await push(owner, pushOf({}, { customers: updated }))
      const rows = await server.readTable(owner, 'customers')
      // Looked up by id, so that the result does not depend on the order in which the table is
      // read.
      const phones = customers.map(({ id }) => rows.find((row) => row.id === id)?.phone)
      return { refused: conflicts.length, phones }
    }
    // The first two swap their phones within one push, so neither can be judged against the stored
    // rows alone. The third is refused for its name of 501 characters, which must not hinder the
    // swap.
    const swapped = await edit({ phone: '2' }, { phone: '1' }, { name: '长'.repeat(501) })
    expect(swapped).toEqual({ refused: 1, phones: ['2', '1', '3'] })
    // The stored phones are now 2, 1 and 3. The third customer wants 2, which the first keeps, so
    // it is refused and stays with 3. That leaves 3 taken for the second customer, who is refused
    // as well: one refusal causes the other.
    const kept = await edit({}, { phone: '3' }, { phone: '2' })
    expect(kept).toEqual({ refused: 2, phones: ['2', '1', '3'] })
  })

  it('is free again once its owner is deleted, in the same push too', async () => {
    const customer = makeCustomer(owner)
    await push(owner, pushOf({ customers: [customer] }))
    const successor = makeCustomer(owner)
    // Creation and deletion come in the same push. If the new customer were compared with the
    // stored rows only, it would be merged into the one that is just being deleted.
    const request = pushOf({ customers: [successor] }, {}, { customers: [customer.id] })
    expect(await push(owner, request)).toMatchObject(stored)
  })

  it.each(['colors', 'brands', 'customer_tags'] as const)('joins equal %s', async (table) => {
    // The second name has a space in front, so names are compared without it.
    const [first, twin] = ['红色', ' 红色'].map((name) => makeRow(owner, { name, sortOrder: 1 }))
    if (!first || !twin) throw new Error('Two rows')
    await push(owner, pushOf({ [table]: [first] }))
    const { conflicts } = await push(owner, pushOf({ [table]: [twin] }))
    expect(conflicts).toMatchObject([{ type: 'unique_constraint_merge', serverId: first.id }])
  })

  it('joins a new product to the one that is there, with its colours and sizes', async () => {
    const product = makeProduct(owner)
    const sku = makeSku(owner, product)
    await push(owner, pushOf({ products: [product], product_skus: [sku] }))
    const twin = makeProduct(owner)
    const twinSku = makeSku(owner, twin)
    // The sale names the SKU of the twin, which the server will not store under that code.
    const sale = makeSale(owner, { skuBusinessId: String(twinSku.businessId) })
    const { conflicts, heldIds } = await push(
      owner,
      pushOf({ products: [twin], product_skus: [twinSku], ...sale }),
    )
    // There is one conflict for the product and none for its SKU: the stored SKUs come along as
    // skuHeads, from which the device can tell what its own SKU corresponds to.
    expect(conflicts).toMatchObject([
      {
        type: 'identity_conflict',
        mergeKind: 'product_code',
        localBusinessId: twin.businessId,
        canonicalBusinessId: product.businessId,
        serverRecord: { id: product.id, skuHeads: [{ id: sku.id }] },
      },
    ])
    // The sale is held back and not refused.
    expect(Object.keys(heldIds)).toContain('sales_orders')

    // Another device adds the same colour and size to the same product.
    const rival = makeSku(owner, product)
    // Here the product is known and only the SKU is doubled, so the SKU gets a conflict of its
    // own.
    const answer = await push(owner, pushOf({ product_skus: [rival] }))
    expect(answer.conflicts).toMatchObject([
      { type: 'identity_conflict', mergeKind: 'sku', canonicalBusinessId: sku.businessId },
    ])
  })
})

it('a product stays one row, though an older device writes each version as a new one', async () => {
  const product = makeProduct(owner)
  // The later spread wins: a fresh product fills the gaps, the given row replaces its values, and
  // the fields make the new version. The business id comes from the row, so all versions belong to
  // one product while their ids differ.
  const version = (row: SyncRecord, fields: object) => ({
    ...makeProduct(owner),
    ...row,
    ...fields,
  })
  const second = version(product, { id: makeProduct(owner).id, sequence: 2, retailPrice: 99 })
  await push(owner, pushOf({ products: [{ ...product, isLatest: false }, second] }))
  const third = version(second, { id: makeProduct(owner).id, sequence: 3, retailPrice: 89 })
  await push(
    owner,
    pushOf({ products: [third] }, { products: [changed(second, { isLatest: false })] }),
  )
  // The row keeps the id of the second version and takes sequence and price from the third. It
  // also remains the latest, although the same push marks the second version as outdated.
  expect(await server.readTable(owner, 'products')).toMatchObject([
    { id: second.id, sequence: 3, retailPrice: 89, isLatest: true },
  ])
})

it('a removed SKU of which more comes in returns unless its colour and size are there under another code', async () => {
  const product = makeProduct(owner)
  // The old and the present SKU share these two ids and differ only in their code, as after a
  // colour was renamed. The green one has a colour id of its own.
  const ids = { colorId: generateId(), sizeId: generateId() }
  const old = makeSku(owner, product, { sku: 'A100__玫红__M', ...ids })
  const present = makeSku(owner, product, { sku: 'A100__枣红__M', ...ids })
  const green = makeSku(owner, product, { ...ids, sku: 'A100__绿__M', colorId: generateId() })
  await push(owner, pushOf({ products: [product], product_skus: [old, green] }))
  const removed = [old, green].map((sku) => changed(sku, { isDeleted: true }))
  await push(owner, pushOf({ product_skus: [present] }, { product_skus: removed }))
  const cameIn = ({ businessId: skuBusinessId }: SyncRecord) => {
    const opening = { type: 'init', referenceType: 'product_init', quantity: 1 }
    return makeMovement(owner, String(product.businessId), { ...opening, skuBusinessId })
  }
  // Both movements are accepted, also the one for the SKU that stays removed.
  expect(await push(owner, pushOf({ stock_movements: [old, green].map(cameIn) }))).toMatchObject(
    stored,
  )
  // Green returns because nothing has taken its place. The old SKU does not, since the present one
  // already stands for its colour and size; otherwise there would be two live rows for the same
  // goods.
  const live = (await server.readTable(owner, 'product_skus')).filter((sku) => !sku.isDeleted)
  expect(live.map(({ sku }) => sku).sort()).toEqual(['A100__枣红__M', 'A100__绿__M'])
})

it('a deleted product takes its stock in other shops to 0, where the clerk may count it', async () => {
  const branch = generateId()
  const rights = ['goods.product.create', 'goods.product.delete', 'goods.inventory_check.create']
  const keeper = makeCaller({ permissions: rights })
  // The same person with rights listed by shop. In the branch, slice(2) leaves only the right to
  // count stock, and no right to create or delete products.
  const manager = {
    ...keeper,
    permissionsByShop: { [keeper.shopId]: rights, [branch]: rights.slice(2) },
  }
  const product = makeProduct(keeper)
  await push(keeper, pushOf({ products: [product] }))
  // The check belongs to the branch, while the product is deleted from the keeper's own shop.
  const check = makeCheck({ ...keeper, shopId: branch }, product, '删除自动盘点: A100')
  const deletion = changed(product, { isDeleted: true, eventType: 'deleted' })

  const refused = await push(keeper, pushOf(check, { products: [deletion] }))
  expect(refused.conflicts).toMatchObject([{ code: 'E_SYNC_PERMISSION_DENIED' }])
  // The right to delete in one shop and the right to count in the other are enough together.
  expect(await push(manager, pushOf(check, { products: [deletion] }))).toMatchObject(stored)
})

it('stock is not taken from a product whose deletion was refused', async () => {
  const clerk = makeColleague(owner, ['goods.inventory_check.create'])
  const product = makeProduct(owner)
  await push(owner, pushOf({ products: [product] }))
  const check = makeCheck(clerk, product, '删除自动盘点: A100')
  const deletion = changed(product, { isDeleted: true, eventType: 'deleted' })
  // The clerk may count stock, so the check would pass on its own. It falls with the deletion that
  // it belongs to, and the conflicts are in the order of judging: products before documents.
  const { conflicts } = await push(clerk, pushOf(check, { products: [deletion] }))
  expect(conflicts).toMatchObject([{ table: 'products' }, { table: 'inventory_checks' }])
})

it('a price that a clerk may not change goes back to what it was', async () => {
  const clerk = makeColleague(owner, ['sales.create'])
  const product = makeProduct(owner, { retailPrice: 99 })
  await push(owner, pushOf({ products: [product] }))
  const cheaper = pushOf({}, { products: [changed(product, { retailPrice: 1 })] })
  // The answer carries the stored price of 99, so that the device can put it back in place of its
  // 1.
  expect((await push(clerk, cheaper)).conflicts).toMatchObject([
    { code: 'E_SYNC_PERMISSION_DENIED', operation: 'update', serverRecord: { retailPrice: 99 } },
  ])
})

it('a clerk who may enter customers brings a deleted one back by entering him anew', async () => {
  const clerk = makeColleague(owner, ['customer.create'])
  const customer = makeCustomer(owner)
  await push(owner, pushOf({ customers: [customer] }))
  await push(owner, pushOf({}, {}, { customers: [customer.id] }))
  const deleted = { ...customer, isDeleted: true }
  // Built on a copy that is marked as deleted, so the change goes from deleted to present and
  // brings a new phone with it. That counts as entering a customer.
  const restored = changed(deleted, { isDeleted: false, phone: '13800000009' })
  expect(await push(clerk, pushOf({}, { customers: [restored] }))).toMatchObject(stored)
  // The customer is live again by now, so a new name is an ordinary edit, which the right to
  // create does not cover.
  const renamed = pushOf({}, { customers: [changed(restored, { name: '李' })] })
  expect((await push(clerk, renamed)).conflicts).toHaveLength(1)
})

it('no value that a device sends keeps the others from being stored', async () => {
  // The first two can be stored after some repair, the other three cannot. Each has a phone of its
  // own, so that none is merged with another.
  const odd = [
    makeCustomer(owner, { phone: '1', name: '半个\ud83d表情\0' }),
    makeCustomer(owner, { phone: '2', tags: ['老客户'], birthday: '1990-05-01' }),
    makeCustomer(owner, { phone: '3', birthday: 9e18 }),
    makeCustomer(owner, { phone: '4', creditLimit: 'much' }),
    makeCustomer(owner, { phone: '5', name: '长'.repeat(501) }),
  ]
  // The unknown table causes no conflict of its own: the three below all come from customers.
  const { conflicts } = await push(owner, pushOf({ customers: odd, unheard_of: odd }))
  expect(conflicts).toMatchObject([
    { field: 'birthday', code: 'E_SYNC_FIELD_TYPE_INVALID' },
    { field: 'creditLimit' },
    { field: 'name' },
  ])
  // Half of a surrogate pair and the zero character are dropped from the name, the list of tags
  // becomes JSON text, and the date becomes milliseconds.
  expect(await server.readTable(owner, 'customers')).toMatchObject([
    { name: '半个表情' },
    { tags: '["老客户"]', birthday: Date.parse('1990-05-01') },
  ])
})

it('two removed customers of one phone who owe something again are both back, and one has the phone', async () => {
  const note = (customer: SyncRecord, fields: object) =>
    makeRow(owner, {
      userId: owner.userId,
      operationType: 'delete',
      resourceType: 'customer',
      resourceId: customer.id,
      operatedAt: 2_000,
      ...fields,
    })
  const remove = (customer: SyncRecord) => {
    const { phone } = customer
    // The log entry of the deletion keeps the phone that the customer had, and it is what the
    // phone can be restored from later.
    const removal = { action: 'delete_customer', changes: JSON.stringify({ phone }) }
    // Whoever may only enter customers can write one that says the same.
    const entry = { action: 'create_customer', changes: '{"phone":"1"}', operatedAt: 3_000 }
    // The second entry is newer, 3000 against 2000, and names the phone 1. It describes a
    // creation, so it must not be used, however recent it is.
    const operation_logs = [note(customer, removal), note(customer, entry)]
    return pushOf({ operation_logs }, {}, { customers: [customer.id] })
  }
  const customers = [makeCustomer(owner), makeCustomer(owner)]
  // Each customer is removed before the next is created. Both have the same phone, so if the first
  // were still there, the second would be merged into it.
  for (const customer of customers) {
    await push(owner, pushOf({ customers: [customer] }))
    await push(owner, remove(customer))
  }
  const debt = { amount: 5, referenceType: 'adjustment' }
  const flows = customers.map(({ id }) => makeFlow(owner, id, debt))
  expect(await push(owner, pushOf({ partner_ar_flows: flows }))).toMatchObject(stored)
  const back = await server.readTable(owner, 'customers')
  expect(back.map(({ isDeleted }) => isDeleted)).toEqual([false, false])
  // One customer gets the old phone back and the other an empty one, as two live customers cannot
  // share it. Sorting leaves open which of them has it, and a 1 here would mean that the wrong log
  // entry was read.
  expect(back.map(({ phone }) => phone).sort()).toEqual(['', '13800000001'])
})
