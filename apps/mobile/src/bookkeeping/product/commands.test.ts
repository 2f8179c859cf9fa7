/*
 * Runs product commands against a fresh test shop and reads the tables to see what they left
 * behind. Creation, changes and plain deletion go through `products.execute`, which reports a
 * refusal as a result instead of throwing. Deletion with stock goes through
 * `deleteProductsWithInventoryZeroing`, which shares the same services and therefore the same
 * database. The shop's shirt, with a red and a blue SKU, is the product that most tests change.
 */
import type { Database } from '@nozbe/watermelondb'
import { beforeEach, describe, expect, it } from 'vitest'
import { recordsOf } from '../../database/models'
import { latest } from '../../database/queries/versionedRows'
import { storeRows } from '../../database/testDatabase'
import { createEventStore } from '../eventStore'
import { createStockWriteCostPolicyService } from '../services/costs'
import { createInventoryService } from '../services/inventory'
import { createOperationLogService } from '../services/operationLog'
import { figuresOf, OTHER_SHOP_ID, openTestShop, RED, SHIRT, SHOP, SUPPLIER } from '../testShop'
import { createProductEditCommandService, type ProductEditCommandService } from './commands'
import {
  buildDeleteBlockedInventoryAlertMessage,
  type DeletePrecheck,
  deletePrecheck,
} from './deletion'
import { deleteProductsWithInventoryZeroing, type ProductDeletionServices } from './zeroing'

const { tenantId, shopId, permissions } = SHOP
const context = { tenantId, shopId, permissions, userId: SHOP.operatedBy }

let database: Database
let services: ProductDeletionServices
let products: ProductEditCommandService
beforeEach(async () => {
  database = await openTestShop()
  services = {
    database,
    eventStore: createEventStore(database),
    operationLogService: createOperationLogService(database),
    stockWriteCostPolicyService: createStockWriteCostPolicyService(database),
  }
  products = createProductEditCommandService(services)
})

/**
 * Reads the latest versions only, so a deleted product gives an empty list.
 */
const skusOf = (productBusinessId: string) =>
  latest(database, 'product_skus')
    .fetch()
    .then((rows) => rows.filter((row) => row.productBusinessId === productBusinessId))
/**
 * Finding it by row id works after a change too, because a new version is written to the same row
 * with a higher sequence.
 */
const shirt = async () => recordsOf(database, 'products').find(SHIRT)

describe('a new product', () => {
  const COAT = '50000000-0000-4000-8000-000000000002'
  const spu = { businessId: COAT, code: '大衣1', specMode: 'multi', costPrice: 90 } as const

  it('enters with its SKUs, opening stock, supplier and pack', async () => {
    // ' 红 ' has to find the colour that the shop has, and 绿, named twice, has to be created once.
    // The quantities cover stock above, at and below zero.
    const skus = [
      { colorName: ' 红 ', sizeName: 'M', initialQty: 5 },
      { colorName: '绿', sizeName: 'M', initialQty: 0 },
      { colorName: '绿', sizeName: 'L', initialQty: -1 },
    ]
    // The price comes as typed text and is stored as the number 12.5.
    const suppliers = [{ supplierId: SUPPLIER.id, supplierPrice: '12.5' }]
    const packConversion = { packUnitName: '手', packRatio: 6 }
    const payload = { spu, skus, suppliers, packConversion }
    expect(await products.execute({ type: 'CREATE_PRODUCT', context, payload })).toEqual({
      success: true,
    })
    expect((await skusOf(COAT)).map(({ sku }) => sku)).toEqual([
      '大衣1__红__M',
      '大衣1__绿__M',
      '大衣1__绿__L',
    ])
    const colors = await recordsOf(database, 'colors').query().fetch()
    // Only 绿 is new; a second 红 would show here if the spaces had counted.
    expect(colors.map(({ name }) => name).sort()).toEqual(['均色', '红', '绿', '蓝'])
    const movements = await recordsOf(database, 'stock_movements').query().fetch()
    // Opening movements carry the product's business id as their reference, which sets them apart
    // from the shop's own stock.
    const opening = movements.filter(({ referenceNo }) => referenceNo === COAT)
    // Of 5, 0 and -1 only the 5 leads to a movement. Its cost comes from the product's cost price:
    // 5 × 90 = 450.
    expect(opening).toMatchObject([{ quantity: 5, type: 'init', totalCost: 450 }])
    // The first supplier of a product becomes its default without being marked so.
    const [link] = await recordsOf(database, 'product_suppliers').query().fetch()
    expect(link).toMatchObject({ supplierPrice: 12.5, isDefault: true })
  })

  it('takes no code that another one has', async () => {
    // A1 is the shirt's code. The business id is a new one, so the code alone causes the refusal.
    const payload = { spu: { ...spu, code: 'A1' }, skus: [{}] }
    expect(await products.execute({ type: 'CREATE_PRODUCT', context, payload })).toMatchObject({
      success: false,
      error: { code: 'PRODUCT_CODE_EXISTS' },
    })
  })
})

describe('a change', () => {
  const change = (payload: object) =>
    products.execute({
      type: 'UPDATE_PRODUCT',
      context,
      payload: { productBusinessId: SHIRT, ...payload },
    })

  it('of the price goes to the SKUs that had it, and a new code to all', async () => {
    // Red leaves the product's price first. When the product then goes to 50, blue follows because
    // it still had the old price, and red stays at 45.
    await change({ skuPriceUpdates: [{ skuBusinessId: RED, retailPrice: 45 }] })
    await change({ spu: { retailPrice: 50 }, rename: { newCode: 'B1' } })
    const skus = await skusOf(SHIRT)
    expect(skus.map(({ sku, retailPrice }) => [sku, retailPrice])).toEqual([
      ['B1__红__M', 45],
      ['B1__蓝__M', 50],
    ])
    // The head is at 2 after two changes: the price of a single SKU doesn't write a new version of
    // the product.
    expect(await shirt()).toMatchObject({ code: 'B1', retailPrice: 50, sequence: 2 })
  })

  it('leaves a photo alone that came in meanwhile', async () => {
    const images = JSON.stringify([{ assetId: SHIRT, originalKey: 'k1' }])
    await change({ spu: { images } })
    // The second change was meant for a product without photos. By now there is one, so it is
    // refused and the stored images stay.
    const late = await change({ spu: { images: '[]' }, preconditions: { emptyImages: true } })
    expect(late).toMatchObject({ error: { code: 'PRODUCT_ALREADY_HAS_IMAGE' } })
    expect(await shirt()).toMatchObject({ images })
  })

  it('of the suppliers archives who is gone and keeps the default', async () => {
    const SECOND = '41000000-0000-4000-8000-000000000002'
    const THIRD = '41000000-0000-4000-8000-000000000003'
    await storeRows(database, {
      suppliers: [SECOND, THIRD].map((id) => ({ id, tenant_id: tenantId, name: id })),
    })
    const link = (supplierId: string, supplierPrice: number) => ({ supplierId, supplierPrice })
    await change({ suppliers: [link(SUPPLIER.id, 9), link(SECOND, 9)] })
    // The first supplier is left out, the second comes again at the same price and the third is
    // new.
    await change({ suppliers: [link(SECOND, 9), link(THIRD, 8)] })
    const links = await recordsOf(database, 'product_suppliers').query().fetch()
    const shown = links.map((row) => [row.supplierId, row.eventType, row.isDefault, row.sequence])
    // The link that was left out stays as an archived row, at sequence 2 and still marked as
    // default; the mark doesn't pass to another. The second link is unchanged, so it gets no new
    // version.
    expect(shown).toEqual([
      [SUPPLIER.id, 'archived', true, 2],
      [SECOND, 'created', false, 1],
      [THIRD, 'created', false, 1],
    ])
  })

  it('of the status passes over products that already have it and the one for stock', async () => {
    const head = { tenant_id: tenantId, sequence: 1, event_type: 'created', is_latest: true }
    await storeRows(database, {
      products: [
        { ...head, id: 'p2', business_id: 'p2', code: 'A2', status: 'inactive' },
        { ...head, id: 'p3', business_id: 'p3', code: '库存', status: 'active' },
      ],
    })
    // The list mixes a product to change, one that is inactive already, the one with the code 库存
    // and an id without a product. The last one doesn't keep the shirt from being changed.
    const payload = { productBusinessIds: [SHIRT, 'p2', 'p3', 'gone'], status: 'inactive' } as const
    await products.execute({ type: 'BATCH_UPDATE_STATUS', context, payload })
    const rows = await recordsOf(database, 'products').query().fetch()
    // The sequence tells a product that was passed over from one written again with the same
    // status.
    expect(rows.map(({ id, status, sequence }) => [id, status, sequence])).toEqual([
      [SHIRT, 'inactive', 2],
      ['p2', 'inactive', 1],
      ['p3', 'active', 1],
    ])
  })
})

describe('a deletion', () => {
  // Lacks `permissionsByShop`, which each test of the zeroing adds for itself.
  const request = {
    ...context,
    shopNameById: new Map([[OTHER_SHOP_ID, '南门店']]),
    productBusinessIds: [SHIRT],
  }

  // The other shop owes three red pieces, so there is a negative balance beside the positive one
  // in the shop itself.
  beforeEach(() =>
    storeRows(database, {
      stock_movements: [
        {
          tenant_id: tenantId,
          shop_id: OTHER_SHOP_ID,
          sku_business_id: RED,
          type: 'init',
          quantity: -3,
        },
      ],
    }),
  )

  it('is refused while any shop has or owes pieces', async () => {
    const payload = { productBusinessId: SHIRT }
    expect(await products.execute({ type: 'DELETE_PRODUCT', context, payload })).toMatchObject({
      error: { code: 'INVENTORY_NOT_ZERO' },
    })
    // A product that isn't found has no stock to stand in the way, so 'gone' counts as deletable.
    // The shirt is asked for twice and reported once, with a balance for each shop over its SKUs
    // together.
    const expected: DeletePrecheck = {
      deletable: ['gone'],
      blocked: [
        {
          productBusinessId: SHIRT,
          productCode: 'A1',
          nonZeroShops: [
            { shopId, shopName: '总店', balance: 20 },
            { shopId: OTHER_SHOP_ID, shopName: '南门店', balance: -3 },
          ],
        },
      ],
    }
    const precheck = await deletePrecheck(database, tenantId, [SHIRT, 'gone', SHIRT])
    expect(precheck).toEqual(expected)
    // The sign turns into words: -3 is shown as 欠货 3 件, not as a negative remainder.
    expect(precheck.blocked.map(buildDeleteBlockedInventoryAlertMessage)).toEqual([
      '确认后将按店盘点清零，再删除商品。\n\n总店：剩余 20 件\n南门店：欠货 3 件',
    ])
  })

  it('counts the stock down in every shop and takes the product away, all in one', async () => {
    const permissionsByShop = { [shopId]: ['*'], [OTHER_SHOP_ID]: ['*'] }
    const deletion = { ...request, permissionsByShop }
    expect(await deleteProductsWithInventoryZeroing(services, deletion)).toEqual({
      success: true,
      deleted: [SHIRT],
    })
    expect(await figuresOf(database)).toMatchObject({ red: 0, blue: 0, redElsewhere: 0 })
    const checks = await recordsOf(database, 'inventory_checks').query().fetch()
    // One check for each shop, both at a cost of 20 a piece: 20 pieces taken off make -400, and 3
    // pieces that fill the debt make +60.
    expect(
      checks.map((check) => [check.shopId, check.diffQuantity, check.diffAmount, check.remark]),
    ).toEqual([
      [shopId, -20, -400, '删除自动盘点: A1'],
      [OTHER_SHOP_ID, 3, 60, '删除自动盘点: A1'],
    ])
    // The SKUs are no longer among the latest rows, while the head stays readable and is marked as
    // deleted.
    expect(await skusOf(SHIRT)).toEqual([])
    expect(await shirt()).toMatchObject({ isDeleted: true, eventType: 'deleted' })
    // Voiding such a check would bring back stock for a product that is gone, so it is refused,
    // even with the shop's full context.
    const voiding = createInventoryService(services.eventStore).cancelInventoryCheck({
      ...SHOP,
      billNo: checks[0]?.billNo ?? '',
    })
    await expect(voiding).rejects.toThrow('删除自动盘点单不可作废')
  })

  it('changes nothing for who may not count in one of the shops', async () => {
    const before = await figuresOf(database)
    // The permission for the other shop is missing, and its debt of three pieces would have to be
    // counted as well.
    const permissionsByShop = { [shopId]: ['*'] }
    const deletion = { ...request, permissionsByShop }
    expect(await deleteProductsWithInventoryZeroing(services, deletion)).toMatchObject({
      code: 'MISSING_SHOP_INVENTORY_CHECK_PERMISSION',
      message: '没有在「南门店」盘点的权限',
    })
    // Even the shop where counting is allowed keeps its stock: the refusal comes before anything
    // is written, or nothing of it is kept.
    expect(await figuresOf(database)).toEqual(before)
    expect(await shirt()).toMatchObject({ isDeleted: false })
  })
})
